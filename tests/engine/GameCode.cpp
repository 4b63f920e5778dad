// Every place where a frame calls game code: what is thrown there is logged, and the game goes on.
#include <functional>

#include "engine/Frame.h"
#include "engine/base/Log.h"
#include "engine/device/Keys.h"
#include "engine/interface/EscapeRule.h"
#include "engine/interface/Widgets.h"
#include "engine/scene/Tween.h"
#include "engine/space/ScreenCapture.h"
#include "engine/web/Http.h"
#include "tests/engine/interface/Fixture.h"

namespace tovrik {
namespace {

struct Panel final : Component {
    bool isOpen = true;
};

struct GameCode : Screen {
    LogCapture log;
    Ref<Panel> lost = world.scene->AddChild("Panel")->Add<Panel>();

    GameCode() {
        lost->node->Destroy();
        world.EndFrame();
    }
    ~GameCode() override { Keyboard::ReleaseAll(), Keyboard::BeginFrame(); }
};

enum class Step : std::uint8_t { None, Measure, Arrange, Prepare, PaintBehind, Paint, Handle };
struct FaultySettings {
    Step fault = Step::None;
    Ref<Panel> lost{};
    bool operator==(const FaultySettings& o) const { return fault == o.fault; }
};
struct Faulty final : PartWith<FaultySettings> {
    using PartWith::PartWith;
    void Do(Step call) const {
        if (call == settings.fault) settings.lost->isOpen = false;
    }
    Sizes Measure(int) override { return Do(Step::Measure), Sizes{}; }
    bool IsLayout() const override { return true; }
    void Arrange(int) override { Do(Step::Arrange); }
    void Prepare() override { Do(Step::Prepare); }
    void PaintBehind(Painter&) override { Do(Step::PaintBehind); }
    void Paint(Painter&) override { Do(Step::Paint); }
    bool CatchesPointer() const override { return true; }
    bool Handles(PointerKind kind) const override { return kind == PointerKind::Down; }
    void Handle(const PointerEvent&) override { Do(Step::Handle); }
};

TEST_F(GameCode, MayUseALostReferenceWithoutEndingTheGame) {
    const auto part = [this](Step fault) {
        return [this, fault] {
            const Part* part = Add<Faulty>(canvas, "Faulty", {fault, lost}, {.at = Fill()});
            screen.Click(part->rect);
        };
    };
    const struct {
        const char* place;
        std::function<void()> start;
    } cases[] = {
        {"a size", part(Step::Measure)},
        {"a layout", part(Step::Arrange)},
        {"preparing", part(Step::Prepare)},
        {"painting behind", part(Step::PaintBehind)},
        {"painting", part(Step::Paint)},
        {"a pointer", part(Step::Handle)},
        {"a click",
         [this] {
             auto* button = Add<Button>(canvas, "Button", {}, {.at = Fill()});
             button->SetClick([p = lost] { p->isOpen = false; });
             screen.Click(button->rect);
         }},
        {"rewriting a text",
         [this] {
             auto* label = Add<Label>(canvas, "Label", {.text = "as it is"});
             label->SetRewriting([p = lost](const std::string& text) { return p->isOpen ? text : ""; });
         }},
        {"an Escape rule's question",
         [this] {
             world.scene->AddChild("Rule")->Add<EscapeRule>([p = lost] { return p->isOpen; }, [] {});
             Keyboard::Press(Key::Escape);
         }},
        {"an Escape rule",
         [this] {
             world.scene->AddChild("Rule")->Add<EscapeRule>([] { return true; }, [p = lost] { p->isOpen = false; });
             Keyboard::Press(Key::Escape);
         }},
        {"a picture of the screen", [this] { ScreenCapture::Take([p = lost](const Pixels&) { p->isOpen = false; }); }},
        {"the end of a tween",
         [this] {
             TweenValue(world.scene, 0.0f, 1.0f, {.seconds = 0, .done = [p = lost] { p->isOpen = false; }},
                        [](float) {});
         }},
        {"an HTTP answer",
         [this] {
             Http::SetResponder([](const HttpRequest&) { return HttpOutcome{}; });
             Http::Send({.url = "http://127.0.0.1/"}, [p = lost](const HttpOutcome&) { p->isOpen = false; });
         }},
    };
    for (const auto& [place, start] : cases) {
        SCOPED_TRACE(place);
        const int before = log.Count("use of a destroyed or empty Ref<Panel>");
        EXPECT_NO_THROW({
            start();
            RunFrame(0.016);
        });
        EXPECT_GT(log.Count("use of a destroyed or empty Ref<Panel>"), before);
        for (Node* made : canvas->node->Children()) made->Destroy();
        if (Node* rule = world.scene->Child("Rule")) rule->Destroy();
        RunFrame(0.016);
        Keyboard::ReleaseAll(), Keyboard::BeginFrame();
    }
    Http::Reset();
}

}  // namespace
}  // namespace tovrik
