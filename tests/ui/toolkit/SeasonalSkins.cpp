#include "ui/toolkit/SeasonalSkins.h"

#include "engine/base/Log.h"
#include "engine/base/Resources.h"
#include "tests/engine/interface/Fixture.h"

namespace tovrik {

struct Skins : Screen {
    LogCapture log;
    Skins() { Reset(); }
    ~Skins() override { Reset(); }
    static void Reset() {
        SeasonalSkinChoice::ResetState();
        SeasonalSkins::ResetState();
    }
    static void Wear(std::string_view skin) { SeasonalSkinChoice::ForceForTesting(skin); }
    // What the Halloween skin says from now on.
    static void Set(SeasonalSkinEntry entry) {
        entry.key = "key";
        SeasonalSkins::Current()->SetEntries({{.key = "key", .hideGraphic = true}, entry});  // the later one counts
    }
};

TEST_F(Skins, ChangeOnlyWhatTheyNameAndGiveItBack) {
    auto* image = Add<Image>(canvas, "Image", {.tint = Rgb(0x123456), .borderScale = 2});
    auto* target = image->node->Add<SeasonalSkinTarget>("key");
    const ImageSettings own = image->Get();
    Wear("halloween");
    EXPECT_EQ(image->Get(), own);
    Set({.overrideImageColor = true, .imageColor = Rgb(0xFF0000)});
    EXPECT_EQ(image->Get().tint, Rgb(0xFF0000));
    Set({.overridePixelsPerUnit = true, .pixelsPerUnitMultiplier = 0, .overrideFillCenter = true, .fillCenter = false});
    EXPECT_EQ(image->Get().tint, own.tint);
    EXPECT_EQ(image->Get().borderScale, 100);
    EXPECT_FALSE(image->Get().drawsCentre);
    Set({.overrideImageType = true, .imageType = SeasonalSkinEntry::Tiled, .hideGraphic = true});
    EXPECT_EQ(image->Get().tileScale, 1);
    EXPECT_FALSE(image->IsEnabled());

    target->ImageColorByCode = true;
    image->SetTint(Rgb(0x00FF00));
    Set({.overrideImageColor = true, .imageColor = Rgb(0xFF0000)});
    EXPECT_EQ(image->Get().tint, Rgb(0x00FF00));
    Colour colour;
    EXPECT_TRUE(target->TryStateColor(false, colour));
    EXPECT_EQ(colour, Rgb(0xFF0000));
    EXPECT_FALSE(target->TryStateColor(true, colour));

    image->SetTint(own.tint);
    Wear("none");
    EXPECT_EQ(image->Get(), own);
    EXPECT_TRUE(image->IsEnabled());
}

TEST_F(Skins, TextsFollowToo) {
    auto* label = Add<Label>(canvas, "Text", {.text = "Boo", .colour = Rgb(0x123456)});
    label->node->Add<SeasonalSkinTarget>("key");
    const LabelSettings own = label->Get();
    Wear("halloween");
    Set({.font = "Spooky", .overrideTextColor = true, .textColor = Rgb(0xFF8800)});
    EXPECT_EQ(label->Get().font, "Spooky");
    EXPECT_EQ(label->Get().colour, Rgb(0xFF8800));
    Set({.hideGraphic = true});
    EXPECT_FALSE(label->IsEnabled());
    Wear("none");
    EXPECT_EQ(label->Get(), own);
    EXPECT_TRUE(label->IsEnabled());
}

TEST_F(Skins, DecorationsNeedNoFile) {
    Node* decor = AddRect(canvas, "Decor")->node;
    Node* bat = AddRect(decor, "Bat")->node;
    decor->Add<SeasonalDecor>(" Winter ");
    auto* image = Add<Image>(canvas, "Image");
    image->node->Add<SeasonalSkinTarget>("key");
    EXPECT_FALSE(bat->IsActive());
    Wear("winter");
    SeasonalSkinChoice::NotifyEdited();
    EXPECT_TRUE(bat->IsActive());
    EXPECT_EQ(log.Count("[Skin] Aucun asset Resources/SeasonalSkins/winter : l'interface garde sa baseline (decors de "
                        "l'evenement compris)."),
              1);
}

}  // namespace tovrik
