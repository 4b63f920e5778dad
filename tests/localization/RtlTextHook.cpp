#include "localization/RtlTextHook.h"

#include <gtest/gtest.h>

#include "engine/Frame.h"
#include "engine/interface/InputField.h"
#include "engine/scene/World.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

struct RightToLeftLabels : CleanProcess {
    const std::string arabic = "\u0628\u0628 25", latin = "Hello";
    World theWorld;
    Interface theInterface{{1920, 1080}};
    Canvas* canvas = AddCanvas(world->scene, "Canvas");

    RightToLeftLabels() { RtlTextHook::Install(); }
    ~RightToLeftLabels() override { RtlTextHook::ResetState(); }
};

TEST_F(RightToLeftLabels, TurnRoundWithTheirTextBeforeTheyArePainted) {
    auto* label = Add<Label>(canvas, "Text", {.text = latin, .align = Align::TopLeft});
    auto* centred = Add<Label>(canvas, "Centred", {.text = arabic, .align = Align::Centre});
    RunFrame(0.01);
    EXPECT_FALSE(label->IsRewritten());
    EXPECT_TRUE(centred->Get().rightToLeft);
    EXPECT_EQ(centred->Get().align, Align::Centre);

    label->SetText(arabic);
    RunFrame(0.01);
    EXPECT_EQ(label->Text(), arabic);
    EXPECT_TRUE(label->Get().rightToLeft);
    EXPECT_EQ(label->Get().align, Align::TopRight);
    EXPECT_EQ(label->Letters().size(), 5);
    EXPECT_GT(label->Letters()[0].start.x, label->Letters()[1].start.x);

    label->SetText(latin);
    EXPECT_FALSE(label->Get().rightToLeft);
    EXPECT_EQ(label->Get().align, Align::TopLeft);
    EXPECT_EQ(label->Letters().size(), latin.size());

    // A screen that sets all anew doesn't lose the direction.
    label->Set({.text = arabic});
    EXPECT_TRUE(label->Get().rightToLeft);
    EXPECT_EQ(label->Get().align, Align::TopRight);
}

TEST_F(RightToLeftLabels, LeaveTypedTextsAndOtherRewritingsAlone) {
    auto* field = Add<InputField>(canvas, "Name");
    field->SetText(arabic);
    field->placeholder->SetText(arabic);
    auto* title = Add<Label>(field, "Title", {.text = arabic});
    auto* rewritten = Add<Label>(canvas, "Rewritten", {.text = arabic});
    rewritten->SetRewriting([](const std::string&) { return "mine"; });
    RunFrame(0.01);
    EXPECT_FALSE(field->label->IsRewritten());
    EXPECT_FALSE(RtlTextHook::Equip(field->placeholder));
    EXPECT_TRUE(title->IsRewritten());
    EXPECT_EQ(rewritten->Letters().size(), 4);
    EXPECT_FALSE(RtlTextHook::Equip(nullptr));
}

}  // namespace
}  // namespace tovrik
