// The sounds of a pack, to listen to before it is played. Whoever starts games may ban single ones: they are never
// drawn for a round.
#pragma once
#include <string>
#include <vector>

#include "engine/base/Workers.h"
#include "engine/sound/AudioSource.h"
#include "themes/SoundTheme.h"
#include "ui/themes/SoundPreviewRow.h"
#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

class Label;
class ScrollView;

class ThemePreviewPanel final : public OverlayPanel<ThemePreviewPanel> {
public:
    static constexpr int SortingOrder = 29650;
    static constexpr float DuckedMusic = 0.25f;  // of its volume, while a sound is heard
    ThemePreviewPanel();

    static void Open(const SoundThemeRef& pack) {
        if (const Ref<ThemePreviewPanel> panel = Instance()) panel->Show(pack);
    }
    void Show(const SoundThemeRef& pack);
    void Toggle(std::size_t sound);  // by its place in the list: plays it, or stops it when it plays
    void ToggleBan(std::size_t sound);
    void Stop();

    static std::string NameOf(const SoundReferenceRef& sound);
    static bool LocalIsAuthority();  // whose bans count in the next game

private:
    void Build() override;
    void ShowTexts() override;
    void Closed() override { Stop(); }
    void Frame() override;
    void AddRows();  // as many as are seen at once; the others come as one scrolls to them
    void Duck(bool isLow);

    Label *title = nullptr, *hint = nullptr;
    ScrollView* list = nullptr;
    AudioSource* source = nullptr;

    SoundThemeRef shownTheme;
    std::vector<SoundReferenceRef> sounds;  // that can be played, in the pack's order
    std::vector<SoundPreviewRow> rows;      // of the first ones
    int current = -1;                       // the sound that is heard or read; -1: none
    WorkerTask<AudioClipRef> reading;
    bool ducked = false;
};

}  // namespace tovrik
