// Meshes in space. One of TOON, FACE, UNLIT, EMISSIVE, OUTLINE or DEPTH says how; PICTURE, PICTURE2 and PICTURE3 bring
// pictures, SHADOWED the shadow map, LAMPS point lights. Puts out premultiplied colour.
in vec3 worldNormal;
in vec3 worldPlace;
in vec3 toEye;
in vec4 paint;
in vec2 uv;
out vec4 result;

uniform vec4 Colour;
uniform float Grey;
uniform float Glow;
#ifdef OUTLINE
uniform vec4 OutlineColour;
#endif
uniform vec4 FogColour;
uniform vec4 FogRange;       // where it begins, and one by its depth; zeros: none
#ifdef PICTURE
uniform sampler2D picture;
uniform vec4 PicturePlace;
#endif
#ifdef PICTURE2
uniform sampler2D picture2;
uniform vec4 Picture2Place;
#endif
#ifdef PICTURE3
uniform sampler2D picture3;
uniform vec4 Picture3Place;
#endif

#if defined(TOON) || defined(FACE)
uniform vec4 Ambient;
uniform vec4 LightDirection; // towards the light
uniform vec4 LightColour;
#ifdef LAMPS
uniform mat4 PointPlaces;    // a column each: its place, and one by its range
uniform mat4 PointColours;
#endif
#ifdef SHADOWED
uniform sampler2DShadow shadowMap;
uniform float ShadowStrength;
in vec3 shadowPlace;

float ShadowHere() {
    if (any(lessThan(shadowPlace, vec3(0.0))) || any(greaterThan(shadowPlace.xy, vec2(1.0)))) return 0.0;
    // The sampler blends the comparisons of four neighbours. More of them cost too much without a graphics card.
    return 1.0 - textureLod(shadowMap, vec3(shadowPlace.xy, min(shadowPlace.z, 1.0) - 0.002), 0.0);
}
#endif

// Two tones: the side away from the light keeps what reaches it from all around.
vec3 Shade(vec3 base, float shine) {
    vec3 n = normalize(worldNormal);
    float towards = dot(n, LightDirection.xyz);
    float lit = smoothstep(-0.30, -0.08, towards);
#ifdef SHADOWED
    lit *= 1.0 - ShadowStrength * ShadowHere();
#endif
    vec3 light = Ambient.rgb + (1.0 - Ambient.rgb) * LightColour.rgb * lit;
#ifdef LAMPS
    for (int i = 0; i < 4; ++i) {
        vec3 way = PointPlaces[i].xyz - worldPlace;
        float near = max(0.0, 1.0 - length(way) * PointPlaces[i].w);
        light += PointColours[i].rgb * near * near * smoothstep(-0.2, 0.2, dot(n, normalize(way + vec3(1e-5))));
    }
#endif
    vec3 colour = base * light;
#ifndef SHADOWED  // floors and the like are matt
    colour = mix(colour, vec3(1.0, 0.98, 0.92), shine * 0.16 * smoothstep(0.6, 1.0, towards) * LightColour.a);
    float rim = (1.0 - max(dot(n, normalize(toEye)), 0.0)) * smoothstep(-0.1, 0.5, n.y);
    colour += (vec3(1.0) - min(colour, vec3(1.0))) * shine * 0.28 * smoothstep(0.50, 0.72, rim) * LightColour.a;
#endif
    return colour;
}
#endif

// What lies on top covers what is below.
vec4 Over(vec4 below, vec4 top) { return top + below * (1.0 - top.a); }

void main() {
#ifdef DEPTH
    result = vec4(1.0);
#else
    vec4 base = vec4(paint.rgb * paint.a, paint.a);
#ifdef PICTURE
    base *= texture(picture, uv * PicturePlace.zw + PicturePlace.xy);
#endif
#ifdef PICTURE2
    base = Over(base, texture(picture2, uv * Picture2Place.zw + Picture2Place.xy));
#endif
#ifdef PICTURE3
    base = Over(base, texture(picture3, uv * Picture3Place.zw + Picture3Place.xy));
#endif
    vec3 straight = base.rgb / max(base.a, 0.001) * Colour.rgb;
    float alpha = base.a * Colour.a;
    straight = mix(straight, vec3(dot(straight, vec3(0.30, 0.59, 0.11))), Grey);
    vec3 colour = straight;
#ifdef TOON
    colour = Shade(straight, 1.0);
#endif
#ifdef FACE
    colour = Shade(straight, 0.2);
#endif
#ifdef OUTLINE
    colour = mix(vec3(0.13, 0.05, 0.20), straight * straight * 0.45, 0.45);  // a deep version of what it surrounds
    colour = mix(colour, OutlineColour.rgb, OutlineColour.a);
#endif
    colour += straight * Glow;
#ifndef EMISSIVE
    colour = mix(colour, FogColour.rgb, clamp((length(toEye) - FogRange.x) * FogRange.y, 0.0, 1.0));
#endif
    result = vec4(colour, 1.0) * alpha;
#endif
}
