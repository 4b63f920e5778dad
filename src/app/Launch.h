// The start of the program, from the first reset to the first scene, in the order in which it happens. Tests start a
// clean "process" by calling the same list.
#pragma once

namespace tovrik {

struct Launch {
    static void Run();  // a world and an interface exist; the boot scene does the rest in the frames that follow
    static void ResetHolders();  // all that the game's static holders keep: a second start begins as the first did

private:
    static void ChooseLanguage();
    static void PrepareScreen();
    static void InstallServices();
    static void LoadFirstScene();
    static void FinishStart();
};

}  // namespace tovrik
