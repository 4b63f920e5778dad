#include "networking/online/RegionPreference.h"

#include <algorithm>

#include "core/Deployment.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "localization/Localized.h"
#include "networking/online/CodeLetters.h"

namespace tovrik {

namespace {
struct RegionLetter {
    std::string_view code;
    char letter;
};
constexpr RegionLetter Letters[] = {
    {"eu", 'E'}, {"us", 'U'}, {"usw", 'W'}, {"cae", 'C'}, {"sa", 'S'}, {"asia", 'A'}, {"hk", 'G'},   {"jp", 'J'},
    {"kr", 'K'}, {"in", 'N'}, {"au", 'T'},  {"za", 'Z'},  {"tr", 'R'}, {"uae", 'D'},  {"ussc", 'H'},
};

// A relay without a region serves all that no other relay names.
bool IsServed(std::string_view code) {
    const auto& relays = Deployment::Current().relays;
    return code.empty() || relays.empty() || std::ranges::any_of(relays, [&](const Deployment::Relay& relay) {
               return relay.region.empty() || relay.region == code;
           });
}
}  // namespace

std::vector<RegionPreference::Region> RegionPreference::Offered() {
    std::vector<Region> offered;
    std::ranges::copy_if(Regions, std::back_inserter(offered), &IsServed, &Region::code);
    return offered;
}

std::string RegionPreference::Saved() {
    std::string code = Settings::GetText(Key);
    return IsServed(code) ? code : std::string();
}

void RegionPreference::SetSaved(std::string_view code) {
    Settings::SetText(Key, code);
    Settings::Save();
}

std::string RegionPreference::NameOf(std::string_view code) {
    if (code.empty()) return Localized::Get("settings.regionAuto");
    const auto* region = std::ranges::find(Regions, code, &Region::code);
    if (region == std::end(Regions)) return std::string(code);
    std::string name;
    return Localized::TryGet("region." + std::string(code), name) ? name : std::string(region->name);
}

int RegionPreference::IndexOf(std::string_view code) {
    const auto* region = std::ranges::find(Regions, code, &Region::code);
    return region == std::end(Regions) ? 0 : static_cast<int>(region - std::begin(Regions));
}

char RegionPreference::LetterFor(std::string_view region) {
    const std::string code = ToLower(Trim(region.substr(0, region.find('/'))));
    const auto* row = std::ranges::find(Letters, code, &RegionLetter::code);
    return row == std::end(Letters) ? '\0' : row->letter;
}

std::string RegionPreference::RegionForLetter(char letter) {
    const auto* row = std::ranges::find(Letters, CodeLetters::Upper(letter), &RegionLetter::letter);
    return row == std::end(Letters) ? std::string() : std::string(row->code);
}

}  // namespace tovrik
