// The interface: flat, in screen pixels.
in vec4 vertex;
in vec2 uv0;
in vec4 colour;
in vec4 secondary_colour;
uniform mat4 place;
out vec2 uv;
out vec4 tint;
out vec4 shape;

void main() {
    uv = uv0;
    tint = colour;
    shape = secondary_colour;
    gl_Position = place * vec4(vertex.xy, 0.0, 1.0);
}
