// The scenes of the game.
#pragma once
#include <array>

namespace tovrik {

struct SceneNames {
    static constexpr const char* Boot = "00_Boot";
    static constexpr const char* MainMenu = "01_MainMenu";
    static constexpr const char* Matchmaking = "02_Matchmaking";
    static constexpr const char* Lobby = "03_Lobby";
    static constexpr const char* Game = "04_Game";
    static constexpr const char* Results = "05_Results";
    static constexpr const char* Solo = "06_Solo";
    static constexpr const char* ThemeCreator = "07_ThemeCreator";
    static constexpr std::array All{Boot, MainMenu, Matchmaking, Lobby, Game, Results, Solo, ThemeCreator};
};

}  // namespace tovrik
