/*
 * Tests that labels and input fields with Arabic or Hebrew text run from the right. The hook is
 * installed before the labels are made; a frame then takes up new ones, and later texts are
 * handled as they are set. The tests compare the places of letters and carets rather than the
 * text, because the stored text keeps its reading order and only its display is turned round.
 */
#include "localization/RtlTextHook.h"

#include <gtest/gtest.h>

#include "engine/Frame.h"
#include "engine/base/Text.h"
#include "engine/interface/InputField.h"
#include "engine/scene/World.h"
#include "tests/Fixtures.h"

namespace tovrik {
namespace {

// The members are built in the order they stand in: the canvas needs the world's scene, and the
// hook is installed when world and interface exist. The Arabic sample has five letters: two that
// join, a space and two digits.
struct RightToLeftLabels : CleanProcess {
    const std::string arabic = "\u0628\u0628 25", latin = "Hello";
    World theWorld;
    Interface theInterface{{1920, 1080}};
    Canvas* canvas = AddCanvas(world->scene, "Canvas");

    RightToLeftLabels() { RtlTextHook::Install(); }
};

TEST_F(RightToLeftLabels, TurnRoundWithTheirTextBeforeTheyArePainted) {
    auto* label = Add<Label>(canvas, "Text", {.text = latin, .align = Align::TopLeft});
    auto* centred = Add<Label>(canvas, "Centred", {.text = arabic, .align = Align::Centre});
    RunFrame(0.01);
    EXPECT_FALSE(label->IsRewritten());
    EXPECT_TRUE(centred->Get().rightToLeft);
    // Only a sideways alignment is mirrored. Centred text stays centred, while TopLeft becomes
    // TopRight below.
    EXPECT_EQ(centred->Get().align, Align::Centre);

    label->SetText(arabic);
    RunFrame(0.01);
    EXPECT_EQ(label->Text(), arabic);
    EXPECT_TRUE(label->Get().rightToLeft);
    EXPECT_EQ(label->Get().align, Align::TopRight);
    EXPECT_EQ(label->Letters().size(), 5);
    EXPECT_GT(label->Letters()[0].start.x, label->Letters()[1].start.x);

    label->SetText(latin);
    // No frame has run since SetText. A label that was taken up before turns back at once, to the
    // alignment it was given at first.
    EXPECT_FALSE(label->Get().rightToLeft);
    EXPECT_EQ(label->Get().align, Align::TopLeft);
    EXPECT_EQ(label->Letters().size(), latin.size());

    // A screen that sets all anew doesn't lose the direction.
    label->Set({.text = arabic});
    EXPECT_TRUE(label->Get().rightToLeft);
    EXPECT_EQ(label->Get().align, Align::TopRight);
}

// What a reader sees of each line, from left to right.
std::vector<std::string> Seen(Label* label) {
    std::vector<std::string> lines;
    for (const Label::Line& line : label->Lines()) {
        std::vector<Label::PlacedLetter> letters;
        for (const Label::PlacedLetter& p : label->Letters())
            if (p.letter >= line.first && p.letter < line.last) letters.push_back(p);
        // Sorting by place turns reading order into what the eye meets from left to right. It is
        // stable, so letters that start at the same place keep their reading order.
        std::ranges::stable_sort(letters, {}, [](const Label::PlacedLetter& p) { return p.start.x; });
        std::u32string seen;
        // PlacedLetter::letter counts letters, not bytes, so the UTF-8 text has to be converted
        // before it is indexed.
        const std::u32string text = ToLetters(label->Text());
        for (const Label::PlacedLetter& p : letters) seen += text[p.letter];
        lines.push_back(ToUtf8(seen));
    }
    return lines;
}

TEST_F(RightToLeftLabels, LinesBreakInReadingOrder) {
    // "Add 2500 RokiBucks to the table", in Hebrew letters: those don't join.
    const std::string text = "\u05D0\u05D1\u05D2 2500 RokiBucks \u05D3\u05D4 \u05D5\u05D6\u05D7\u05D8";
    auto* label = Add<Label>(canvas, "Text", {.text = text}, {.at = At(Align::Centre, {900, 200})});
    RunFrame(0.01);
    EXPECT_EQ(Seen(label),
              std::vector<std::string>{"\u05D8\u05D7\u05D6\u05D5 \u05D4\u05D3 2500 RokiBucks \u05D2\u05D1\u05D0"});
    // At 260 wide the text needs three lines. The words are shared out in reading order first and
    // each line is turned round by itself, so the first line holds the first Hebrew word and the
    // number. The space at which a line breaks ends up on its left.
    label->rect->SetSize({260, 200});
    EXPECT_EQ(Seen(label), (std::vector<std::string>{" 2500 \u05D2\u05D1\u05D0", " \u05D4\u05D3 RokiBucks",
                                                     "\u05D8\u05D7\u05D6\u05D5"}));
}

TEST_F(RightToLeftLabels, InputFieldsShowTheirHintAndWhatIsTypedLikeLabels) {
    auto* field = Add<InputField>(canvas, "Name", {}, {.at = At(Align::Centre, {400, 60})});
    field->placeholder->SetText(arabic);
    field->Focus();
    RunFrame(0.01);
    EXPECT_TRUE(field->placeholder->Get().rightToLeft);
    EXPECT_GT(field->CaretPlace().min.x, 960 + 150) << "begins where its hint does";

    field->Type("\u0633\u0644\u0627\u0645 Bob");  // with a lam and an alef, which become one
    RunFrame(0.01);
    // Selects an empty range to put the caret before the given letter, so each call moves the
    // field's caret.
    auto caretAt = [&](std::size_t letter) {
        field->Select(letter, letter);
        return field->CaretPlace().min.x;
    };
    // The field is 400 wide around the middle of a 1920 wide screen, so its right edge is at 960 +
    // 200 = 1160; less the margin of 12, the caret begins at 1148.
    EXPECT_NEAR(caretAt(0), 960 + 200 - 12, 1);
    EXPECT_LT(caretAt(1), caretAt(0));
    // Place 2 is left out, as it lies between the two letters that are drawn as one.
    EXPECT_LT(caretAt(3), caretAt(1));
    EXPECT_LT(caretAt(5), caretAt(7)) << "Latin letters go on to the right";
    EXPECT_LT(caretAt(7), caretAt(4)) << "and stand on the left of the Arabic word";
    field->Select(0, 0);
    field->Press(EditKey::Left, false);
    // The caret moves by what is seen: in Arabic, left leads further into the text, from 0 to 1.
    EXPECT_EQ(field->Caret(), 1);
    field->Edit()->margins = 20;
    EXPECT_NEAR(caretAt(0), 960 + 200 - 20, 1) << "stays on its side when the field changes";
    EXPECT_EQ(field->Text(), "\u0633\u0644\u0627\u0645 Bob");
}

TEST_F(RightToLeftLabels, LeaveOtherRewritingsAlone) {
    auto* rewritten = Add<Label>(canvas, "Rewritten", {.text = arabic});
    rewritten->SetRewriting([](const std::string&) { return "mine"; });
    RunFrame(0.01);
    // The four letters of "mine" show that the rewriting set by the test is still in force after
    // the hook's frame.
    EXPECT_EQ(rewritten->Letters().size(), 4);
    EXPECT_FALSE(RtlTextHook::Equip(nullptr));
}

}  // namespace
}  // namespace tovrik
