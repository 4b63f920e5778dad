#include "engine/base/Log.h"
#include "engine/scene/Objects.h"

int main() {
    tovrik::World world;
    tovrik::Log::Info("[Boot] TOVRIK");
    return 0;
}
