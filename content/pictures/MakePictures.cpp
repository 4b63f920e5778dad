#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "Drawing.h"
#include "Flags.h"

namespace fs = std::filesystem;

namespace tovrik {
namespace {

void DrawFlags(const std::string& list, const fs::path& assets) {
    const fs::path folder = assets / "Flags";
    fs::create_directories(folder);
    DrawSvg(DescribeUnknownFlag(), assets, folder / "unknown.png");
    std::ifstream file(list);
    for (std::string line; std::getline(file, line);) {
        if (line.empty() || line[0] == '#') continue;
        const std::string name{char(line[0] - 'A' + 'a'), char(line[1] - 'A' + 'a')};
        DrawSvg(DescribeFlag(line), assets, folder / (name + ".png"));
    }
}

void DrawFile(const std::string& svg, const fs::path& assets, const std::string& picture) {
    std::ifstream file(svg);
    const fs::path png = assets / picture;
    fs::create_directories(png.parent_path());
    DrawSvg({std::istreambuf_iterator<char>(file), {}}, assets, png);
}

}  // namespace
}  // namespace tovrik

// Usage: make-pictures flags FLAGS.TXT ASSETS              writes ASSETS/Flags/xx.png for each country, and unknown.png
//        make-pictures drawing FILE.SVG ASSETS PICTURE     writes ASSETS/PICTURE
int main(int argumentCount, char** arguments) try {
    const std::string kind = argumentCount > 1 ? arguments[1] : "";
    if (kind == "flags" && argumentCount == 4) {
        tovrik::DrawFlags(arguments[2], arguments[3]);
    } else if (kind == "drawing" && argumentCount == 5) {
        tovrik::DrawFile(arguments[2], arguments[3], arguments[4]);
    } else {
        std::fprintf(stderr, "Usage: %s flags FLAGS.TXT ASSETS | drawing FILE.SVG ASSETS PICTURE\n", arguments[0]);
        return 2;
    }
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s: %s\n", arguments[0], error.what());
    return 1;
}
