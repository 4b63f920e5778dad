// Why a player can be reported, and banned: as the backend names it, and as players read it.
#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/base/Text.h"
#include "localization/Localized.h"

namespace tovrik {

enum class ReportCategory : std::uint8_t { VoiceAbuse, MicSpam, OffensiveContent };

class ReportCategories {
public:
    // Both empty for an unknown one.
    static std::string_view Slug(ReportCategory category) { return Of(category).slug; }
    static std::string_view LabelKey(ReportCategory category) { return Of(category).labelKey; }

    // In the player's language; an unknown slug as it was given.
    static std::string Describe(const std::string& slug) {
        for (const Entry& entry : All)
            if (Trim(slug) == entry.slug) return Localized::Get(entry.labelKey);
        return slug;
    }

private:
    struct Entry {
        std::string_view slug{}, labelKey{};
    };
    static constexpr std::array<Entry, 3> All{{{"voice_abuse", "report.voiceAbuse"},
                                               {"mic_spam", "report.micSpam"},
                                               {"offensive_content", "report.offensiveContent"}}};
    static Entry Of(ReportCategory category) {
        const auto number = std::size_t(category);
        return number < All.size() ? All[number] : Entry{};
    }
};

}  // namespace tovrik
