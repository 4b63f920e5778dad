// All that game code needs of the scene: nodes, components, references, routines, events, the world and its singletons.
#pragma once
#include "engine/scene/Component.h"
#include "engine/scene/Event.h"
#include "engine/scene/Node.h"
#include "engine/scene/PersistentSingleton.h"
#include "engine/scene/Ref.h"
#include "engine/scene/Routine.h"
#include "engine/scene/World.h"
