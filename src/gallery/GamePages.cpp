#include "gallery/GamePages.h"

#include "core/scenes/ScreenFader.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Image.h"

namespace tovrik {

static void CloseSlowly(Node* scene, TransitionStyle style) {
    Add<Image>(AddCanvas(scene, "Canvas"), "Back", {.tint = Rgb(0xFFC93C)}, {.at = Fill()});
    const SceneTransitionRef usual = SceneTransition::Load("Transitions/Default");
    SceneTransition slow = usual ? *usual : *SceneTransition::CreateFallback();
    slow.style = style;
    slow.angle = 20;
    slow.closeDuration = 1;
    const Ref<ScreenFader> fader = ScreenFader::Instance();
    fader->Start(fader->Cover(std::make_shared<const SceneTransition>(std::move(slow))));
}

void BuildShapeTransitionPage(Node* scene) { CloseSlowly(scene, TransitionStyle::Shape); }
void BuildWipeTransitionPage(Node* scene) { CloseSlowly(scene, TransitionStyle::Wipe); }

}  // namespace tovrik
