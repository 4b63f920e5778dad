// One outcome of the wheel between rounds: points or a multiplier for its owner's next take, or a penalty that the
// owner puts on somebody else's. Written in the resource "WheelSettings"; never changed once it is read.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "core/ColourField.h"
#include "gameplay/MalusType.h"

namespace tovrik {

enum class WheelEffect : std::uint8_t { Malus = 0, BonusPoints = 1, Multiplier = 2 };
enum class MalusTier : std::uint8_t { Classic = 1, Huge = 2 };

struct WheelSlot {
    std::string title = "Bonus", label, description;  // shown while the player's language has none
    std::string icon;                                 // a picture's path among the resources; empty: none
    Colour color{0, 0, 0, 0};                         // of its sector; transparent: the wheel chooses one
    WheelEffect effect = WheelEffect::BonusPoints;
    MalusType malus = MalusType::None;
    MalusTier tier = MalusTier::Classic;
    bool halloween = false;  // exists on Halloween nights only
    int minPlayers = 1;      // at the table
    int points = 10;
    float multiplier = 1.5f;
    float chance = 0.2f;  // the weight when a player's slot is drawn; a negative one counts as 0
    std::string localizationKey;

    bool NeedsTarget() const { return effect == WheelEffect::Malus && malus != MalusType::None; }  // a sabotage
    float Weight() const { return chance > 0 ? chance : 0; }

    std::string LocalizedTitle() const { return Translate("title", title); }
    std::string LocalizedLabel() const { return Translate("label", label); }  // short: fits the sector
    std::string LocalizedDescription() const { return Translate("desc", description); }
    std::string LocalizedSoloDescription() const;  // for a player who is alone at the table

    template <class F> void Fields(F& f) {
        f("title", title);
        f("label", label);
        f("description", description);
        f("icon", icon);
        f("color", color);
        f("effect", effect);
        f("malus", malus);
        f("tier", tier);
        f("halloween", halloween);
        f("minPlayers", minPlayers);
        f("points", points);
        f("multiplier", multiplier);
        f("chance", chance);
        f("localizationKey", localizationKey);
    }

private:
    std::string Translate(const std::string& suffix, const std::string& fallback) const;
    std::string Fill(const std::string& text) const;  // with its points or its multiplier
};
using WheelSlotRef = std::shared_ptr<const WheelSlot>;

// By their names; an unknown one changes nothing.
bool ReadJson(const Json& from, WheelEffect& to);
bool ReadJson(const Json& from, MalusTier& to);
bool ReadJson(const Json& from, MalusType& to);
bool ReadJson(const Json& from, WheelSlotRef& to);  // never none afterwards

}  // namespace tovrik
