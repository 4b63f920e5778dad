#include "core/native/WindowDropHook.h"

#ifndef _WIN32

namespace tovrik {

bool InstallDropHook() { return false; }
void RemoveDropHook() {}

}  // namespace tovrik

#else
#include <windows.h>
// Needs windows.h before it.
#include <atomic>
#include <shellapi.h>
#include <string>
#include <system_error>

#include "core/native/NativeFileDrop.h"
#include "engine/base/Log.h"

namespace tovrik {

namespace {

constexpr UINT CopyGlobalData = 73;  // carries the names of dropped files; has no name in the system's headers
constexpr const wchar_t* GameWindowClass = L"SDL_app";

HWND window = nullptr;
std::atomic<WNDPROC> previous = nullptr;  // read by the window's thread

std::string LastError() { return std::system_category().message(static_cast<int>(GetLastError())); }

std::vector<Path> PathsOf(HDROP drop) {
    std::vector<Path> paths;
    constexpr UINT countThem = 0xFFFFFFFF;
    const UINT count = DragQueryFileW(drop, countThem, nullptr, 0);
    for (UINT i = 0; i < count; ++i) {
        std::wstring path(DragQueryFileW(drop, i, nullptr, 0), L'\0');
        if (!path.empty() && DragQueryFileW(drop, i, path.data(), static_cast<UINT>(path.size()) + 1) > 0)
            paths.emplace_back(path);
    }
    return paths;
}

void Collect(HWND target, HDROP drop) {
    std::vector<Path> paths = PathsOf(drop);
    POINT point{};
    RECT client{};
    if (DragQueryPoint(drop, &point) && GetClientRect(target, &client))
        NativeFileDrop::Push(std::move(paths), {float(point.x), float(client.bottom - point.y)});
    else
        NativeFileDrop::Push(std::move(paths));
}

LRESULT CALLBACK HandleMessage(HWND target, UINT message, WPARAM wide, LPARAM extra) {
    if (message != WM_DROPFILES) return CallWindowProcW(previous, target, message, wide, extra);
    const HDROP drop = reinterpret_cast<HDROP>(wide);
    try {
        Collect(target, drop);
    } catch (const std::exception& e) {
        Log::Warning(std::string("[Depot] Lecture du depot impossible : ") + e.what());
    }
    DragFinish(drop);
    return 0;
}

// The game's own window of this thread, else its first visible one.
HWND FindGameWindow() {
    HWND found = nullptr;
    const auto look = [](HWND candidate, LPARAM result) -> BOOL {
        if (!IsWindowVisible(candidate)) return TRUE;
        HWND& best = *reinterpret_cast<HWND*>(result);
        wchar_t name[256] = {};
        GetClassNameW(candidate, name, 256);
        const bool isGame = std::wstring_view(name) == GameWindowClass;
        if (isGame || !best) best = candidate;
        return isGame ? FALSE : TRUE;
    };
    EnumThreadWindows(GetCurrentThreadId(), look, reinterpret_cast<LPARAM>(&found));
    return found ? found : GetActiveWindow();
}

}  // namespace

bool InstallDropHook() {
    window = FindGameWindow();
    if (!window) {
        Log::Warning(
            "[Depot] Fenetre du jeu introuvable : le glisser-deposer reste indisponible, le selecteur de "
            "fichiers prend le relais.");
        return false;
    }
    // Known before the first message arrives, which may be at once.
    previous = reinterpret_cast<WNDPROC>(GetWindowLongPtrW(window, GWLP_WNDPROC));
    if (!SetWindowLongPtrW(window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(&HandleMessage))) {
        Log::Warning("[Depot] Interception refusee par Windows : glisser-deposer indisponible.");
        return false;
    }
    DragAcceptFiles(window, TRUE);
    for (const UINT message : {UINT(WM_DROPFILES), CopyGlobalData})
        ChangeWindowMessageFilterEx(window, message, MSGFLT_ALLOW, nullptr);
    return true;
}

void RemoveDropHook() {
    DragAcceptFiles(window, FALSE);
    if (!SetWindowLongPtrW(window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(previous.load())))
        Log::Warning("[Depot] Retrait imparfait : " + LastError());
    window = nullptr;  // `previous` stays: a last message may be on its way
}

}  // namespace tovrik
#endif
