// What the player wears of one kind, kept on the device by its id. `Choice` derives from this and names its Key.
#pragma once
#include <string>

#include "engine/base/Settings.h"
#include "engine/scene/Event.h"

namespace tovrik {

template <class Choice> class StoredChoice {
public:
    static inline Event<> Changed;

    // As it is stored, even while it is locked or unknown to this build. Empty: never chosen.
    static std::string ChosenId() { return Settings::GetText(Choice::Key); }

    // Takes over what the player's account says; an empty id says nothing.
    static void AdoptId(const std::string& id) {
        if (!id.empty()) Store(id);
    }
    static void Forget() {
        if (!Settings::Has(Choice::Key)) return;
        Settings::Delete(Choice::Key);
        Settings::Save();
        Changed.Raise();
    }

protected:
    static void Store(const std::string& id) {
        if (id == ChosenId()) return;
        Settings::SetText(Choice::Key, id);
        Settings::Save();
        Changed.Raise();
    }

private:
    friend Choice;
    StoredChoice() = default;
};

}  // namespace tovrik
