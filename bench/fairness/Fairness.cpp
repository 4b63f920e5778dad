// Does the scorer agree with the ear? Scores every imitation of a folder against every reference, as a round does, and
// shows for each whether its own reference wins, and by how much.
//
//   bench/fairness/make-sounds.sh FOLDER && build/bin/fairness FOLDER [SETTINGS.json]
#include <algorithm>
#include <cstdio>
#include <map>
#include <vector>

#include "audio/WavCodec.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "scoring/ImitationScorer.h"
#include "scoring/ScoringPreparation.h"

namespace {

using namespace tovrik;

// A file that can't be read and one that can't be parsed end alike: a printed line, and the run
// goes on with the defaults.
ScoringSettingsRef SettingsFrom(const char* file) {
    std::optional<std::string> text = Files::ReadText(file);
    std::optional<ScoringSettings> read = text ? FromJsonText<ScoringSettings>(*text) : std::nullopt;
    if (!read) std::printf("%s is no settings file, the defaults apply\n", file);
    return read ? std::make_shared<const ScoringSettings>(*read) : ScoringSettings::Default();
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 2) return std::printf("usage: fairness FOLDER [SETTINGS.json]\n"), 2;
    const ScoringSettingsRef settings = count > 2 ? SettingsFrom(arguments[2]) : ScoringSettings::Default();
    std::map<std::string, AudioSamplesRef> references, takes;
    for (const Path& file : Files::List(arguments[1])) {
        // An unreadable file reaches the decoder as an empty list; whatever decodes to no sound is
        // skipped below.
        AudioSamplesRef sound = WavCodec::Decode(Files::Read(file).value_or(ByteList()));
        std::string name = file.stem().string();
        if (!sound) continue;
        // The key is what follows the prefix: "reference-cow.wav" becomes "cow", and
        // "take-cow-2.wav" becomes "cow-2". Other names are ignored.
        if (name.starts_with("reference-"))
            references[name.substr(10)] = ScoringPreparation::Reference(sound, 4, 0.01f, 0.03f);
        if (name.starts_with("take-")) takes[name.substr(5)] = ScoringPreparation::Take(sound, 0.18f, 0.95f, 12);
    }

    int won = 0, clear = 0;
    std::map<std::string, float> marks;
    std::printf("%-22s %5s %7s %5s %5s   %s\n", "take", "own", "cost", "best", "lead", "best wrong reference");
    for (const auto& [take, sound] : takes) {
        // The part before the first hyphen names the right reference, "cow" for "cow-2", so a
        // reference with a hyphen in its own name would find no takes. Without a hyphen the whole
        // name counts.
        const std::string right = take.substr(0, take.find('-'));
        ScoreResult own;
        // Below 0, so that even a wrong reference scoring 0 is named. With no wrong reference it
        // stays -1.
        float best = -1;
        std::string bestName;
        for (const auto& [name, reference] : references) {
            ScoreResult result = ImitationScorer::Score(reference, sound, settings);
            if (name == right) {
                own = result;
            } else if (result.score > best) {
                best = result.score;
                bestName = name;
            }
        }
        marks[take] = own.score;
        // A tie is no win. With 72 against 62 the take wins clearly; against 62.5 it only wins.
        won += own.score > best;
        clear += own.score >= best + 10;
        std::printf("%-22s %5.1f %7.3f %5.1f %5.1f   %s (attacks %d of %d)\n", take.c_str(), own.score, own.rawCost,
                    best, own.score - best, bestName.c_str(), own.attemptAttacks, own.referenceAttacks);
    }
    std::printf("%zu takes: the right reference won %d times, %d times by 10 points or more\n", takes.size(), won,
                clear);
    std::vector<float> losses;  // of the same take with people who talk behind the player
    // Pairs "cow-2" with "cow-2+talk"; takes without such a partner are left out. A positive loss
    // means that the talk cost points.
    for (const auto& [take, mark] : marks)
        if (const auto disturbed = marks.find(take + "+talk"); disturbed != marks.end())
            losses.push_back(mark - disturbed->second);
    if (losses.empty()) return 0;
    // Ascending, so the dearest losses come last: of 20, the median is read at index 10 and the
    // worst tenth begins at 18.
    std::ranges::sort(losses);
    std::printf("talk behind the player costs %.1f points in the median, %.1f in the worst tenth\n",
                losses[losses.size() / 2], losses[losses.size() * 9 / 10]);
}
