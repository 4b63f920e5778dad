// A player between menu and lobby: scenes are empty, and the room service does what the test says.
#pragma once
#include "core/scenes/SceneLoader.h"
#include "core/session/GameSession.h"
#include "core/switches/PlayerBan.h"
#include "engine/Frame.h"
#include "engine/base/Log.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Widgets.h"
#include "engine/scene/Scenes.h"
#include "tests/FakeNetwork.h"
#include "tests/Fixtures.h"
#include "tests/Texts.h"

namespace tovrik {

// Notes what is asked of it.
struct AskedNetwork : FakeNetwork {
    std::string asked;
    void CreateRoom(bool isPublic, tovrik::RoomMode mode) override {
        asked += std::string(isPublic ? "public " : "private ") + (mode == RoomMode::Versus ? "versus " : "classic ");
    }
    void JoinRoom(const std::string& code) override { asked += "join " + code + " "; }
    void StartMatchmaking(float all, float joining) override { asked += Format("search {0}/{1} ", all, joining); }
    void CancelMatchmaking() override { asked += "cancel "; }
};

struct FlowFixture : CleanProcess {
    LogCapture log;
    World world;
    Interface screen;
    AskedNetwork network;
    std::string scenes;  // that were asked for
    Subscription loading;

    FlowFixture() {
        for (const char* name : SceneNames::All) Scenes::Register(name, [](Node*) {});
        GameSession::ResetState();
        PlayerBan::ResetState();
        Localized::ResetState();
        ShowTextsIn("en");
        NetworkServices::Set(&network);
        GameSession::Instance();
        loading = SceneLoader::Instance()->SceneLoadStarted.On([this](const std::string& name) { scenes += name; });
        Pass(0.1);
    }
    ~FlowFixture() override {
        NetworkServices::Set(nullptr);
        Localized::ResetState();
        PlayerBan::ResetState();
        GameSession::ResetState();
    }

    static GameSession& Session() { return *GameSession::Instance(); }
    static void Pass(double seconds) {
        for (double end = seconds - 0.01; end > 0; end -= 1.0 / 20) RunFrame(1.0 / 20);
    }
    void Press(const Button* button) {
        Pass(0.05);
        screen.Click(button->rect);
    }
};

}  // namespace tovrik
