// The letters of room codes. Each half of them carries one answer to a question with two, such as a room's mode, and
// leaves the letter itself to chance.
#pragma once
#include <string_view>

namespace tovrik {

struct CodeLetters {
    static constexpr std::string_view All = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";  // none that could be taken for another
    static constexpr std::string_view FirstHalf = "ABCDEFGHJKLMNPQR", SecondHalf = "STUVWXYZ23456789";

    static constexpr char Upper(char letter) {
        return letter >= 'a' && letter <= 'z' ? static_cast<char>(letter - 'a' + 'A') : letter;
    }
    static constexpr bool Has(std::string_view letters, char letter) {
        return letters.find(letter) != std::string_view::npos;
    }
    static char AnyOf(std::string_view letters);
};

}  // namespace tovrik
