/*
 * Builds a small record type with the field macros and checks the functions they generate: setters
 * that copy a shared record, comparison, deletion, defaults and the report of a broken condition.
 * The last test looks at pb::Setting by itself.
 */
#include <gtest/gtest.h>
#include "pb/pb.h"

// A record with a field for each kind of row.
extern "C" {
PB_TYPE(TestOptions, testOptions, test, TEST_OPTIONS);
}

struct TestOptions : pb::Object<TestOptions, test___sort_TEST_OPTIONS> {
    bool isLoud = false;
    Ref<PbString> name;
    pb::Setting<int64_t> limit{-1};
    // Compares field by field in the order of declaration, so isLoud decides before the name does.
    auto operator<=>(const TestOptions&) const = default;
};

PB_DEFINE_TYPE(TestOptions, testOptions, test, TEST_OPTIONS);
PB_FIELD(testOptions, opt, Loud, isLoud, loud);
PB_OPTIONAL(testOptions, opt, Name, name, name, pbStringLength( name ) > 0);
PB_LIMIT(testOptions, opt, Limit, limit, limit, limit>0 && limit < 10);

TEST(Record, Rows) {
    Ref<TestOptions> a = pb::make<TestOptions>();
    Ref<TestOptions> b = a;
    // `a` and `b` are one object here, so the setter has to give `b` its own copy.
    testOptionsSetLoud(&b, 1);
    EXPECT_TRUE(testOptionsLoud(b));
    EXPECT_FALSE(testOptionsLoud(a));
    EXPECT_GT(testOptionsCompare(b, a), 0);
    testOptionsSetLoud(&b, 0);
    EXPECT_TRUE(testOptionsEquals(a, b));

    testOptionsSetName(&a, Ref(pbStringCreateFromCstr("x", -1)));
    EXPECT_EQ(pb::text(Ref(testOptionsName(a))), "x");
    EXPECT_GT(testOptionsCompare(a, b), 0);
    testOptionsDelName(&a);
    EXPECT_FALSE(testOptionsHasName(a));
    EXPECT_FALSE(testOptionsHasLimit(a));

    testOptionsSetLimit(&a, 5);
    EXPECT_TRUE(testOptionsHasLimit(a));
    EXPECT_FALSE(testOptionsLimitDefault(a));
    testOptionsDelLimit(&a);
    EXPECT_FALSE(testOptionsHasLimit(a));
    // Deleting is a choice too: the limit is unset but no longer at its default, until the next
    // call puts it back.
    EXPECT_FALSE(testOptionsLimitDefault(a));
    testOptionsSetLimitDefault(&a);
    EXPECT_TRUE(testOptionsEquals(a, b));
}

TEST(Record, ReportShowsConditionAsWritten) {
    Ref<TestOptions> opt = pb::make<TestOptions>();
    Ref<TestOptions> none;
    EXPECT_DEATH(testOptionsSetLimit(&opt, 10),
                 "File      : .*tests/pb/record.cc\n(.|\n)*Expression: limit>0 && limit < 10\n");
    EXPECT_DEATH(testOptionsSetLoud(&none, 1), "Expression: \\*opt\n");
}

TEST(Record, SettingFollowsANewDefaultOnlyWhileItIsUnset) {
    pb::Setting<int64_t> setting(1);
    setting.setDefault(2);
    EXPECT_EQ(setting.value, 2);
    // Equal to the default, yet it now counts as set, so 3 must not replace it.
    setting = 2;
    setting.setDefault(3);
    EXPECT_EQ(setting.value, 2);
    setting.reset();
    EXPECT_EQ(setting.value, 3);
}
