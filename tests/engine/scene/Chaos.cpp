// Everything does anything to anything from inside every callback. The sanitizers see what goes wrong.
#include <random>

#include "tests/engine/scene/Fixture.h"

namespace tovrik {
namespace {

std::mt19937 random;
int depth, alive;
long acts, refusals;
Event<int> bell;

int Roll(int sides) { return static_cast<int>(random() % static_cast<unsigned>(sides)); }

Node* AnyNode() {
    Node* n = world->scene;
    while (true) {
        auto children = n->Children();
        if (children.empty() || Roll(3) == 0) return n;
        n = children[static_cast<std::size_t>(Roll(static_cast<int>(children.size())))];
    }
}

struct Imp : Component {
    std::string name = "a string long enough to live on the heap";
    std::vector<Ref<Task>> tasks;
    Event<> own;
    Subscription loose;

    Imp() { ++alive; }
    ~Imp() override {
        --alive;
        if (!world->quitting) Act(60);
    }
    void Created() override {
        OnUntilDestroyed(bell, [this, s = name] { Check(s, 15); });
        Act(8);
    }
    void Started() override { Act(4); }
    void Frame() override { Act(6); }
    void LateFrame() override { Act(20); }
    void Enabled() override {
        On(bell, [this, s = name](int) { Check(s, 10); });
        On(own, [this] { Act(3); });
        Act(8);
    }
    void Disabled() override { Act(6); }
    void Destroyed() override { Act(6); }
    void Check(const std::string& s, int odds) {
        if (s != name) std::abort();
        Act(odds);
    }

    struct Guard {
        Ref<Imp> imp;
        std::string s;
        ~Guard() {
            if (s.size() < 10) std::abort();
            if (imp) imp->Act(10);
        }
    };
    Routine<std::string> Inner(int n, std::string s) {
        Guard guard{this, s};
        Act(5);
        if (n > 0) s = co_await Inner(n - 1, s);
        if (Roll(3) == 0) co_await Seconds(Roll(3) * 0.02);
        if (Roll(20) == 0) throw std::runtime_error("x");
        Act(5);
        co_return s;
    }
    Routine<> Outer(Ref<Imp> other) {
        Guard guard{this, name};
        for (int i = 0; i < 5; ++i) {
            std::string s = co_await Inner(Roll(4), name);
            if (s != name) std::abort();
            co_await NextFrame();
            if (other) co_await other->Inner(1, s);
            Act(5);
            if (Roll(4) == 0) co_await EndOfFrame();
            if (Roll(9) == 0) {
                co_await Until([this, s] {
                    Check(s, 9);
                    return Roll(3) == 0;
                });
            }
        }
    }

    void Act(int odds) {
        if (Roll(odds) != 0 || depth > 6) return;
        ++depth;
        ++acts;
        try {
            ActNow(Roll(14));
        } catch (const std::logic_error&) { ++refusals; }  // a node cannot be inside itself
        --depth;
    }
    void ActNow(int what) {
        if (what == 0) AnyNode()->Destroy();
        if ((what == 1 || what == 2) && alive < 400) AnyNode()->AddChild("x", Roll(5) > 0)->Add<Imp>();
        if (what == 3 && alive < 400) AnyNode()->Add<Imp>();
        if (what == 4) AnyNode()->SetActive(Roll(3) > 0);
        if (what == 5) AnyNode()->SetParent(AnyNode(), Roll(4) - 1);
        if (what == 6 || what == 7) tasks.push_back(Start(Outer(AnyNode()->Find<Imp>(In::Children, WithInactive))));
        if (what == 8 && !tasks.empty()) Stop(tasks[static_cast<std::size_t>(Roll(static_cast<int>(tasks.size())))]);
        if (what == 9 && Roll(3) == 0) StopAll();
        if (what == 10) {
            bell.Raise(1);
            own.Raise();
            loose = bell.On([this](int) {
                if (IsAlive()) Act(20);
            });
        }
        if (what == 11) SetEnabled(Roll(3) > 0);
        if (what == 12) {
            if (Roll(4) == 0)
                Destroy();
            else if (Roll(60) == 0)
                world->ChangeScene("next");
            else if (Roll(20) == 0)
                bell.Clear();
        }
        if (what == 13) After(0.03, [this, s = name] { Check(s, 5); });
    }
};

// What every callback left behind fits together.
void Check(const Node* n) {
    for (auto& child : n->ChildList()) {
        ASSERT_TRUE(child->IsAlive());
        ASSERT_EQ(child->Parent(), n);
        Check(child.get());
    }
}

}  // namespace

TEST(SceneChaos, AnythingMayHappenInsideAnyCallback) {
    LogCapture log;
    for (unsigned seed = 0; seed < 100; ++seed) {
        random.seed(seed);
        {
            World w;
            for (int frame = 0; frame < 300; ++frame) {
                w.scene->SetActive(true);
                if (w.scene->Children().size() < 12) w.scene->AddChild("seed")->Add<Imp>();
                w.Update(0.016);
                w.EndFrame();
                Check(w.scene);
            }
        }
        ASSERT_EQ(alive, 0) << "seed " << seed;
        log.Clear();
    }
    EXPECT_GT(acts, 50'000);
    EXPECT_GT(refusals, 0);
}

}  // namespace tovrik
