#include "ui/game/WheelOfFortune.h"

#include <cmath>
#include <numbers>

#include "core/audio/AudioManager.h"
#include "engine/base/Format.h"
#include "engine/interface/Effects.h"
#include "engine/interface/Label.h"
#include "engine/interface/RectTweens.h"
#include "engine/scene/World.h"
#include "ui/game/WheelShapes.h"

namespace tovrik {

namespace {

constexpr float Radians = std::numbers::pi_v<float> / 180;

void Kill(const Ref<Tween>& tween) {
    if (tween) tween->Kill();
}

}  // namespace

void WheelOfFortune::Created() { WheelShapes::DrawAll(looks.depthReach); }

float WheelOfFortune::Diameter() const {
    const Vec2 size = Root()->Size();
    return std::max(1.0f, std::min(size.x, size.y));
}

void WheelOfFortune::Clear() {
    Kill(spinTween);
    Kill(kickTween);
    sectors = 0;
    bulbs.clear();
    lastBlink = -1;
    if (looks.disc)
        for (Node* child : looks.disc->node->Children())
            if (child->name.starts_with("Sector_")) child->Destroy();
    if (built) built->node->Destroy();
    built = disc = pointer = nullptr;
}

void WheelOfFortune::Build(const WheelSlots& slots) {
    Clear();
    if (slots.empty()) return;
    sectors = static_cast<int>(slots.size());
    built = AddRect(Root(), BuiltName, {.at = Fill(), .blocksPointers = false});
    // From back to front.
    BuildRim();
    const bool hasOwnDisc = looks.disc && looks.disc.Get() != Root();
    disc = hasOwnDisc ? looks.disc.Get() : AddRect(built, "Disc", {.at = Fill()});
    for (int i = 0; i < sectors; ++i) BuildSector(*slots[static_cast<std::size_t>(i)], i, sectors);
    const float diameter = Diameter();
    if (looks.depth.color.a > 0 && looks.depthReach > 0)
        looks.depth.Make(built, "Depth", diameter, WheelShapes::Vignette(looks.depthReach));
    looks.glow.Make(built, "Glow", 0.52f * diameter, WheelShapes::Disc());
    BuildBulbs();
    BuildHub();
    BuildPointer();
}

// ---- Its slots ----

void WheelOfFortune::BuildSector(const WheelSlot& slot, int index, int count) {
    Place at = Fill();
    at.rotation = -static_cast<float>(index) * Step();
    auto* sector = Add<Image>(disc, "Sector_" + std::to_string(index),
                              {.picture = looks.sector.sprite.size.x > 0 ? looks.sector.sprite : WheelShapes::Disc(),
                               .tint = ColorOf(slot, index, count),
                               .fill = 1 / static_cast<float>(count),
                               .from = FillFrom::TopClockwise,
                               .catchesPointer = false},
                              {.at = at});
    if (looks.sector.shadowOffset != Vec2{})
        sector->Also<Shadow>({.colour = looks.sector.shadowColor, .offset = looks.sector.shadowOffset});
    BuildFace(sector, slot, Step());
}

// Neighbours never have the same colour, the last and the first slot included.
Colour WheelOfFortune::ColorOf(const WheelSlot& slot, int index, int count) const {
    if (slot.color.a > 0) return slot.color;
    const int colours = static_cast<int>(looks.palette.size());
    if (colours == 0) return {};
    const bool isLikeTheFirst = index % colours == 0 && index == count - 1 && count > 1 && colours >= 3;
    return looks.palette[static_cast<std::size_t>(isLikeTheFirst ? 1 : index % colours)];
}

void WheelOfFortune::BuildFace(Parent sector, const WheelSlot& slot, float step) const {
    const float diameter = Diameter(), half = step / 2;
    float side = looks.iconSize * diameter;
    // On a wheel of many slots, icons and texts get smaller before they reach into their neighbours.
    if (half < 80) side = std::min(side, std::tan(half * Radians) * diameter * looks.iconRadius / 1.32f);
    const Vec2 outwards{std::sin(half * Radians), std::cos(half * Radians)};
    Rect* face = AddRect(sector, "Face",
                         {.at = {.position = outwards * (0.5f * diameter * looks.iconRadius),
                                 .sizeDelta = {side, side},
                                 .rotation = -half}});
    const bool hasIcon = !slot.icon.empty();
    if (hasIcon) {
        looks.halo.Make(face, "Halo", 1.32f * side, WheelShapes::Disc());
        looks.pastille.Make(face, "Pastille", 1.08f * side, WheelShapes::Disc());
        Add<Image>(face, "Icon",
                   {.picture = Pictures::Load(slot.icon), .aspect = Aspect::Keep, .catchesPointer = false},
                   {.at = {.sizeDelta = {0.74f * side, 0.74f * side}}});
    }
    if (const std::string text = FaceText(slot, looks.showTitles); !text.empty()) AddLabel(face, text, side, hasIcon);
}

std::string WheelOfFortune::FaceText(const WheelSlot& slot, bool showTitles) {
    if (std::string label = slot.LocalizedLabel(); !label.empty()) return label;
    if (slot.icon.empty()) return showTitles ? slot.LocalizedTitle() : "";
    if (slot.effect == WheelEffect::BonusPoints && slot.points > 0) return Format("+{0}", slot.points);
    if (slot.effect == WheelEffect::Multiplier && slot.multiplier > 1) return Format("x{0:0.##}", slot.multiplier);
    return slot.LocalizedTitle();
}

void WheelOfFortune::AddLabel(Parent face, const std::string& text, float side, bool isBelowIcon) const {
    const float diameter = Diameter();
    const float size = std::max(8.0f, (isBelowIcon ? looks.valueTextSize : looks.titleTextSize) * diameter);
    const float spot = looks.titleSpot == WheelLabelSpot::Centered     ? 0
                       : looks.titleSpot == WheelLabelSpot::TowardsRim ? 0.6f
                                                                       : -0.6f;
    const float up = (isBelowIcon ? looks.valueNudge - 0.78f : spot + looks.titleNudge) * side;
    float width = std::max((isBelowIcon ? 1.7f : 1.5f) * side, 5 * size);
    if (const float half = Step() / 2; half < 80)
        width = std::min(width, 2 * std::tan(half * Radians) * (0.5f * diameter * looks.iconRadius + up));
    Add<Label>(
        face, "Label",
        {.text = text,
         .size = size,
         .smallest = 8,
         .bold = looks.boldLabels,
         .font = looks.titleFont,
         .align = Align::Centre,
         .outline = {.colour = looks.outlineColor, .width = looks.outlineWidth / 2},
         .underlay = {.colour = looks.labelShadow == Vec2{} ? Rgb(0, 0) : looks.labelShadowColor,
                      .offset = looks.labelShadow * 0.1f,
                      .grow = looks.outlineWidth / 2}},
        {.at = {.position = {0, up}, .sizeDelta = {width, isBelowIcon ? 1.6f * size : std::max(side, 2 * size)}}});
}

// ---- What stands still ----

void WheelOfFortune::BuildRim() {
    if (looks.rimThickness <= 0) return;
    const float diameter = Diameter();
    looks.rimShade.Make(built, "RimShade", diameter * (1 + looks.rimThickness), WheelShapes::Disc());
    looks.rim.Make(built, "Rim", diameter * (1 + 0.45f * looks.rimThickness), WheelShapes::Disc());
}

void WheelOfFortune::BuildBulbs() {
    if (looks.rimThickness <= 0) return;
    const float diameter = Diameter(), distance = 0.5f * diameter * (1 + looks.rimThickness / 2);
    for (int i = 0; i < looks.bulbCount; ++i) {
        const float angle = 360 * Radians * static_cast<float>(i) / static_cast<float>(looks.bulbCount);
        Rect* bulb =
            looks.bulb.Make(built, "Bulb_" + std::to_string(i), looks.bulbSize * diameter, WheelShapes::Bulb());
        if (!bulb) continue;
        bulb->SetPosition(Vec2{-std::sin(angle), std::cos(angle)} * distance + looks.bulb.offset);
        if (looks.bulb.pieceTemplate) continue;
        bulbs.push_back(bulb->node->Find<Image>(In::Self, WithInactive));
        if (i % 2 == 1) bulbs.back()->SetTint(looks.bulbDimColor);
    }
}

void WheelOfFortune::BuildHub() {
    if (looks.hubSize <= 0) return;
    const float size = looks.hubSize * Diameter();
    if (!looks.hub.IsCustom()) looks.hubRing.Make(built, "HubRing", 1.18f * size, WheelShapes::Disc());
    Rect* hub = looks.hub.Make(built, "Hub", size, WheelShapes::Disc());
    if (hub && !looks.hub.IsCustom()) looks.hubStar.Make(hub, "HubStar", 0.62f * size, WheelShapes::Star());
}

void WheelOfFortune::BuildPointer() {
    if (!looks.showPointer) return;
    const float diameter = Diameter();
    pointer = looks.pointer.Make(built, "Pointer", looks.pointerSize * diameter, WheelShapes::Pin());
    if (!pointer) return;
    const float height = pointer->Size().y;
    {
        auto edit = pointer->Edit();
        edit->at.pivot = Align::Top;  // it swings about its head
        edit->at.position = Vec2{0, 0.5f * diameter * looks.pointerReach + height} + looks.pointer.offset;
    }
    if (looks.pointer.IsCustom()) return;
    if (Rect* eye = looks.pointerEye.Make(pointer, "PointerEye", 0.26f * height, WheelShapes::Disc()))
        eye->SetPosition(Vec2{0, 0.21f * height} + looks.pointerEye.offset);
}

// ---- Turning ----

void WheelOfFortune::Turn(float angle) {
    disc->Edit()->at.rotation = angle;
    Tick(angle);
}

void WheelOfFortune::Spin(int winningIndex, float seconds) {
    Kill(spinTween);
    if (sectors == 0) return;
    const auto winner = static_cast<float>(std::clamp(winningIndex, 0, sectors - 1));
    const float end = Step() * (winner + 0.5f) - 360 * static_cast<float>(looks.extraTurns);
    startAngle = std::fmod(disc->Get().at.rotation, 360.0f);
    while (startAngle < 0 || startAngle < end) startAngle += 360;
    ticksPlayed = 0;
    travel = std::abs(end - startAngle);
    Turn(startAngle);
    spinTween = TweenValue(this, startAngle, end,
                           {.seconds = std::max(seconds, 0.1f), .ease = Ease::OutQuart, .realTime = true},
                           [this](float angle) { Turn(angle); });
}

void WheelOfFortune::Tick(float angle) {
    if (travel <= 0 || sectors == 0) return;
    const float passed = std::abs(angle - startAngle);
    const int number = static_cast<int>(passed / (Step() / static_cast<float>(std::max(looks.ticksPerSlot, 1))));
    if (number <= ticksPlayed) return;
    ticksPlayed = number;
    KickPointer();
    if (!looks.turnClip) return;
    if (!ticking) {
        ticking = node->Add<AudioSource>();
        AudioManager::RouteToSfx(ticking);
    }
    ticking->SetPitch(Blend(looks.turnPitch.x, looks.turnPitch.y, std::min(passed / travel, 1.0f)));
    ticking->PlayOneShot(looks.turnClip, looks.turnVolume * AudioManager::Instance()->SfxVolume());
}

void WheelOfFortune::KickPointer() {
    if (!pointer || looks.pointerKick == 0) return;
    Kill(kickTween);
    pointer->Edit()->at.rotation = looks.pointerKick;
    kickTween = TurnTo(pointer, 0, {.seconds = looks.pointerKickReturn, .ease = Ease::OutBack, .realTime = true});
}

void WheelOfFortune::Frame() {
    if (bulbs.empty() || looks.bulbBlinkSeconds <= 0) return;
    const long blink = static_cast<long>(world->realTime / looks.bulbBlinkSeconds);
    if (std::exchange(lastBlink, blink) == blink) return;
    for (long i = 0; Image * bulb : bulbs)
        bulb->SetTint((i++ + blink) % 2 == 1 ? looks.bulbDimColor : looks.bulb.color);
}

}  // namespace tovrik
