// For an image behind the stage: rays round a bright middle, and rings that run outwards from it as sound does. The tint
// is the colour of the middle.
in vec2 uv;
in vec4 tint;
uniform vec4 imageSize;
uniform vec4 time;
uniform vec4 Middle;  // in parts of the image
uniform vec4 Far;     // the colour of its ends
uniform vec4 Loud;    // 0 to 1: how clear the rings are
out vec4 result;

// One where the wave is high; as sharp as the screen allows.
float Band(float wave) {
    float edge = max(fwidth(wave) * 0.8, 0.02);
    return smoothstep(-edge, edge, wave);
}

void main() {
    vec2 from = (uv - Middle.xy) * imageSize.xy / imageSize.y;
    float distance = length(from), angle = atan(from.y, from.x);
    vec3 colour = mix(tint.rgb, Far.rgb, smoothstep(0.0, 0.5, distance));
    float rays = Band(sin(angle * 11.0 + 0.7 + time.x * 0.12)) * smoothstep(0.03, 0.16, distance);
    colour += (vec3(1.0) - colour) * rays * 0.10;
    // Near the middle so many waves would be spikes: there the rings are round.
    float wobble = 0.0035 * sin(angle * 16.0 + time.x * 2.0) * smoothstep(0.0, 0.16, distance);
    float rings = Band(sin((distance + wobble) * 110.0 - time.x * 5.0) - 0.45) * exp(-distance * 7.0);
    colour += (vec3(1.0) - colour) * rings * Loud.x * 0.55;
    float noise = fract(sin(dot(gl_FragCoord.xy, vec2(12.9898, 78.233))) * 43758.5453) - 0.5;
    result = vec4(colour + noise / 128.0, 1.0) * tint.a;
}
