// The pack creator: the player brings sounds in as files or takes, names, cuts and orders them, saves them as a pack
// that the lobby finds at once, and publishes it. Its layout is in ThemeCreatorLayout; what the buttons do is spread
// over the sources by topic: Import, Packs, Sounds.
#pragma once
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "audio/MicrophoneRecorder.h"
#include "engine/base/Files.h"
#include "engine/sound/AudioSource.h"
#include "networking/WorkshopService.h"
#include "themes/ImportReport.h"
#include "themes/ThemeDraft.h"
#include "ui/themes/ImportedImage.h"
#include "ui/themes/SoundRowUI.h"
#include "ui/themes/ThemeCreatorLayout.h"

namespace tovrik {

class ThemeCreatorScreen final : public Component, public ISoundReorderTarget {
public:
    static constexpr float MaxRecordSeconds = 4;   // of a take
    static constexpr float PreviewMaxSeconds = 4;  // that a game plays
    static constexpr std::uintmax_t MaxSoundFileBytes = std::uintmax_t(20) << 20;
    static constexpr int MaxSoundFileSeconds = 600;  // a small file may hold hours

    float recordSeconds = MaxRecordSeconds;

    const ThemeDraft& Draft() const { return *draft; }
    // As if the player had chosen these files; in a batch for the pack's picture, the first picture becomes that.
    void EnqueueImport(std::vector<Path> files, bool isForPackImage);

    void ReorderBegan(SoundRowUI& row) override;
    void ReorderMoved(SoundRowUI& row, Vec2 pointer) override;
    void ReorderEnded(SoundRowUI& row) override;

private:
    void Started() override;
    void Frame() override;
    void Destroyed() override;

    // ---- The shell ----
    void Build();
    void Wire();
    void RefreshDetails();
    void RefreshDropLabels();
    void ReloadFields();
    void Say(const std::string& message, Colour tone);
    void SetRecordLabel(const char* key) const;
    void OnLocaleChanged();
    void OnIdentityChanged();
    static void ClosePanels();  // those that would change the pack

    // ---- Import ----
    using Assign = std::function<void(const ImportedImageRef& image)>;  // none: no picture
    void PickSoundFiles();
    void ImportFolder();
    void PickPackImage();
    void OpenImagePicker(const Assign& assign);
    void PickImageFile(const Assign& assign);
    void DrainDrops();
    Routine<> ImportPump();
    Routine<> ImportRoutine(std::vector<Path> files, bool isForPackImage);
    Routine<> ImportSound(Path file, std::shared_ptr<ImportReport> report);
    Routine<ImportedImageRef> LoadImage(Path file);
    void Keep(const std::shared_ptr<ImportedImage>& image);
    Routine<> AssignFile(Path file, Assign assign);
    void SetPackImage(const ImportedImageRef& image);
    void StartRecording();
    Routine<> RecordRoutine();

    // ---- Packs ----
    bool MaySave();  // else it says why not
    void SaveDraft();
    void OpenPackPicker();
    void LeavePack();
    void NewPack();
    Routine<> LoadPack(Path folder);
    void Replace(std::shared_ptr<ThemeDraft> next, ImportedImageRef picture);
    void Publish();
    void SetUploading(bool isOn);
    void OnPublished(const WorkshopPublishResult& result, const std::string& unsaved);

    // ---- Sounds ----
    void RefreshSounds();
    void Bind(SoundRowUI& row, const DraftSoundRef& sound, int rank);
    Picture Waveform(const DraftSoundRef& sound);
    void PruneWaveforms();
    ImportedImageRef ImageOf(const PictureFile& bytes) const;  // in the reserve
    void ScrollToNewest(int count);
    void Play(const DraftSoundRef& sound);
    void Renumber() const;
    void HoldReordered();
    void OpenTrimPanel(const DraftSoundRef& sound);

    struct CachedWave {
        Picture sprite;
        float start = 0, length = 0;  // of the cut that it shows
    };
    struct ImportBatch {
        std::vector<Path> files;
        bool isForPackImage = false;
    };

    ThemeCreator look{};  // empty until the screen is built
    std::shared_ptr<ThemeDraft> draft = std::make_shared<ThemeDraft>();
    std::vector<ImportedImageRef> images;  // all that came in during this visit, whatever the pack
    ImportedImageRef packImage;
    AudioSource* preview = nullptr;
    std::map<DraftSoundRef, CachedWave> waveforms;
    std::deque<ImportBatch> importQueue;
    Ref<Task> opening;  // of a saved pack
    Ref<Task> importing;
    bool recording = false;
    bool workshopWasReady = false, isUploading = false;
    int reorderFrom = -1;
    Vec2 reorderPointer{};
    Ref<SoundRowUI> reordered;
    double sayingUntil = 0;  // on the frame clock
};

}  // namespace tovrik
