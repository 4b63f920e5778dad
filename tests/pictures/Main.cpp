#include <gtest/gtest.h>

#include "tests/pictures/HiddenScreen.h"

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    const tovrik::HiddenScreen screen;
    return RUN_ALL_TESTS();
}
