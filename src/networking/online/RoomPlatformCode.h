// Whether a room was created on a phone or on a desktop: the fourth letter of its session name tells.
#pragma once
#include <string_view>

namespace tovrik {

class RoomPlatformCode {
public:
    static constexpr std::size_t Index = 3;
    static constexpr std::string_view DesktopLetters = "ABCDEFGHJKLMNPQR", MobileLetters = "STUVWXYZ23456789";

    // True for a phone's. A name too short to tell counts as a desktop's.
    static bool ForSessionName(std::string_view sessionName) {
        return sessionName.size() > Index && ForLetter(sessionName[Index]);
    }
    static bool ForLetter(char letter) {
        const bool isLower = letter >= 'a' && letter <= 'z';
        return MobileLetters.find(isLower ? static_cast<char>(letter - 'a' + 'A') : letter) != std::string_view::npos;
    }
};

}  // namespace tovrik
