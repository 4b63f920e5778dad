// Walls: what the backend says can keep players out until they start the game again. A ban goes before maintenance, and
// that before a required update: a lower wall neither rises nor paints itself anew over a higher one.
#pragma once
#include "engine/scene/Event.h"

namespace tovrik {

class BanGate {
public:
    static bool Raised() { return raised; }
    static void Hook();  // before the first scene loads
    static void ResetState();

private:
    static void Paint();
    static inline bool raised = false;
    static inline Subscription verdict, language;
};

class MaintenanceGate {
public:
    static bool Raised() { return raised; }
    static void Hook();
    static void ResetState();

private:
    static void Paint();
    static inline bool raised = false;
    static inline Subscription verdict, language;
};

class UpdateGate {
public:
    static void Hook();
    static void ResetState();

private:
    static void Paint();
    static inline bool raised = false;
    static inline Subscription verdict, language;
};

}  // namespace tovrik
