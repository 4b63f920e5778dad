// SHINES adds to what lies behind; PICTURE brings a picture, without it there is a soft round spot.
in vec2 uv;
in vec4 tint;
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
#ifdef SHINES
    result.a = 0.0;
#endif
}
