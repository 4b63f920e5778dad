#include "engine/Frame.h"
#include "engine/base/Log.h"
#include "engine/display/Display.h"
#include "engine/interface/Interface.h"
#include "engine/scene/Objects.h"

int main() {
    tovrik::World world;
    tovrik::Interface interface;
    tovrik::Log::Info("[Boot] TOVRIK");
    const auto display = tovrik::Display::Create();
    while (display && display->RunFrame()) {}
    return 0;
}
