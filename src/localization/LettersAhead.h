// LettersAhead: has all letters of the player's language drawn before a text needs them, a few in each frame. Panels
// then open with their texts, and quickly.
#pragma once
#include <string>

#include "engine/base/Workers.h"
#include "engine/scene/PersistentSingleton.h"

namespace tovrik {

class LettersAhead final : public PersistentSingleton<LettersAhead> {
public:
    static void Install() { Instance(); }  // once the language is chosen
    bool IsDone() const { return !gathering.IsRunning() && next >= letters.size(); }

private:
    void OnSingletonAwake() override;
    void Frame() override;
    void Begin();
    WorkerTask<std::string> gathering;
    std::string letters;
    std::size_t next = 0;  // the first that is still to be ordered
};

}  // namespace tovrik
