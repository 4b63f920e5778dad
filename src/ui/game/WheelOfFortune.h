// WheelOfFortune: the wheel between rounds. It draws itself for a game's slots, and turns until a given one lies under
// the pointer. What comes out, others decide.
//
//     wheel->Build(round->Wheel()->Slots());
//     wheel->Spin(round->Wheel()->IndexOf(slot), round->WheelSpinSeconds());
//
// Sizes are parts of its diameter, the lesser side of its rect; radii are parts of its radius.
#pragma once
#include <string>
#include <vector>

#include "engine/interface/Image.h"
#include "engine/scene/Tween.h"
#include "engine/sound/AudioClip.h"
#include "gameplay/WheelSettings.h"
#include "ui/game/WheelPiece.h"
#include "ui/toolkit/Look.h"

namespace tovrik {

class AudioSource;

enum class WheelLabelSpot : std::uint8_t { TowardsRim, Centered, TowardsHub };

struct WheelLooks {
    Ref<Rect> disc{};  // what turns, if the scene has one; none: made by the wheel
    std::vector<Colour> palette{Look::Cherry, Look::Sun, Look::Lime, Look::Sky, Look::Candy, Look::Grape};
    int extraTurns = 4;  // of every spin
    WheelPiece sector{};

    // What stands on each slot: its icon on two discs, with a short text, or else its title.
    float iconRadius = 0.6f, iconSize = 0.18f;
    WheelPiece halo{.color = Rgb(0xFFFFFF, 0.32f)}, pastille{};
    bool showTitles = true;
    std::string titleFont{};  // empty: the game's own
    bool boldLabels = true;
    float titleTextSize = 0.05f, valueTextSize = 0.055f;
    WheelLabelSpot titleSpot = WheelLabelSpot::Centered;
    float titleNudge = 0, valueNudge = 0;  // outwards, in icon sizes
    float outlineWidth = 0.2f;
    Colour outlineColor = Rgb(0x000000, 0.75f);
    Vec2 labelShadow{0.4f, -0.4f};  // {0, 0}: none
    Colour labelShadowColor = Rgb(0x000000, 0.45f);

    // What lies round and over the disc and doesn't turn.
    float rimThickness = 0.09f;  // 0: neither rim nor bulbs
    WheelPiece rimShade{.color = Rgb(0xB4272C)};
    WheelPiece rim{.color = Rgb(0xE9463B),
                   .innerShadow = true,
                   .innerColor = Rgb(0x000000, 0.45f),
                   .innerSize = 22,
                   .innerSpread = 0.12f,
                   .innerDistance = 6};
    WheelPiece depth{.color = Rgb(0x000000, 0.3f)};  // the shade along the disc's edge
    float depthReach = 0.32f;                        // how far that reaches inwards
    int bulbCount = 16;
    float bulbSize = 0.052f;
    WheelPiece bulb{.color = Rgb(0xFFF4C8), .glow = true, .glowSize = 26, .glowSpread = 0.3f};
    Colour bulbDimColor = Rgb(0xE8A63C);
    float bulbBlinkSeconds = 0.45f;  // 0: they don't blink
    float hubSize = 0.21f;           // 0: no hub
    WheelPiece glow{.color = Rgb(0xFFFFFF, 0.1f)};
    WheelPiece hubRing{.color = Rgb(0xFFE9A8)}, hub{.color = Rgb(0xFFB92E)}, hubStar{.color = Rgb(0xF2622A)};

    bool showPointer = true;
    float pointerSize = 0.15f;   // its height
    float pointerReach = 0.92f;  // of its tip
    WheelPiece pointer{.color = Rgb(0xFFC42E), .shadowOffset = {3, -4}};
    WheelPiece pointerEye{.color = Rgb(0xFFFFFF, 0.92f)};
    float pointerKick = 12, pointerKickReturn = 0.12f;  // degrees at each tick, and seconds to swing back

    AudioClipRef turnClip{};  // a tick; may be none
    int ticksPerSlot = 2;
    float turnVolume = 0.6f;
    Vec2 turnPitch{1.25f, 0.85f};  // at the start and at the end of a spin
};

class WheelOfFortune final : public Component {
public:
    static constexpr const char* BuiltName = "WheelBuilt";
    explicit WheelOfFortune(WheelLooks s = {}) : looks(std::move(s)) {}

    void Build(const WheelSlots& slots);  // in their order, clockwise from the top
    void Build(const WheelSettings& settings) { Build(settings.slots); }
    void Spin(int winningIndex, float seconds);  // from where it stands; stops with that slot under the pointer
    void Clear();
    void ClearBuilt() { Clear(); }

    Rect* Root() const { return node->rect; }
    Rect* Disc() const { return disc ? disc.Get() : Root(); }
    float Diameter() const;

private:
    void Created() override;
    void Frame() override;

    void BuildSector(const WheelSlot& slot, int index, int count);
    void BuildFace(Parent sector, const WheelSlot& slot, float step) const;
    void AddLabel(Parent face, const std::string& text, float side, bool isBelowIcon) const;
    void BuildRim();
    void BuildBulbs();
    void BuildHub();
    void BuildPointer();
    Colour ColorOf(const WheelSlot& slot, int index, int count) const;
    static std::string FaceText(const WheelSlot& slot, bool showTitles);

    float Step() const { return 360 / static_cast<float>(sectors); }
    void Turn(float angle);
    void Tick(float angle);
    void KickPointer();

    WheelLooks looks;
    Ref<Rect> disc, built, pointer;
    int sectors = 0;
    std::vector<Image*> bulbs;  // those that blink
    long lastBlink = -1;
    float startAngle = 0, travel = 0;
    int ticksPlayed = 0;
    AudioSource* ticking = nullptr;
    Ref<Tween> spinTween, kickTween;
};

}  // namespace tovrik
