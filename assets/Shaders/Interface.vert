// The interface: flat, in screen pixels.
in vec4 vertex;
in vec2 uv0;
in vec4 colour;
in vec4 secondary_colour;
uniform mat4 place;
uniform float PageStretch;  // a texture that may grow has fewer rows than places count
out vec2 uv;
out vec4 tint;
out vec4 shape;

void main() {
    uv = vec2(uv0.x, uv0.y * PageStretch);
    tint = colour;
    shape = secondary_colour;
    gl_Position = place * vec4(vertex.xy, 0.0, 1.0);
}
