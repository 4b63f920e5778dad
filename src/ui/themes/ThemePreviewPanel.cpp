#include "ui/themes/ThemePreviewPanel.h"

#include <algorithm>

#include "audio/AudioSampleUtils.h"
#include "core/audio/AudioManager.h"
#include "engine/base/Log.h"
#include "engine/interface/Layout.h"
#include "localization/Localized.h"
#include "networking/NetworkService.h"
#include "scoring/ScoringPreparation.h"
#include "themes/PackName.h"
#include "themes/ThemeBanMemory.h"
#include "themes/VoicyLibrary.h"
#include "ui/themes/LobbyThemePanel.h"
#include "ui/toolkit/Kit.h"

namespace tovrik {

namespace P = Look::Panel;

static constexpr Vec2 Size{980, 900};

// As loud as every other sound, without the silence around it. None when there is nothing to hear.
static AudioClipRef ReadPreview(const SoundReference& sound) {
    const AudioSamplesRef whole = sound.Read();
    if (!whole || whole->IsEmpty()) return nullptr;
    return ScoringPreparation::Playback(AudioSampleUtils::WithoutSilence(whole))->ToClip("Preview_" + sound.Id());
}

ThemePreviewPanel::ThemePreviewPanel()
    : OverlayPanel({.order = SortingOrder, .window = Size, .fadeIn = 0.16, .closesOnSceneChange = true}) {}

std::string ThemePreviewPanel::NameOf(const SoundReferenceRef& sound) {
    return sound->FallbackDisplayName().empty() ? sound->Id() : sound->FallbackDisplayName();
}

bool ThemePreviewPanel::LocalIsAuthority() {
    return !NetworkServices::IsInstalled() || NetworkServices::Current()->IsHost();
}

void ThemePreviewPanel::Build() {
    AddBackdrop();
    Rect* window = Kit::AddPanel(canvas, "Window", {}, {.sizeDelta = Size});
    auto* column = Add<Column>(window, "Column", {.padding = {36, 36, 26, 30}, .spacing = 14, .expand = Axes::Width},
                               {.at = Fill()});
    title = Kit::AddPanelTitle(column, "Speaker", Look::Grape, "");
    title->Edit()->markup = false;
    title->Edit()->smallest = 24;
    title->rect->Edit()->flexible.width = 1;
    title->node->Parent()->Child("Room")->Destroy();
    AddRect(title->node->Parent(), "Corner", {.minimum = {.width = 90}});  // of the way out
    Kit::AddButton(window, "Close", {.colour = Look::Cherry, .icon = "Cross", .clicked = [this] { Close(); }},
                   At(Align::TopRight, {92, 92}, {14, 14}));
    hint =
        Add<Label>(column, "Hint", {.size = 26, .colour = P::Muted, .align = Align::Left}, {.minimum = {.height = 36}});
    list = Add<ScrollView>(column, "List", {}, {.flexible = {.height = 1}, .clipFade = {0, 18}});
    list->content->Also<Column>({.padding = {0, 0, 4, 8}, .spacing = 10, .expand = Axes::Width});
    OnUntilDestroyed(list->Moved, [this] {
        const float at = list->Position().y;
        if (at > 0 && list->End().y - at < list->rect->Size().y) AddRows();
    });

    source = node->Add<AudioSource>();
    AudioManager::RouteToSfx(source);
}

void ThemePreviewPanel::Show(const SoundThemeRef& pack) {
    Stop();
    shownTheme = pack;
    sounds.clear();
    if (pack)
        std::ranges::copy_if(pack->Sounds(), std::back_inserter(sounds),
                             [](const SoundReferenceRef& sound) { return sound && sound->IsPlayable(); });
    BuildOnce();
    for (Node* old : list->content->node->Children()) old->Destroy();
    rows.clear();
    AddRows();
    list->SetPosition({});
    SetOpen(true);
    ShowTexts();
}

void ThemePreviewPanel::AddRows() {
    constexpr std::size_t atOnce = 9;
    const bool mayBan = LocalIsAuthority();
    for (const std::size_t end = std::min(rows.size() + atOnce, sounds.size()); rows.size() < end;) {
        const std::size_t i = rows.size();
        const SoundReferenceRef& sound = sounds[i];
        const SharedPictureRef picture = shownTheme->ImageFor(sound);
        SoundPreviewRow::Content content{
            .name = PackName::OneLine(NameOf(sound)),
            .picture = picture ? Pictures::Load(picture) : Pictures::Load("UI/SampleSound"),
            .colour = LobbyThemePanel::ColourOf(shownTheme),
            .play = [this, i] { Toggle(i); }};
        if (mayBan) content.ban = [this, i] { ToggleBan(i); };
        rows.push_back(SoundPreviewRow::AddTo(list->content, content));
        rows.back().rect->node->name = "Sound_" + sound->Id();
        rows.back().SetBanned(ThemeBanMemory::IsBanned(sound->Id()));
    }
}

void ThemePreviewPanel::ShowTexts() {
    title->SetText(shownTheme ? PackName::OneLine(shownTheme->FallbackDisplayName()) : "");
    const int count = int(sounds.size()), remaining = ThemeBanMemory::RemainingIn(sounds);
    hint->SetText(count == 0           ? Localized::Get("preview.empty")
                  : remaining == count ? Localized::Format("preview.count", count)
                                       : Localized::Format("preview.remaining", remaining, count));
}

// ---- Listening ----
void ThemePreviewPanel::Toggle(std::size_t sound) {
    if (sound >= rows.size()) return;
    const bool isAnother = current != int(sound);
    Stop();
    if (!isAnother) return;
    current = int(sound);
    rows[sound].SetPlaying(true);
    Duck(true);
    reading = WorkerTask<AudioClipRef>::Run([read = sounds[sound]] { return ReadPreview(*read); }, true);
}

void ThemePreviewPanel::Frame() {
    if (current < 0 || reading.IsRunning()) return;
    if (!reading.IsDone()) {
        if (!source->IsPlaying()) Stop();  // it has ended
        return;
    }
    const SoundReferenceRef& sound = sounds[std::size_t(current)];
    const AudioClipRef clip = reading.HasFailed() ? nullptr : reading.Take();
    reading = {};
    if (!clip) {
        Log::Warning("[Apercu] '" + sound->Id() + "' n'a pas de son a jouer.");
        return Stop();
    }
    source->SetClip(clip);
    source->Play();
    VoicyLibrary::ReportView(shownTheme, sound);
}

void ThemePreviewPanel::Stop() {
    reading = {};
    if (source) source->SetClip(nullptr);
    if (const int before = std::exchange(current, -1); before >= 0) rows[std::size_t(before)].SetPlaying(false);
    Duck(false);
}

void ThemePreviewPanel::Duck(bool isLow) {
    if (std::exchange(ducked, isLow) == isLow || !AudioManager::Exists()) return;
    AudioManager::Instance()->SetMusicDuck(isLow ? DuckedMusic : 1);
}

void ThemePreviewPanel::ToggleBan(std::size_t sound) {
    if (sound >= rows.size() || !LocalIsAuthority()) return;
    const std::string id = sounds[sound]->Id();
    const bool isBanned = !ThemeBanMemory::IsBanned(id);
    ThemeBanMemory::SetBanned(id, isBanned);
    rows[sound].SetBanned(isBanned);
    ShowTexts();
}

}  // namespace tovrik
