// The veil between two scenes. _Progress 0 covers the whole screen, 1 covers nothing. _Extent holds the distances from
// the centre to the screen's far edges: across, up, straight to a corner, and along a wipe.
in vec2 uv;
in vec4 tint;
uniform vec4 _Style;
uniform vec4 _Progress;
uniform vec4 _Softness;
uniform vec4 _Roundness;
uniform vec4 _Angle;
uniform vec4 _Aspect;
uniform vec4 _Center;
uniform vec4 _Extent;
out vec4 result;

// A square with rounded corners that holds the screen at size 1: a circle when _Roundness is 1.
float ShapeDistance(vec2 from) {
    vec2 side = abs(from);
    float square = max(side.x, side.y) / max(_Extent.x, _Extent.y);
    float circle = length(from) / _Extent.z;
    return mix(square, circle, clamp(_Roundness.x, 0.0, 1.0));
}

void main() {
    vec2 from = (uv - _Center.xy) * vec2(_Aspect.x, 1.0);
    float soft = max(_Softness.x, 0.0001);
    float cover = 1.0 - _Progress.x;
    if (_Style.x > 1.5) {
        float angle = radians(_Angle.x);
        float along = dot(from, vec2(cos(angle), sin(angle))) / _Extent.w * 0.5 + 0.5;
        float edge = _Progress.x * (1.0 + 2.0 * soft) - soft;
        cover = smoothstep(edge - soft, edge + soft, along);
    } else if (_Style.x > 0.5) {
        float edge = _Progress.x * (1.0 + 2.0 * soft) - soft;
        cover = smoothstep(edge - soft, edge + soft, ShapeDistance(from));
    }
    result = vec4(tint.rgb, 1.0) * tint.a * cover;
}
