// One sound in the pack creator's list: its rank, name, length, shape and picture, what can be done to it, and the
// handle by which it is dragged to another place.
#pragma once
#include <functional>
#include <string>

#include "engine/interface/Widgets.h"
#include "themes/ThemeDraft.h"

namespace tovrik {

class SoundRowUI;

// Whoever orders the rows; it lies on one of their parents.
class ISoundReorderTarget {
public:
    virtual void ReorderBegan(SoundRowUI& row) = 0;
    virtual void ReorderMoved(SoundRowUI& row, Vec2 pointer) = 0;  // on the screen, in pixels
    virtual void ReorderEnded(SoundRowUI& row) = 0;

protected:
    ~ISoundReorderTarget() = default;
};

// On the handle. Without a row, or without a target above it, drags do nothing.
class SoundRowReorder final : public Part {
public:
    void Attach(SoundRowUI* draggedRow);

    bool CatchesPointer() const override { return true; }
    bool Handles(PointerKind kind) const override {
        return kind == PointerKind::DragBegin || kind == PointerKind::Drag || kind == PointerKind::DragEnd;
    }
    void Handle(const PointerEvent& event) override;

private:
    SoundRowUI* row = nullptr;
    ISoundReorderTarget* target = nullptr;
};

class SoundRowUI final : public Component {
public:
    static constexpr int WaveWidth = 256, WaveHeight = 40;
    using Action = std::function<void()>;

    static SoundRowUI* AddTo(Parent list);

    struct Content {
        int rank = 1;
        std::string name;
        Picture waveform, picture;  // without a size: none
        float seconds = 0;
        std::function<void(const std::string& name)> rename;
        Action play, trim, pickPicture, remove;
    };
    void Bind(Content next);
    void SetRank(int rank);
    void SetDragged(bool isIt);
    bool IsTyping() const { return nameField && nameField->HasFocus(); }

    static std::string Clock(float seconds);  // "1:16"; "--:--" for nothing

    DraftSoundRef payload;  // the sound that it stands for

private:
    void Build();   // once it is in sight
    void Listen();  // to its own field
    void Show();
    void ShowState() const;

    Content content;
    SoundRowReorder* handle = nullptr;
    Image *background = nullptr, *waveform = nullptr, *thumbnail = nullptr, *thumbnailPlaceholder = nullptr;
    Label *indexLabel = nullptr, *durationLabel = nullptr;
    InputField* nameField = nullptr;
    Button *playButton = nullptr, *trimButton = nullptr, *editButton = nullptr, *imageButton = nullptr,
           *removeButton = nullptr;
    bool isDragged = false;
};

}  // namespace tovrik
