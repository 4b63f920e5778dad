in vec2 uv;
in vec4 tint;
uniform sampler2D letters;
out vec4 result;

void main() { result = vec4(tint.rgb, tint.a * texture(letters, uv).r); }
