// Who may know whom: the engine nothing of the game, the game no screens and no stage, and none of them the program.
#include <gtest/gtest.h>
#include <map>
#include <regex>

#include "engine/base/Files.h"
#include "tests/Root.h"

namespace tovrik {

TEST(Layers, EachIncludesOnlyItselfAndThoseBelow) {
    // app and gallery know all; what isn't named here is the game's logic.
    const std::map<std::string, int> levels{{"engine", 0}, {"stage", 2}, {"ui", 2}, {"app", 3}, {"gallery", 3}};
    const auto levelOf = [&](const std::string& room) { return levels.contains(room) ? levels.at(room) : 1; };
    const Path sources = RepositoryRoot() / "src";
    const std::regex include("#include \"([a-z]+)/");
    int files = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(sources)) {
        if (!entry.is_regular_file()) continue;
        ++files;
        const std::string text = Files::ReadText(entry.path()).value_or("");
        const int own = levelOf(entry.path().lexically_relative(sources).begin()->string());
        for (std::sregex_iterator i(text.begin(), text.end(), include), end; i != end; ++i)
            EXPECT_LE(levelOf((*i)[1]), own) << entry.path() << " includes " << (*i)[1] << "/";
    }
    EXPECT_GT(files, 100);
}

}  // namespace tovrik
