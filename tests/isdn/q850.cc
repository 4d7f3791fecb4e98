#include <gtest/gtest.h>
#include "isdn/isdn.h"
#include "pb/pb.h"

TEST(Isdn, CauseValueText) {
    const std::pair<int64_t, const char*> cases[] = {
        {16, "Normal call clearing"}, {17, "User busy"}, {127, "Interworking, unspecified"}};
    for (auto [causeValue, text] : cases) EXPECT_EQ(pb::text(Ref(isdnQ850CauseValueText(causeValue))), text);
    EXPECT_FALSE(Ref(isdnQ850CauseValueText(0)));
    EXPECT_DEATH((void)isdnQ850CauseValueText(128), "ISDN_Q850_CAUSE_VALUE_OK\\( causeValue \\)");
}
