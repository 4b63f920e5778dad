// Whether the voice chat only hears the player while a key is held, and which key.
#pragma once
#include <string>

#include "engine/device/Keys.h"
#include "engine/scene/Event.h"

namespace tovrik {

class PushToTalkPreference {
public:
    static bool Enabled();
    static void SetEnabled(bool isEnabled);
    static Key Binding();
    static void SetBinding(Key key);  // Key::None changes nothing
    static inline Event<> Changed;

    static bool Held();  // the player may be heard now: always, without push-to-talk or without a keyboard
    static std::string BindingLabel();

    static void Forget();  // back to the defaults, in the store too
};

}  // namespace tovrik
