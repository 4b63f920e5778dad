#include "core/session/GameSession.h"

#include "engine/base/Log.h"
#include "tests/Fixtures.h"
#include "themes/ThemeCatalog.h"

namespace tovrik {

struct GameSessionTest : CleanProcess {
    GameSessionTest() {
        GameSession::ResetState();
        ThemeCatalog::ResetState();
    }
    LogCapture log;
    World w;
};

TEST_F(GameSessionTest, FirstRunMakesAnIdAndANameThatTheNextRunFindsAgain) {
    const std::string id = GameSession::Instance()->LocalPlayerId();
    EXPECT_EQ(id.size(), 12u);
    EXPECT_EQ(id.find_first_not_of("0123456789abcdef"), std::string::npos);
    const std::string name = GameSession::Instance()->LocalPlayerName();
    EXPECT_EQ(name.size(), GameSession::DefaultNamePrefix.size() + 5);
    EXPECT_TRUE(name.starts_with(GameSession::DefaultNamePrefix));

    GameSession::Instance()->node->Destroy();
    Restart();
    EXPECT_EQ(GameSession::Instance()->LocalPlayerId(), id);
    EXPECT_EQ(GameSession::Instance()->LocalPlayerName(), name);
}

}  // namespace tovrik
