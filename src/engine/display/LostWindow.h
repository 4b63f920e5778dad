// Where the system takes the window away, X would end the program at the next thing drawn into it. With this, the game
// goes on unseen.
#pragma once

namespace tovrik {

void ExpectWindow();       // a new one is being opened
void SurviveLostWindow();  // again after anything that may have put its own handler in the place
bool IsWindowLost();

}  // namespace tovrik
