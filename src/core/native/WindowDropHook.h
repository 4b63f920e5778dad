// Windows: reads dropped files out of the messages of the game's window and hands them to NativeFileDrop.
#pragma once

namespace tovrik {

bool InstallDropHook();  // false, with a warning, when there is no window or the system refuses; elsewhere just false
void RemoveDropHook();

}  // namespace tovrik
