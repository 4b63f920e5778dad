#include "ui/toolkit/Motions.h"

#include <set>

#include "core/Deployment.h"
#include "engine/base/Log.h"
#include "engine/base/SeededRandom.h"
#include "tests/engine/interface/Fixture.h"
#include "ui/toolkit/DropZone.h"
#include "ui/toolkit/LoadingRing.h"
#include "ui/toolkit/TextLinkOpener.h"
#include "ui/toolkit/UIEntryAnimation.h"
#include "ui/toolkit/UIStickerPopper.h"

namespace tovrik {

struct ScreenMotions : Screen {
    void Run(double seconds) {
        for (double time = 0; time < seconds; time += 0.01) Tick(0.01);
    }
};

TEST_F(ScreenMotions, EntriesComeInTurnAndEndAtHome) {
    Rect* panel = AddRect(canvas, "Panel", {.at = Fill()});
    Rect* rows[4];
    for (int i = 0; i < 4; ++i) {
        rows[i] = AddRect(panel, "Row");
        rows[i]->SetPosition({0, float(i) * 100});
    }
    panel->node->Add<UIEntryAnimation>();
    EXPECT_EQ(rows[3]->Get().alpha, 0);
    EXPECT_EQ(rows[3]->Get().at.position, (Vec2{0, 240}));
    Run(0.12);
    EXPECT_GT(rows[0]->Get().alpha, 0);
    EXPECT_EQ(rows[3]->Get().alpha, 0);  // it starts after 0.15 s

    const auto expectHome = [&] {
        for (int i = 0; i < 4; ++i) {
            EXPECT_EQ(rows[i]->Get().at.position, (Vec2{0, float(i) * 100}));
            EXPECT_EQ(rows[i]->Get().at.scale, (Vec2{1, 1}));
            EXPECT_EQ(rows[i]->Get().alpha, 1);
        }
    };
    panel->node->SetActive(false);  // midway
    expectHome();
    panel->node->SetActive(true);
    Run(0.7);
    expectHome();
}

TEST_F(ScreenMotions, ARingStandsBesideItsTextAndInsideItsLabel) {
    auto* label = Add<Label>(canvas, "Status", {.text = "Searching", .size = 24, .align = Align::Left, .wrap = false},
                             {.at = {.sizeDelta = {400, 40}}});
    EXPECT_EQ(LoadingRing::AttachTo(nullptr), nullptr);
    auto* ring = LoadingRing::AttachTo(label);
    EXPECT_FALSE(ring->node->IsActive());
    EXPECT_EQ(LoadingRing::AttachTo(label), ring);
    ring->Show(true);
    Tick();
    const auto x = [&] { return ring->node->rect->Get().at.position.x; };
    EXPECT_NEAR(x(), -200 + label->PreferredSize().x + 10 + 12, 0.5);
    label->SetText("Searching for a very long time, in every corner of the world and beyond");
    Tick();
    EXPECT_EQ(x(), 200 - 12);
    label->Edit()->align = Align::Right;
    label->SetText("Found");
    Tick();
    EXPECT_NEAR(x(), 200 - label->PreferredSize().x - 10 - 12, 0.5);
    label->rect->needsPaint = false;
    canvas->rect->needsPaint = false;
    Tick();
    EXPECT_FALSE(canvas->rect->needsPaint);  // it turns on a canvas of its own
}

TEST_F(ScreenMotions, StickersShowEachPictureFirstAndKeepOut) {
    Chance::Seed(7);
    StickerSettings settings;
    for (int i = 1; i <= 4; ++i) settings.sprites.push_back({.texture = i, .size = {100, 50}});
    Rect* area = AddRect(canvas, "Area", {.at = {.sizeDelta = {1600, 900}}});
    auto* popper = area->node->Add<UIStickerPopper>(settings);
    for (int round = 0; round < 20; ++round) {
        popper->Restart();
        Run(5.1);
        std::set<int> seen;
        for (auto* sticker : area->FindAll<Image>(In::Children)) {
            EXPECT_TRUE(sticker->IsEnabled());
            seen.insert(sticker->Get().picture.texture);
            EXPECT_GE(sticker->rect->Get().at.position.y, 900 * (0.26f - 0.5f) - 15);
        }
        EXPECT_EQ(seen.size(), 4U);
    }
}

TEST_F(ScreenMotions, DropZonesShowTheDropThenThePointer) {
    auto* fill = Add<Image>(canvas, "Zone", {}, {.at = {.sizeDelta = {300, 200}}});
    auto* zone = fill->Also<DropZone>();
    auto* button = fill->Also<Button>();
    zone->Wire(fill, nullptr, button, {});
    int clicks = 0;
    const auto heard = zone->Clicked.On([&] { ++clicks; });
    Tick();
    const auto isLit = [&] { return fill->Get().tint == zone->Get().hoverFill; };
    EXPECT_FALSE(isLit());
    screen.Click(fill->rect);
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(isLit());
    zone->Flash();
    screen.Point({1, 1});
    EXPECT_TRUE(isLit());
    Run(0.5);
    EXPECT_FALSE(isLit());
    EXPECT_TRUE(zone->Contains({960, 540}));
    zone->node->SetActive(false);
    EXPECT_FALSE(zone->Contains({960, 540}));
}

TEST_F(ScreenMotions, LinksWithoutAnAddressOpenNothing) {
    const LogCapture log;
    Deployment::SetForTests({});
    auto* text = Add<Label>(canvas, "Text", {.text = "<link=\"rules\">XXXXXXXXXX</link>", .align = Align::Centre});
    text->node->Add<TextLinkOpener>();
    screen.Click(text->rect);
    EXPECT_TRUE(log.Has("[Legal] Lien 'rules' inconnu : rien a ouvrir. Verifier la balise dans la traduction."));
    Deployment::ResetState();
}

}  // namespace tovrik
