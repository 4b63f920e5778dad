#include "themes/PackName.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "themes/ThemeCatalog.h"
#include "themes/VoicyLibrary.h"

namespace tovrik {

std::string PackName::Of(const std::string& themeId) {
    if (themeId.empty()) return "?";
    if (const SoundThemeRef theme = ThemeCatalog::Find(themeId)) return OneLine(theme->FallbackDisplayName());
    if (themeId.starts_with(VoicyLibrary::ThemePrefix)) {
        const std::string name = OneLine(VoicyLibrary::NameOf(themeId));
        return name.empty() ? "Voicy" : name;
    }
    const std::size_t mark = themeId.find('_');
    const bool hasPrefix = mark != std::string::npos && mark > 0 && mark + 1 < themeId.size();
    std::string name = hasPrefix ? themeId.substr(mark + 1) : themeId;
    std::ranges::replace_if(name, [](char letter) { return letter == '_' || letter == '-'; }, ' ');
    name = OneLine(name);  // a peer's word may be endless
    std::string_view rest = name;
    if (rest.empty()) return OneLine(themeId);
    std::string first;
    AppendUtf8(first, NextLetter(rest));
    return ToUpper(first) + std::string(rest);
}

std::string PackName::OneLine(std::string_view written) {
    constexpr std::size_t longest = 120;
    std::u32string letters = ToLetters(CutUtf16(Trim(written), longest));
    std::ranges::replace_if(letters, [](char32_t letter) { return IsControl(letter) || IsWhiteSpace(letter); }, U' ');
    return ToUtf8(letters);
}

}  // namespace tovrik
