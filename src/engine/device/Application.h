// The running program: version, command line, focus, and the way it ends.
#pragma once
#include <string>
#include <vector>

#include "engine/scene/Event.h"

namespace tovrik {

class Application {
public:
    static std::string Version();
    static void SetVersion(std::string version);  // for tests
    static const std::vector<std::string>& CommandLine();
    static void SetCommandLine(std::vector<std::string> arguments);
    static bool HasArgument(const std::string& name);           // exact
    static std::string ArgumentAfter(const std::string& name);  // empty when there is none

    // A request to quit is decided at the end of the frame; any handler of WantsToQuit may refuse it. Then nobody
    // else is asked, and a later request asks all again.
    static void Quit();
    struct QuitRequest {
        bool isRefused = false;
        void Refuse() { isRefused = true; }
    };
    class QuitQuestion {
    public:
        template <class F> Subscription On(F ask) {
            return event.On([ask = std::move(ask)](QuitRequest* request) {
                if (!request->isRefused) ask(request);
            });
        }
        void Raise(QuitRequest* request) { event.Raise(request); }
        void Clear() { event.Clear(); }

    private:
        Event<QuitRequest*> event;
    };
    static inline QuitQuestion WantsToQuit;
    static inline Event<> Quitting;  // decided: last words, before settings are written
    static bool IsQuitting();

    static inline Event<bool> FocusChanged;  // true: back in front
    static inline Event<bool> PauseChanged;  // true: sent to the background

    // For the main loop and the platform.
    static void SetFocus(bool hasFocus);
    static void SetPaused(bool isPaused);
    // After World::EndFrame. True once the program ends: settings are written by then, workers and exchanges joined.
    static bool DecideQuit();
    static void Reset();  // as a new process finds it
};

}  // namespace tovrik
