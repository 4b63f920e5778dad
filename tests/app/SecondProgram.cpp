#include "app/SecondProgram.h"

#include "engine/base/Resources.h"
#include "localization/LanguagePreference.h"
#include "localization/Localized.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

using SecondProgram = CleanProcess;

TEST_F(SecondProgram, SpeaksThePlayersLanguageInLatinLetters) {
    const std::pair<const char*, const char*> texts[] = {
        {"en", "Already running…"}, {"pl", "Już działa…"}, {"ar", "تعمل"}, {"ja", "実行中"}, {"ko", "실행 중"}};
    std::vector<Locale> offered;
    for (const auto& [code, text] : texts) {
        Files::Replace(folder / "texts" / (std::string(code) + ".json"),
                       std::string(R"({"launch.alreadyRunning": ")") + text + "\"}");
        offered.push_back({code, ""});
    }
    Resources::SetFolders({folder});
    for (const auto& [code, text] : texts) {
        Localized::ResetState();
        Locales::SetAvailable(offered);
        LanguagePreference::SetSaved(code);
        EXPECT_EQ(SecondProgramNotice(), std::string_view(code) == "pl" ? text : texts[0].second) << code;
    }
    Resources::SetFolders({});
}

}  // namespace
}  // namespace tovrik
