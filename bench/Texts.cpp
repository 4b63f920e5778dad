// The texts that players read: looking them up and preparing right-to-left ones, a screen's worth at a time.
#include <benchmark/benchmark.h>

#include "Measure.h"
#include "engine/base/Text.h"
#include "localization/ArabicText.h"
#include "localization/Locales.h"
#include "localization/Localized.h"
#include "localization/StringTables.h"

namespace tovrik {
namespace {

std::vector<std::string> Screen() {  // the pause menu is the fullest one
    std::vector<std::string> texts;
    for (int i = 0; i < 10; ++i)
        for (const char* text : {"استمع إلى الصوت، ثم قلّده بأفضل ما تستطيع!", "الجولة 3 من 10", "الإعدادات",
                                 "انضم إلى <b>Discord</b> الآن (25%)", "حساسية الميكروفون: 80%"})
            texts.emplace_back(text);
    return texts;
}

void ArabicFloor(benchmark::State& state) {  // each letter read and written once
    const std::vector<std::string> texts = Screen();
    Measure(state, [&] {
        for (const std::string& text : texts) {
            std::string copy;
            copy.reserve(text.size());
            for (std::string_view rest = text; !rest.empty();) AppendUtf8(copy, NextLetter(rest));
            benchmark::DoNotOptimize(copy);
        }
    });
}
BENCHMARK(ArabicFloor)->Unit(benchmark::kMicrosecond);

void ArabicScreen(benchmark::State& state) {
    const std::vector<std::string> texts = Screen();
    Measure(state, [&] {
        bool isRightToLeft = false;
        for (const std::string& text : texts) benchmark::DoNotOptimize(ArabicText::Process(text, true, isRightToLeft));
    });
}
BENCHMARK(ArabicScreen)->Unit(benchmark::kMicrosecond);

void LookUp(benchmark::State& state) {
    Locales::Initialise();
    Measure(state, [] { benchmark::DoNotOptimize(Localized::Get("lobby.readyWhenYouAre")); });
}
BENCHMARK(LookUp);

void TableReading(benchmark::State& state) {  // by a worker, before a change of language shows
    Measure(state, [] { StringTables::LoadNow("fr"); });
}
BENCHMARK(TableReading)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace tovrik
