// Particles: already turned towards the eye.
in vec4 vertex;
in vec2 uv0;
in vec4 colour;
uniform mat4 viewProjection;
out vec2 uv;
out vec4 tint;
out float height;

void main() {
    uv = uv0;
    tint = colour;
    height = vertex.y;
    gl_Position = viewProjection * vertex;
}
