// Pages that show the look of the game: its toolkit, and scenes as they could be.
#pragma once

namespace tovrik {

class Node;

void BuildStylePage(Node* scene);
void BuildPanelsPage(Node* scene);
void BuildMenuScenePage(Node* scene);
void BuildArabicMenuPage(Node* scene);
void BuildJapaneseMenuPage(Node* scene);
void BuildListenPage(Node* scene);
void BuildCountdownPage(Node* scene);
void BuildTakePage(Node* scene);
void BuildPlaybackPage(Node* scene);
void BuildPacksPage(Node* scene);

}  // namespace tovrik
