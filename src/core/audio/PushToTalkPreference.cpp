#include "core/audio/PushToTalkPreference.h"

#include "engine/base/Settings.h"
#include "engine/base/Text.h"

namespace tovrik {

namespace {
constexpr const char* EnabledKey = "tovrik.pushToTalk";
constexpr const char* BindingKey = "tovrik.pushToTalk.key";
constexpr Key DefaultBinding = Key::V;
}  // namespace

bool PushToTalkPreference::Enabled() {
    if (!enabled) enabled = Settings::GetBool(EnabledKey);
    return *enabled;
}

void PushToTalkPreference::SetEnabled(bool isEnabled) {
    if (enabled == isEnabled) return;
    enabled = isEnabled;
    Settings::SetBool(EnabledKey, isEnabled);
    Settings::Save();
    Changed.Raise();
}

Key PushToTalkPreference::Binding() {
    if (binding == Key::None) {
        const int stored = Settings::GetInt(BindingKey, int(DefaultBinding));
        binding = IsKnown(Key(stored)) ? Key(stored) : DefaultBinding;
    }
    return binding;
}

void PushToTalkPreference::SetBinding(Key key) {
    if (key == Key::None || key == binding) return;
    binding = key;
    Settings::SetInt(BindingKey, int(key));
    Settings::Save();
    Changed.Raise();
}

bool PushToTalkPreference::Held() { return !Enabled() || !Keyboard::IsPresent() || Keyboard::IsHeld(Binding()); }

std::string PushToTalkPreference::BindingLabel() {
    const std::string name(NameOf(Binding()));
    return Keyboard::IsPresent() ? ToUpper(name) : name;
}

void PushToTalkPreference::Forget() {
    Settings::Delete(EnabledKey);
    Settings::Delete(BindingKey);
    Settings::Save();
    enabled.reset();
    binding = Key::None;
    Changed.Raise();
}

void PushToTalkPreference::ResetState() {
    enabled.reset();
    binding = Key::None;
    Changed.Clear();
}

}  // namespace tovrik
