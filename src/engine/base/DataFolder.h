// Who may use the data folder: one program at a time, for two would undo each other's changes.
#pragma once

namespace tovrik {

// False when another program holds it. Once claimed, nobody else gets it until this program ends.
bool ClaimDataFolder();

}  // namespace tovrik
