// Smeared along `Spread`, which is a distance in parts of the picture; zero copies it as it is.
in vec2 uv;
uniform sampler2D picture;
uniform vec4 Spread;
out vec4 result;

void main() {
    vec3 sum = texture(picture, uv).rgb * 0.3125;
    sum += (texture(picture, uv - Spread.xy * 1.25).rgb + texture(picture, uv + Spread.xy * 1.25).rgb) * 0.234375;
    sum += (texture(picture, uv - Spread.xy * 3.0).rgb + texture(picture, uv + Spread.xy * 3.0).rgb) * 0.109375;
    result = vec4(sum, 1.0);
}
