#pragma once
#include <gtest/gtest.h>

#include "engine/Frame.h"
#include "engine/base/Log.h"
#include "engine/interface/Interface.h"
#include "engine/scene/Transform.h"
#include "engine/scene/World.h"

namespace tovrik {

inline std::ostream& operator<<(std::ostream& out, Vec3 v) { return out << v.x << " " << v.y << " " << v.z; }

struct SpaceTest : testing::Test {
    LogCapture log;
    World theWorld;
    Interface theInterface;

    static Node* New(Vec3 place = {}, const char* name = "node") {
        Node* node = world->scene->AddChild(name);
        node->Transform().SetPosition(place);
        return node;
    }
    static void Pass(double seconds, int steps = 0) {
        if (steps == 0) steps = int(std::ceil(seconds / 0.1));  // the frame clock leaves out what longer frames take
        for (int i = 0; i < steps; ++i) RunFrame(seconds / steps);
    }
    static void ExpectNear(Vec3 a, Vec3 b, float tolerance = 1e-3f) {
        EXPECT_LT((a - b).Length(), tolerance) << a << " instead of " << b;
    }
};

}  // namespace tovrik
