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

void DrawFlags(const std::string& list, const fs::path& folder) {
    fs::create_directories(folder);
    DrawSvg(DescribeUnknownFlag(), folder / "unknown.png");
    std::ifstream file(list);
    for (std::string line; std::getline(file, line);) {
        if (line.empty() || line[0] == '#') continue;
        const std::string name{char(line[0] - 'A' + 'a'), char(line[1] - 'A' + 'a')};
        DrawSvg(DescribeFlag(line), folder / (name + ".png"));
    }
}

void DrawFile(const std::string& svg, const fs::path& png) {
    std::ifstream file(svg);
    fs::create_directories(png.parent_path());
    DrawSvg({std::istreambuf_iterator<char>(file), {}}, png);
}

}  // namespace
}  // namespace tovrik

// Usage: make-pictures flags FLAGS.TXT FOLDER     writes a picture for each country, and unknown.png
//        make-pictures drawing FILE.SVG FILE.PNG
int main(int argumentCount, char** arguments) try {
    const std::string kind = argumentCount == 4 ? arguments[1] : "";
    if (kind == "flags") {
        tovrik::DrawFlags(arguments[2], arguments[3]);
    } else if (kind == "drawing") {
        tovrik::DrawFile(arguments[2], arguments[3]);
    } else {
        std::fprintf(stderr, "Usage: %s flags FLAGS.TXT FOLDER | drawing FILE.SVG FILE.PNG\n", arguments[0]);
        return 2;
    }
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s: %s\n", arguments[0], error.what());
    return 1;
}
