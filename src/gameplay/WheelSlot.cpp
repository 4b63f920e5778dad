/*
 * Turns a slot's resource data into typed values and its localization key into texts for the
 * player. The enum readers report through their result whether they knew the name. Texts are
 * looked up under the key plus a suffix, and the slot's points or multiplier are put into them.
 */
#include "gameplay/WheelSlot.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "localization/Localized.h"

namespace tovrik {

std::string WheelSlot::Translate(const std::string& suffix, const std::string& fallback) const {
    std::string text;
    const bool isThere = !localizationKey.empty() && Localized::TryGet(localizationKey + "." + suffix, text);
    // Only a translated text is filled; the fallback from the resource is returned as it stands,
    // braces included.
    return isThere ? Fill(text) : fallback;
}

std::string WheelSlot::LocalizedSoloDescription() const {
    std::string text;
    const bool isThere = !localizationKey.empty() && Localized::TryGet(localizationKey + ".descSolo", text);
    return isThere ? text : LocalizedDescription();
}

std::string WheelSlot::Fill(const std::string& text) const {
    if (text.find('{') == std::string::npos) return text;
    // There is one value to insert, so a text can't show both numbers; a Malus slot offers its
    // points.
    const FormatValue values[] = {effect == WheelEffect::Multiplier ? FormatValue(multiplier) : FormatValue(points)};
    std::string filled;
    if (TryFormat(filled, text, values, Localized::Numbers())) return filled;
    // A text whose placeholders don't fit is still shown, unfilled.
    Log::Warning("[Roue] Texte mal forme pour '" + localizationKey + "' : " + text);
    return text;
}

bool ReadJson(const Json& from, WheelEffect& to) {
    if (from.text == "Malus") return to = WheelEffect::Malus, true;
    if (from.text == "BonusPoints") return to = WheelEffect::BonusPoints, true;
    if (from.text == "Multiplier") return to = WheelEffect::Multiplier, true;
    return false;
}

bool ReadJson(const Json& from, MalusTier& to) {
    if (from.text == "Classic") return to = MalusTier::Classic, true;
    if (from.text == "Huge") return to = MalusTier::Huge, true;
    return false;
}

bool ReadJson(const Json& from, MalusType& to) {
    const std::optional<MalusType> named = MalusTypeNamed(from.text);
    if (named) to = *named;
    return named.has_value();
}

bool ReadJson(const Json& from, WheelSlotRef& to) {
    auto slot = std::make_shared<WheelSlot>();
    const bool isRead = ReadJson(from, *slot);
    // Handed over even when reading failed, so that the caller isn't left with a null pointer.
    to = std::move(slot);
    return isRead;
}

}  // namespace tovrik
