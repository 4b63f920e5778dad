/*
 * Checks that letters are ready before a label asks for them. After a change of language it runs
 * frames until the preparation reports that it is done, then adds bold labels one by one and
 * expects vertices after a single frame.
 */
#include "localization/LettersAhead.h"

#include "engine/Frame.h"
#include "engine/interface/Fonts.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/scene/Objects.h"
#include "localization/RtlTextHook.h"
#include "tests/Fixtures.h"
#include "tests/Texts.h"

namespace tovrik {

// Otherwise panels open without their texts, which come some frames later.
TEST(LettersAheadOfTexts, AreThereWhenAPanelOpens) {
    World theWorld;
    Interface screen;
    Canvas* canvas = AddCanvas(world->scene, "Canvas");
    RtlTextHook::Install();
    ShowTextsIn("en");
    LettersAhead::Install();
    for (const char* language : {"ja", "ar"}) {
        ShowTextsIn(language);
        for (int i = 0; i < 200; ++i) {
            // Joining first means that the frame finds the workers' jobs finished, so the 200
            // rounds don't depend on the machine's speed.
            Workers::JoinAll();
            RunFrame(0.02);
        }
        ASSERT_TRUE(LettersAhead::Instance()->IsDone());
        // Zero holds for the labels' frames only; the next language is prepared with 4 again.
        Fonts::drawnAtOnce = 0;
        for (const char* key : {"popup.playtestMessage", "ban.body", "report.pickReason"}) {
            auto* label = Add<Label>(canvas, "Text", {.text = Localized::Get(key), .bold = true}, {.at = Fill()});
            RunFrame(0.02);
            EXPECT_FALSE(canvas->picture.vertices.empty()) << language << ": " << key;
            label->node->Destroy();
            RunFrame(0.02);
        }
        Fonts::drawnAtOnce = 4;
    }
    RtlTextHook::ResetState();
    Localized::ResetState();
}

}  // namespace tovrik
