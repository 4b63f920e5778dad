// What each scene consists of.
#pragma once

namespace tovrik {

void RegisterScenes();  // every one of SceneNames

}  // namespace tovrik
