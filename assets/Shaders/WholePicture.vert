// One picture over the whole of another.
in vec4 vertex;
uniform mat4 place;
out vec2 uv;

void main() {
    uv = vertex.xy * 0.5 + 0.5;
    gl_Position = place * vec4(vertex.xy, 0.0, 1.0);
}
