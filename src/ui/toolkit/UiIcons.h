// The white glyphs of panels and their buttons. A picture of the kind's name in "UI/Icons" is taken first; the others
// are drawn here.
#pragma once
#include <cstdint>
#include <optional>

#include "engine/interface/Image.h"

namespace tovrik {

class UiIcons {
public:
    // Numbers are kept by what scenes store.
    enum class Kind : std::int32_t {  // NOLINT(performance-enum-size)
        Play,
        Trash,
        Handle,
        Upload,
        Picture,
        Microphone,
        Save,
        Publish,
        Edit,
        Folder,
        Ring,
        Lock,
        Stop,
        Eye,
        Ban,
        Check,
        Star,
        Swords,
        People,
        Plus,
    };
    static constexpr int Count = 20, Side = 64;
    static Picture Get(Kind kind);
    static const char* NameOf(Kind kind);  // empty for an unknown one
    static Pixels Draw(Kind kind);         // whatever pictures there are; clear for an unknown one
};

// Keeps the image on the same node at one glyph.
class RuntimeIcon final : public Component {
public:
    explicit RuntimeIcon(UiIcons::Kind kind = UiIcons::Kind::Play) : kind(kind) {}
    std::optional<Picture> custom;  // goes before the kind
    void Configure(UiIcons::Kind glyph) {
        kind = glyph;
        Apply();
    }

private:
    void Enabled() override { Apply(); }
    void Apply();
    UiIcons::Kind kind;
};

}  // namespace tovrik
