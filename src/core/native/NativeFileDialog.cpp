#include "core/native/NativeFileDialog.h"

#include <exception>

#include "core/native/ChildProgram.h"
#include "core/native/FileDialogText.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/AppPlatform.h"

#ifdef _WIN32
#include <windows.h>
// Needs windows.h before it.
#include <commdlg.h>
#else
#include <cstdlib>
#include <unistd.h>
#endif

namespace tovrik {

namespace {

#ifdef _WIN32
bool HasDialog() { return true; }

std::wstring ToWide(const std::string& text) {
    const std::u16string units = ToUtf16(text);
    return {units.begin(), units.end()};
}

std::vector<std::string> Pick(const std::string& title, const std::string& label,
                              const std::vector<std::string>& extensions) {
    constexpr DWORD capacity = 32'768;
    std::wstring buffer(capacity, L'\0');
    const std::wstring filter = ToWide(WindowsFilter(label, extensions)), caption = ToWide(title);
    OPENFILENAMEW dialog{};
    dialog.lStructSize = sizeof dialog;
    dialog.hwndOwner = GetActiveWindow();
    dialog.lpstrFilter = filter.c_str();
    dialog.nFilterIndex = 1;
    dialog.lpstrFile = buffer.data();
    dialog.nMaxFile = capacity;
    dialog.lpstrTitle = caption.c_str();
    dialog.Flags = OFN_EXPLORER | OFN_FILEMUSTEXIST | OFN_PATHMUSTEXIST | OFN_ALLOWMULTISELECT | OFN_NOCHANGEDIR;
    if (GetOpenFileNameW(&dialog)) return ReadWindowsSelection(std::u16string(buffer.begin(), buffer.end()));
    if (const DWORD error = CommDlgExtendedError())  // 0: the player cancelled
        throw std::runtime_error("erreur " + std::to_string(error));
    return {};
}

#else

std::vector<std::string> Answer(const ProgramAnswer& answer) {
    return answer.exitCode == 0 ? ReadLines(answer.output) : std::vector<std::string>();  // else the player cancelled
}

#ifdef __APPLE__
bool HasDialog() { return true; }

std::vector<std::string> Pick(const std::string& title, const std::string&,
                              const std::vector<std::string>& extensions) {
    // On standard input no other program can change the script before it runs.
    return Answer(RunProgram("/usr/bin/osascript", {"-"}, MacScript(title, extensions)));
}

#else
constexpr const char* Zenity = "zenity";

bool HasDialog() {
    const char* folders = std::getenv("PATH");
    for (const std::string& folder : Split(folders ? folders : "", ':'))
        if (!folder.empty() && access((Path(folder) / Zenity).c_str(), X_OK) == 0) return true;
    return false;
}

std::vector<std::string> Pick(const std::string& title, const std::string& label,
                              const std::vector<std::string>& extensions) {
    return Answer(RunProgram(Zenity, ZenityArguments(title, label, extensions)));
}
#endif
#endif

}  // namespace

bool NativeFileDialog::IsSupported() { return !AppPlatform::IsMobile && HasDialog(); }

std::vector<Path> NativeFileDialog::OpenFiles(const std::string& title, const std::string& filterLabel,
                                              std::vector<std::string> extensions) {
    if (extensions.empty()) extensions = {"*"};
    if (!IsSupported()) return {};
    try {
        std::vector<Path> paths;
        for (const std::string& path : Pick(title, filterLabel, extensions))
            paths.emplace_back(std::u8string(path.begin(), path.end()));
        return paths;
    } catch (const std::exception& e) {
        Log::Warning(std::string("[Fichiers] Selecteur indisponible : ") + e.what());
        return {};
    }
}

}  // namespace tovrik
