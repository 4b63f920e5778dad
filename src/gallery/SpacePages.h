// Pages of the world in space.
#pragma once

namespace tovrik {

class Node;

void BuildCharactersPage(Node* scene);  // walking, standing and yelling; one without outline, one grey
void BuildRevealsPage(Node* scene);     // single clips over everything, with other faces
void BuildAurasPage(Node* scene);       // each on a character; the first is none
void BuildCamerasPage(Node* scene);     // half-way between two virtual cameras
void BuildParticlesPage(Node* scene);   // one emits, one has stopped and lives on
void BuildPortraitPage(Node* scene);    // an off-screen camera's picture on a panel
void BuildGlassPage(Node* scene);       // a blurred pane before the scene, drawn at half its size
void BuildLightsPage(Node* scene);      // point lights, fog, shapes without colour of their own, a canvas in the world

}  // namespace tovrik
