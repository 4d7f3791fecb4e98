#include <gtest/gtest.h>
#include "in/fixtures.h"

TEST(Stack, IsUpOnLoopbackWhenItIsCreated) {
    Ref<InStack> stack = loopbackStack();
    EXPECT_EQ(printed(inStackAddress(stack)), "127.0.0.1");
    EXPECT_TRUE(inStackUp(stack));
}
