#include "ui/progression/LevelUpPopup.h"

#include <algorithm>

#include "backend/PlayerProgress.h"
#include "core/audio/AudioManager.h"
#include "core/choices/CharacterPreference.h"
#include "core/scenes/SceneNames.h"
#include "core/scenes/ScreenFader.h"
#include "engine/interface/RectTweens.h"
#include "engine/scene/Scenes.h"
#include "localization/Localized.h"
#include "ui/flow/Seats.h"
#include "ui/game/PlayerPortraits.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

void LevelUpPopup::OnSingletonAwake() {
    OnUntilDestroyed(PlayerProgress::LevelChanged, [this](int before, int after) { OnLevelChanged(before, after); });
    OnUntilDestroyed(Scenes::Loaded, [this](const std::string& scene) {
        Close();
        if (scene == SceneNames::Lobby) Start(EnterLobby());
    });
}

void LevelUpPopup::Build() {
    // Between the room's cards above and the characters' heads, whose faces stay free; wide enough to cover the names
    // of two teams, wherever they are.
    constexpr Vec2 size{1180, 176};
    constexpr float top = 316, side = 132, words = 600;
    card = Kit::AddCard(canvas, "Card", At(Align::Top, size, {Seats::Middle.x, -top}));
    portrait = Add<Image>(card, "Portrait", {.aspect = Aspect::Keep, .catchesPointer = false},
                          {.at = At(Align::Left, {side + 20, side + 20}, {20, 4})});
    title = Kit::AddTitle(card, "", 56, At(Align::TopLeft, {words, 76}, {186, -18}), Look::Sun);
    Kit::Localise(Kit::AddText(card, "levelup.unlocked", 30, At(Align::TopLeft, {words, 60}, {186, -92}),
                               {.align = Align::Centre, .wraps = true}));
    Kit::Localise(Kit::AddButton(
        card, "Equip", {.text = "levelup.equip", .colour = Look::Sky, .letters = 38, .clicked = [this] { Equip(); }},
        At(Align::Right, {240, Look::Finger}, {-142, 4})));
    Kit::AddButton(card, "Close", {.colour = Look::Groove, .icon = "Cross", .clicked = [this] { ShowNext(); }},
                   At(Align::Right, {96, 96}, {-26, 4}));
}

void LevelUpPopup::ShowTexts() { title->SetText(Localized::Format("levelup.title", PlayerProgress::Level())); }

void LevelUpPopup::OnLevelChanged(int before, int after) {
    const SkinCatalog* skins = SkinCatalog::Instance();
    if (!skins) return;
    for (const int skin : skins->UnlockedBetween(before, after))
        if (std::ranges::find(pending, skin) == pending.end()) pending.push_back(skin);
    if (!IsOpen() && Scenes::Active() == SceneNames::Lobby) ShowNext();
}

// Behind the veil nobody would see it come.
Routine<> LevelUpPopup::EnterLobby() {
    co_await Until([] { return ScreenFader::Openness() >= 1; });
    if (!IsOpen() && Scenes::Active() == SceneNames::Lobby) ShowNext();
}

void LevelUpPopup::ShowNext() {
    if (pending.empty()) {
        shown = -1;
        return Close();
    }
    shown = pending.front();
    pending.erase(pending.begin());
    SetOpen(true);
    ShowTexts();
    const Picture picture = PlayerPortraits::For(shown);
    portrait->node->SetActive(picture.size.x > 0);
    portrait->Edit()->picture = picture;
    PlayEntrance();
    if (const Ref<AudioManager> audio = AudioManager::Instance()) audio->PlaySfx(LoadAudioClip("Audio/WinSound"));
}

// A locked one is refused, and the next one is shown all the same.
void LevelUpPopup::Equip() {
    if (shown >= 0) CharacterPreference::Choose(shown);
    ShowNext();
}

void LevelUpPopup::PlayEntrance() {
    constexpr double stagger = 0.06;
    const auto grow = [](Rect* rect, float from, double delay) {
        rect->Edit()->at.scale = {from, from};
        ScaleTo(rect, 1, {.seconds = Look::Appear, .ease = Ease::OutBack, .delay = delay, .realTime = true});
    };
    grow(card, 0.85f, 0);
    double delay = 0;
    for (Node* part : card->node->Children()) grow(part->rect, 0, std::exchange(delay, delay + stagger));
}

}  // namespace tovrik
