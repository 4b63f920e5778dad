#include "networking/online/RoomModeCode.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "localization/Localized.h"

namespace tovrik {

RoomMode RoomModeCode::ForLetter(char letter) {
    return CodeLetters::Has(VersusLetters, CodeLetters::Upper(letter)) ? RoomMode::Versus : RoomMode::Classic;
}

RoomMode RoomModeCode::ForSessionName(std::string_view sessionName) {
    return sessionName.size() > Index ? ForLetter(sessionName[Index]) : RoomMode::Classic;
}

char RoomModeCode::RandomLetterFor(RoomMode mode) {
    return CodeLetters::AnyOf(mode == RoomMode::Versus ? VersusLetters : ClassicLetters);
}

std::string RoomModeCode::NameOf(RoomMode mode) {
    return Localized::Get(mode == RoomMode::Versus ? "mode.versus" : "mode.classic");
}

bool RoomModeCode::Check(std::string_view codeAlphabet) {
    if (codeAlphabet.empty()) return false;
    if (codeAlphabet.size() != ClassicLetters.size() + VersusLetters.size()) {
        Log::Error(
            Format("[Reseau] Les deux moities de l'alphabet des codes ne le couvrent "
                   "pas : {0} + {1} pour {2} caracteres.",
                   ClassicLetters.size(), VersusLetters.size(), codeAlphabet.size()));
        return false;
    }
    for (const char letter : codeAlphabet) {
        const bool isClassic = CodeLetters::Has(ClassicLetters, letter),
                   isVersus = CodeLetters::Has(VersusLetters, letter);
        if (isClassic != isVersus) continue;
        Log::Error(
            Format("[Reseau] Le caractere '{0}' de l'alphabet des codes est {1} : le mode d'une table serait lu "
                   "de travers.",
                   std::string(1, letter), isClassic ? "dans les deux moities" : "dans aucune moitie"));
        return false;
    }
    return true;
}

}  // namespace tovrik
