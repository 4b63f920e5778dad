// The character in the menu, through whom one looks at all skins, auras and entrances.
#include "backend/RokiBucks.h"
#include "core/choices/AuraPreference.h"
#include "core/choices/CharacterPreference.h"
#include "core/choices/RevealAnimationCatalog.h"
#include "engine/base/Workers.h"
#include "tests/ui/flow/FlowFixture.h"
#include "ui/progression/CharacterCarousel.h"

namespace tovrik {
namespace {

struct Carousel : FlowFixture {
    const SkinCatalog* skins = SkinCatalog::Instance();
    const int volto = skins->IndexOf("skin_volto"), stella = skins->IndexOf("skin_stella");  // nobody has them yet
    CarouselLook look = AddCarousel(AddCanvas(world.scene, "Menu"), At(Align::Bottom, {520, 280}));
    Node* star = world.scene->AddChild("Star");

    Carousel() {
        star->Add<CharacterCarousel>(look);
        Pass(0.1);
    }
    void Step(const Button* arrow) {
        Press(arrow);
        Workers::JoinAll();  // which read the model
        Pass(0.1);
    }
    bool IsSeen(const char* character) const { return star->Child(character) && star->Children().size() == 1; }
    static void Own(const char* type, const char* id) {
        RokiBucks::Apply({.available = true, .open = true, .inventory = std::vector<OwnedItem>{{type, id}}});
    }
};

TEST_F(Carousel, WhoOneStepsToIsChosenUnlessLocked) {
    EXPECT_TRUE(IsSeen("Tilda"));
    EXPECT_FALSE(look.lock->node->IsActive());
    Step(look.previous);
    EXPECT_TRUE(IsSeen(skins->CharacterAt(skins->AtPosition(-1)).c_str()));
    EXPECT_EQ(look.counter->Text(), Format("{0} / {0}", skins->Total()));
    EXPECT_TRUE(look.lock->node->IsActive());
    EXPECT_EQ(look.reason->Text(), Localized::Get("menu.skinInventory"));
    EXPECT_EQ(CharacterPreference::Chosen(), 0);
    Step(look.next);
    Step(look.next);
    EXPECT_TRUE(IsSeen("Bruno"));
    EXPECT_EQ(look.counter->Text(), Format("2 / {0}", skins->Total()));
    EXPECT_FALSE(look.lock->node->IsActive());
    EXPECT_EQ(CharacterPreference::Chosen(), 1);
}

TEST_F(Carousel, OnlyWhoThePlayerLooksAtIsWornOnceUnlocked) {
    Own("ExclusiveSkin", "skin_volto");
    EXPECT_EQ(CharacterPreference::Chosen(), 0);
    ASSERT_TRUE(CharacterCarousel::Browse(stella));
    Own("ExclusiveSkin", "skin_stella");
    EXPECT_EQ(CharacterPreference::Chosen(), stella);
}

TEST_F(Carousel, ShowsWhatThePickersTry) {
    ASSERT_TRUE(CharacterCarousel::Browse(volto));
    Workers::JoinAll();
    Pass(0.1);
    EXPECT_TRUE(IsSeen("Volto"));
    CharacterCarousel::StopBrowsing();
    EXPECT_TRUE(IsSeen("Tilda"));

    const AuraCatalog* auras = AuraCatalog::Instance();
    CharacterCarousel::PreviewAura(auras->EntryFor("aura_stars"));
    EXPECT_TRUE(star->FindNode("Stars"));
    Step(look.next);
    EXPECT_TRUE(star->Child("Bruno")->FindNode("Stars")) << "the next one wears it, too";
    CharacterCarousel::PreviewAura(nullptr);
    Pass(0.1);
    EXPECT_FALSE(star->FindNode("Stars"));

    EXPECT_TRUE(CharacterCarousel::PreviewReveal(RevealAnimationCatalog::Instance()->EntryFor("reveal_dance")));
    EXPECT_FALSE(CharacterCarousel::PreviewReveal(nullptr));
    star->Destroy();
    EXPECT_FALSE(CharacterCarousel::Browse(volto)) << "the menu is gone";
}

}  // namespace
}  // namespace tovrik
