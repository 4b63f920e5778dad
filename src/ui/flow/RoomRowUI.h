// One row of the room browser: who plays there, what for, and the way in.
#pragma once
#include <functional>
#include <string>

#include "engine/scene/Tween.h"
#include "networking/RoomListing.h"
#include "ui/flow/RoomBrowserLayout.h"

namespace tovrik {

// The later ones hide the earlier ones.
enum class RoomState : std::uint8_t { Open, InProgress, OtherPlatform, Refused };

class RoomRowUI final : public Component {
public:
    using Action = std::function<void()>;
    static constexpr float Height = 78, SlideFrom = 90;
    static constexpr double SlideSeconds = 0.32;

    // Empty, and without any parts until it shows its first room: long lists cost little.
    static RoomRowUI* AddTo(Parent list);
    void Bind(const RoomListing& listing, Action onJoin, Action onLocked = {});

    void ShowHost(const std::string& host, const std::string& description) const;
    void ShowCountry(const std::string& iso) const;
    void ShowMode(RoomMode mode) const;
    void ShowFrame(RoomMode mode, bool isFriend) const;
    void ShowPrize(int amount) const;
    void ShowJoin(RoomState state, Action onJoin, Action onLocked) const;
    void PlayEntry(double delay);     // slides in; until then it can't be pressed
    void SetInSight(bool isInSight);  // what is scrolled away isn't painted

    static RoomState StateOf(const RoomListing& listing);
    static void ExplainPrize(int amount);
    const RoomRowParts& Parts() const { return parts; }

private:
    RoomRowParts parts{};
    Ref<Tween> entry;
};

}  // namespace tovrik
