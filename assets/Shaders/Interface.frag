// Pictures, letters and plain rectangles alike: engine/interface/DrawList.h says what `shape` means.
in vec2 uv;
in vec4 tint;
in vec4 shape;
uniform sampler2D page;
out vec4 result;

void main() {
    vec4 texel = texture(page, uv);
    float distance = shape.x > 0.9 ? texel.a : shape.x > 0.7 ? texel.b : shape.x > 0.4 ? texel.g : texel.r;
    float blur = min(max(shape.z, max(fwidth(distance) * 0.7, 0.004)), shape.y);
    if (shape.x > 0.1) texel = vec4(smoothstep(shape.y - blur, shape.y + blur, distance));
    else texel = mix(texel, vec4(texel.a), shape.w);
    result = vec4(texel.rgb * tint.rgb, texel.a) * tint.a;
}
