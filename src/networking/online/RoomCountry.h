// The host's country, as the first letter of a session name tells it.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace tovrik {

class RoomCountry {
public:
    struct Row {
        char letter;
        std::string_view iso;
    };
    static constexpr Row Table[] = {
        {'A', "AU"}, {'B', "BR"}, {'C', "CA"}, {'D', "DE"}, {'E', "ES"}, {'F', "FR"}, {'G', "GB"}, {'H', "NL"},
        {'J', "JP"}, {'K', "KR"}, {'L', "PL"}, {'M', "MX"}, {'N', "IN"}, {'P', "PT"}, {'Q', "AR"}, {'R', "RU"},
        {'S', "SE"}, {'T', "TR"}, {'U', "US"}, {'V', "VN"}, {'W', "TW"}, {'X', "CZ"}, {'Y', "SA"}, {'Z', "AE"},
        {'2', "IT"}, {'3', "ID"}, {'4', "CN"}, {'5', "TH"}, {'6', "UA"}, {'7', "GR"}, {'8', "RO"},
    };
    static constexpr char Unknown = '9';

    static const std::vector<std::string>& KnownIso();  // in alphabetical order
    static char LetterFor(std::string_view iso);        // Unknown for a country that has none
    static std::string IsoForLetter(char letter);       // empty for none
    static std::string IsoForSessionName(std::string_view sessionName);

    static std::string Local();  // of this player; empty when unknown
    static char LocalLetter();
};

}  // namespace tovrik
