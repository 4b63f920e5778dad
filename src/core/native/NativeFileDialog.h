// The system's dialog for choosing files. The game waits while it is open.
#pragma once
#include <string>
#include <vector>

#include "engine/base/Files.h"

namespace tovrik {

class NativeFileDialog {
public:
    static bool IsSupported();  // on Windows, on macOS, and on a Linux desktop that has a dialog program

    // The chosen files; none when the player cancels, and none with a warning when the dialog fails. Extensions come
    // without a dot; none means all files.
    static std::vector<Path> OpenFiles(const std::string& title, const std::string& filterLabel,
                                       std::vector<std::string> extensions);
};

}  // namespace tovrik
