// SHINES adds to what lies behind; PICTURE brings a picture, without it there is a soft round spot.
in vec2 uv;
in vec4 tint;
in float height;
out vec4 result;
#ifdef PICTURE
uniform sampler2D picture;
#endif

void main() {
#ifdef PICTURE
    vec4 spot = texture(picture, uv);
#else
    vec4 spot = vec4(smoothstep(0.5, 0.35, length(uv - 0.5)));
#endif
    result = vec4(spot.rgb * tint.rgb, spot.a) * tint.a;
    // Into the stage's floor it fades, instead of ending there in a straight line. Far below are other scenes.
    if (height > -1.0) result *= smoothstep(0.0, 0.15, height);
#ifdef SHINES
    result.a = 0.0;
#endif
}
