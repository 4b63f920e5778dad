#include "core/audio/PushToTalkPreference.h"

#include "engine/base/Settings.h"
#include "engine/base/Text.h"

namespace tovrik {

namespace {
constexpr const char* EnabledKey = "tovrik.pushToTalk";
constexpr const char* BindingKey = "tovrik.pushToTalk.key";
constexpr Key DefaultBinding = Key::V;
}  // namespace

bool PushToTalkPreference::Enabled() { return Settings::GetBool(EnabledKey); }

void PushToTalkPreference::SetEnabled(bool isEnabled) {
    if (Enabled() == isEnabled) return;
    Settings::SetBool(EnabledKey, isEnabled);
    Settings::Save();
    Changed.Raise();
}

Key PushToTalkPreference::Binding() {
    const Key stored{Settings::GetInt(BindingKey, int(DefaultBinding))};
    return IsKnown(stored) ? stored : DefaultBinding;
}

void PushToTalkPreference::SetBinding(Key key) {
    if (key == Key::None || key == Binding()) return;
    Settings::SetInt(BindingKey, int(key));
    Settings::Save();
    Changed.Raise();
}

bool PushToTalkPreference::Held() { return !Enabled() || !Keyboard::IsPresent() || Keyboard::IsHeld(Binding()); }

std::string PushToTalkPreference::BindingLabel() {
    return Keyboard::IsPresent() ? ToUpper(Keyboard::LabelOf(Binding())) : std::string(NameOf(Binding()));
}

void PushToTalkPreference::Forget() {
    Settings::Delete(EnabledKey);
    Settings::Delete(BindingKey);
    Settings::Save();
    Changed.Raise();
}

}  // namespace tovrik
