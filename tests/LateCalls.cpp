// What is called later finds nothing any more of the function that has asked for it.
#include <gtest/gtest.h>
#include <regex>

#include "engine/base/Files.h"
#include "tests/Root.h"

namespace tovrik {

TEST(LateCalls, HoldNoReferences) {
    const std::regex call(
        R"((WhileOpen|WhileAlive|OnUntilDestroyed|SetClick|AfterReal)\([^;{}[]*\[([^\]]*, *)?&[^\]]*\])");
    for (const auto& entry : std::filesystem::recursive_directory_iterator(RepositoryRoot() / "src")) {
        if (!entry.is_regular_file()) continue;
        const std::string text = Files::ReadText(entry.path()).value_or("");
        for (std::sregex_iterator i(text.begin(), text.end(), call), end; i != end; ++i)
            ADD_FAILURE() << entry.path().filename() << " captures by reference: " << i->str();
    }
}

}  // namespace tovrik
