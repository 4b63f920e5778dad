// One sound of a pack in a list: its picture and name, a button that plays it, and one that bans it.
#pragma once
#include <functional>
#include <string>

#include "engine/interface/Widgets.h"

namespace tovrik {

struct SoundPreviewRow {
    struct Content {
        std::string name;  // as its maker wrote it
        Picture picture{};
        Colour colour;  // behind it
        std::function<void()> play, ban{};  // without `ban` there is no such button
    };
    static SoundPreviewRow AddTo(Parent list, const Content& content);
    void SetPlaying(bool isPlaying) const;
    void SetBanned(bool isBanned) const;

    Rect *rect, *thumbnail;
    Label* label;
    Button *playButton, *banButton;
    Image *icon, *banIcon;
};

}  // namespace tovrik
