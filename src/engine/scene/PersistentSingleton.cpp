#include "engine/scene/PersistentSingleton.h"

#include "engine/base/Log.h"
#include "engine/scene/Templates.h"

namespace tovrik {

Node* MakeSingletonTemplate(const std::string& typeName) { return Templates::Make("UI/" + typeName, world->scene); }

void DropSingletonTemplate(Node* made, const std::string& typeName) {
    Log::Warning("[Core] Le prefab UI/" + typeName + " ne porte pas de " + typeName + " : montage en code a la place.");
    made->Destroy();
}

}  // namespace tovrik
