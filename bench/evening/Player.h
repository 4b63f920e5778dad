// Somebody who plays the whole game by what is on the screen: a component with a finger, for routines that say what
// they do. Beside it their microphone, before which they talk, imitate, and have company.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/interface/Interface.h"
#include "engine/scene/Objects.h"
#include "gameplay/RoundController.h"
#include "tests/FakeMicrophone.h"

namespace tovrik {

class Player : public Component {
public:
    static void PressKeys();  // before each frame

protected:
    // Buttons go by the names of their last parents and their own, "Next/Button"; "*" is any name. Of several the one
    // of that number, in the order of the tree. It waits until a finger can reach the button and it may be used. What
    // lies above it for long is closed, as players do.
    static Routine<> Press(std::string path, std::size_t number = 0);
    static bool CanPress(std::string_view path, std::size_t number = 0);
    // Again after a while, until it has done what it should: something else may have opened under the finger.
    template <class F> static Routine<> PressFor(std::string path, F isDone) {
        constexpr double Patience = 5;
        while (!isDone()) {
            co_await Press(path);
            for (const double pressed = world->realTime; !isDone() && world->realTime < pressed + Patience;)
                co_await NextFrame();
        }
    }
    static std::size_t Count(std::string_view path);
    static Routine<bool> CloseNotices();      // that Escape doesn't close; whether there was one
    static Routine<> Type(std::string text);  // into the field that has the keyboard, and Enter

private:
    enum class Reach : unsigned char { No, Covered, Yes };
    static Reach Look(std::string_view path, std::size_t number, Vec2& at);
    static inline std::string cover;  // what lay above the last one that was covered
    static inline bool wantsEscape = false;
};

class Talker {
public:
    Talker(std::shared_ptr<FakeMicrophone> microphone, int number);
    void Frame(double seconds);  // after the world's

private:
    void Follow(RoundController& round);
    float Imitation();  // the next sample of the sound that is imitated

    const std::shared_ptr<FakeMicrophone> microphone;
    const int number;
    std::vector<float> own, company;  // some seconds of speech, over and over
    std::size_t at = 0;
    Ref<RoundController> round;
    std::vector<Subscription> heard;
    AudioClipRef imitated;
    double imitatedAt = 0;  // frames
};

}  // namespace tovrik
