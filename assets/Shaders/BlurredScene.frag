// For images of the interface: the world in space behind them, blurred. Asks for DisplaySettings::HasBlurredScene.
// The image's picture gives the shape, its tint the colour of the glass.
in vec2 uv;
in vec4 tint;
uniform sampler2D page;
uniform sampler2D blurredScene;
uniform vec4 pictureBox;
uniform vec4 ScreenSize;
out vec4 result;

void main() {
    float cover = texture(page, pictureBox.xy + uv * pictureBox.zw).a;
    vec3 behind = texture(blurredScene, gl_FragCoord.xy / ScreenSize.xy).rgb;
    result = vec4(mix(behind, tint.rgb, tint.a * 0.5), 1.0) * cover * min(tint.a * 2.0, 1.0);
}
