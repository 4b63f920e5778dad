// Whether this player may use the theme creator. It is closed to everyone for now; screens follow these answers.
#pragma once
#include "core/switches/AdminAccess.h"

namespace tovrik {

class CreatorAccess {
public:
    static bool Exists() { return forced; }  // false: its buttons are hidden
    static bool Allowed() { return forced; }
    static inline Event<>& Changed = AdminAccess::Changed;

    static void ForceForTesting(bool isOpen) {
        forced = isOpen;
        Changed.Raise();
    }
    static void ResetState() { forced = false; }

private:
    static inline bool forced = false;
};

}  // namespace tovrik
