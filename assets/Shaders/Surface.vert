// Meshes in space, moved by bones or not.
//   BONES    the mesh is moved by bones
//   OUTLINE  the shell whose inside shows as a line round the mesh
//   FACE     painted on the skin below it
//   SHADOWED the shadow map falls on it
//   DEPTH    nothing but the place: for the shadow map itself
in vec4 vertex;
in vec3 normal;
in vec2 uv0;
in vec4 colour;
#ifdef BONES
in vec4 blendIndices;
in vec4 blendWeights;
uniform vec4 bones[72];
#else
uniform mat4 world;
#endif
uniform mat4 viewProjection;
uniform vec4 Eye;
out vec3 worldNormal;
out vec3 worldPlace;
out vec3 toEye;
out vec4 paint;
out vec2 uv;
#ifdef OUTLINE
uniform mat4 projection;
uniform float OutlineWidth;
#endif
#ifdef SHADOWED
uniform mat4 ShadowPlace;  // from the world to the map, each from 0 to 1
out vec3 shadowPlace;
#endif

void main() {
#ifdef BONES
    vec4 row0 = vec4(0.0), row1 = vec4(0.0), row2 = vec4(0.0);
    for (int i = 0; i < 4; ++i) {
        int bone = int(blendIndices[i] + 0.5) * 3;
        row0 += blendWeights[i] * bones[bone];
        row1 += blendWeights[i] * bones[bone + 1];
        row2 += blendWeights[i] * bones[bone + 2];
    }
    vec3 place = vec3(dot(row0, vertex), dot(row1, vertex), dot(row2, vertex));
    worldNormal = normalize(vec3(dot(row0.xyz, normal), dot(row1.xyz, normal), dot(row2.xyz, normal)));
#else
    vec3 place = (world * vertex).xyz;
    worldNormal = normalize(mat3(world) * normal);
#endif
    worldPlace = place;
    toEye = Eye.xyz - place;
    paint = colour;
    uv = uv0;
#ifdef OUTLINE
    // The shell grows with the distance, so that the line keeps its share of the picture's height, within limits.
    float width = clamp(0.0105 * length(toEye) / abs(projection[1][1]), 0.004, 0.012) * OutlineWidth;
    // Further from the eye it loses the lines of small folds and keeps those of real edges.
    place += worldNormal * width - normalize(toEye) * 0.025;
#endif
#ifdef FACE
    // Nearer to the eye it stays at its place in the picture and clear of the triangles below it.
    place += normalize(toEye) * 0.012;
#endif
#ifdef SHADOWED
    shadowPlace = (ShadowPlace * vec4(place, 1.0)).xyz;
#endif
    gl_Position = viewProjection * vec4(place, 1.0);
}
