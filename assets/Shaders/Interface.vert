// The interface: flat, in screen pixels.
in vec4 vertex;
in vec2 uv0;
in vec4 colour;
uniform mat4 place;
out vec2 uv;
out vec4 tint;

void main() {
    uv = uv0;
    tint = colour;
    gl_Position = place * vec4(vertex.xy, 0.0, 1.0);
}
