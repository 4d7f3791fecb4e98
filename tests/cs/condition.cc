#include "cs/cs.h"
#include "support/probe.h"
#include "support/values.h"

TEST(ConditionOptions, Store) {
    constexpr const char* all = R"(hysteresisRuleset {
    operator "CS_CONDITION_RULESET_OPERATOR_NOR"
    rules    [
    ]
}
offHoldTime 0
onHoldTime 100
ruleset {
    operator "CS_CONDITION_RULESET_OPERATOR_AND"
    rules [
        {
            operandA {
                defaultValue "x"
                objectName "Part-1"
                statusItemName "csUp"
            }
            operandB {
                defaultValue ""
                moduleName "cs"
            }
            operator "CS_CONDITION_RULE_OPERATOR_INT_GTEQ"
        }
        {
            operator "CS_CONDITION_RULE_OPERATOR_BOOL_NEQ"
        }
    ]
}
)";
    constexpr const char* empty = "ruleset {\n operator \"CS_CONDITION_RULESET_OPERATOR_AND\"\n rules []\n}";
    const std::pair<const char*, const char*> cases[] = {
        {"", empty},
        {all, all},
        {"onHoldTime -1; offHoldTime {}; hysteresisRuleset 5; ruleset { operator 5; rules 7 }", empty},
        {"ruleset { rules [ 1; { operator 8; operandA { moduleName Cs; objectName a.b; statusItemName Up }; operandB x "
         "}; "
         "{ operator 6 } ] }",
         R"(ruleset {
             operator "CS_CONDITION_RULESET_OPERATOR_AND"
             rules [
                 { operandA { defaultValue ""
                              objectName "a.b" }
                   operator "CS_CONDITION_RULE_OPERATOR_BOOL_NEQ" }
                 { operator "CS_CONDITION_RULE_OPERATOR_INT_GTEQ" }
             ]
         })"},
    };
    for (auto [given, restored] : cases)
        EXPECT_EQ(shown(Ref(csConditionOptionsStore(Ref(csConditionOptionsRestore(store(given))), PB_FALSE))),
                  shown(store(restored)));
}

TEST(ConditionOptions, AreValues) {
    Ref<CsConditionRule> rule = csConditionRuleCreate(), same = rule;
    Ref<CsConditionRuleOperand> operand = csConditionRuleOperandCreate();
    csConditionRuleSetOperandB(&rule, operand);
    csConditionRuleOperandSetModule(&operand, csModule());
    EXPECT_FALSE(csConditionRuleHasOperandB(same));
    EXPECT_FALSE(csConditionRuleOperandHasModule(Ref(csConditionRuleOperandB(rule))));
    EXPECT_TRUE(csConditionRuleEquals(rule, rule));
    EXPECT_FALSE(csConditionRuleEquals(rule, Ref(csConditionRuleCreateFrom(rule))));
    Ref<CsConditionRuleset> rules = csConditionRulesetCreate();
    csConditionRulesetAppendRule(&rules, rule);
    csConditionRulesetPrependRule(&rules, same);
    csConditionRulesetInsertRule(&rules, 1, rule);
    csConditionRulesetSetRuleAt(&rules, 2, same);
    EXPECT_EQ(csConditionRulesetRulesLength(rules), 3);
    EXPECT_EQ(Ref(csConditionRulesetRuleAt(rules, 1)), rule);
    EXPECT_DEATH(
        csConditionRulesetSetRulesVector(&rules, Ref(pbVectorCreateFromObj(csConditionRuleOperandObj(operand)))),
        "pbVectorContainsOnly\\( vec, csConditionRuleSort\\(\\) \\)");
    EXPECT_DEATH(csConditionRuleSetOperator(&rule, 8), "CS_CONDITION_RULE_OPERATOR_OK\\( op \\)");

    Ref<CsConditionOptions> options = csConditionOptionsCreate();
    csConditionOptionsSetOnHoldTime(&options, 500);
    EXPECT_FALSE(csConditionOptionsOnHoldTimeDefault(options));
    csConditionOptionsSetOnHoldTimeDefault(&options);
    EXPECT_EQ(csConditionOptionsOnHoldTime(options), 100);
}

static Ref<CsConditionRulesetEval> evaluation(const std::string& ruleset) {
    return cs___ConditionRulesetEvalCreate(Ref(csConditionRulesetRestore(store(ruleset))));
}

static bool isTrue(const std::string& ruleset) { return cs___ConditionRulesetEvalValue(evaluation(ruleset)); }

TEST(ConditionRuleset, JoinsRules) {
    const struct {
        const char *op, *rules;
        bool isTrue;
    } cases[] = {
        {"AND", "", true},     {"AND", "TT", true},  {"AND", "TF", false}, {"OR", "", false},     {"OR", "FT", true},
        {"OR", "FF", false},   {"XOR", "", false},   {"XOR", "FTF", true}, {"XOR", "TTT", false}, {"NAND", "", false},
        {"NAND", "TT", false}, {"NAND", "FT", true}, {"NOR", "", true},    {"NOR", "FF", true},   {"NOR", "FT", false},
    };

    for (auto [op, rules, expected] : cases) {
        std::string list;
        for (char rule : std::string(rules)) list += rule == 'T' ? "{ operator 0 } " : "{ operator 1 } ";
        EXPECT_EQ(isTrue(std::string("operator CS_CONDITION_RULESET_OPERATOR_") + op + "; rules [ " + list + "]"),
                  expected)
            << op << rules;
    }
}

static std::string rule(const std::string& op, const std::string& a, const std::string& b) {
    return "rules [ { operator CS_CONDITION_RULE_OPERATOR_" + op + "; operandA { " + a + " }; operandB { " + b +
           " } } ]";
}

static std::string constant(const std::string& value) { return "defaultValue \"" + value + "\""; }

TEST(ConditionRule, ComparesValues) {
    const struct {
        const char *a, *op, *b;
        bool isTrue;
    } cases[] = {
        {"TRUE", "BOOL_EQ", " 5 ", true},
        {"x", "BOOL_EQ", "0", true},
        {"true", "BOOL_NEQ", "falsehood", true},
        {"-3", "INT_LT", "2", true},
        {"2", "INT_LT", "2", false},
        {"2", "INT_LTEQ", "2", true},
        {"3", "INT_LTEQ", "2", false},
        {"0x10", "INT_EQ", "16", true},
        {"7 apples", "INT_EQ", "0", true},
        {"1", "INT_NEQ", "1", false},
        {"2", "INT_GTEQ", "2", true},
        {"2", "INT_GT", "2", false},
        {"9223372036854775807", "INT_GT", "-9223372036854775808", true},
    };

    for (auto [a, op, b, expected] : cases)
        EXPECT_EQ(isTrue(rule(op, constant(a), constant(b))), expected) << a << op << b;
}

// A status reporter serves as an object that has a status.
struct Condition : testing::Test {
    Ref<CsSortBackend> backend = csSortBackendCreate(
        csStatusReporterSort(), nullptr, nullptr, nullptr, nullptr,
        [](PbObj*, PbObj* object) { return csStatusReporterStatus(csStatusReporterFrom(object)); }, nullptr, nullptr);
    Ref<CsStatusReporter> part = csStatusReporterCreate(nullptr);

    Condition() { enter("part", csStatusReporterObj(part)); }

    ~Condition() {
        for (const char* name : {"part", "a", "b"}) csObjectTableDelByName(text(name));
    }

    static void enter(const char* name, PbObj* object) {
        csObjectTableSet(Ref(csObjectRecordCreate(text(name), object)));
    }

    void set(const char* item, int64_t value) { csStatusReporterSetItemCstrInt(part, item, -1, value); }

    // Module pb serves as one that has the status of a reporter.
    static New<CsModuleBackend> registerModule(CsStatusReporter* reporter) {
        return csModuleBackendCreate(
            pbModule(), nullptr, nullptr, nullptr,
            [](PbObj* reporter) { return csStatusReporterStatus(csStatusReporterFrom(reporter)); },
            csStatusReporterObj(reporter));
    }
};

static std::string item(const std::string& object, const std::string& item, const std::string& defaultValue = "") {
    return "objectName " + object + "; statusItemName " + item + "; " + constant(defaultValue);
}

TEST_F(Condition, ReadsItemsOfAllTypes) {
    csStatusReporterSetItemCstrBool(part, "bool", -1, 1);
    set("int", 5);
    csStatusReporterSetItemCstrString(part, "number", -1, text("5"));
    csStatusReporterSetItemCstrString(part, "text", -1, text("5 apples"));
    csStatusReporterSetItemCstrStore(part, "store", -1, Ref(pbStoreCreate()));

    const struct {
        const char* item;
        int64_t value;  // with 7 as the default value
    } cases[] = {{"bool", 1}, {"int", 5}, {"number", 5}, {"text", 7}, {"store", 7}, {"missing", 7}};

    for (auto [name, value] : cases) {
        EXPECT_TRUE(isTrue(rule("INT_EQ", item("part", name, "7"), constant(std::to_string(value))))) << name;
        EXPECT_TRUE(isTrue(rule("BOOL_EQ", item("part", name, "7"), constant("true")))) << name;
    }
    EXPECT_TRUE(isTrue(rule("INT_EQ", "moduleName nowhere; " + item("part", "int", "7"), constant("7"))));
}

TEST_F(Condition, ReadsTheStatusOfModules) {
    Ref<CsConditionRuleOperand> operand = csConditionRuleOperandCreate();
    csConditionRuleOperandSetStatusItemName(&operand, text("calls"));
    set("calls", 1);
    auto read = [&] {
        Ref<CsConditionRule> rule = csConditionRuleCreate();
        csConditionRuleSetOperandA(&rule, operand);
        Ref<CsConditionRuleset> rules = csConditionRulesetCreate();
        csConditionRulesetAppendRule(&rules, rule);
        return cs___ConditionRulesetEvalValue(Ref(cs___ConditionRulesetEvalCreate(rules)));
    };
    csConditionRuleOperandSetObject(&operand, csStatusReporterObj(part));
    EXPECT_TRUE(read());
    csConditionRuleOperandSetModuleName(&operand, text("pb"));
    EXPECT_FALSE(read());
    Ref<CsModuleBackend> module = registerModule(part);
    EXPECT_TRUE(read());
    csConditionRuleOperandSetModule(&operand, csModule());
    EXPECT_FALSE(read());
}

TEST_F(Condition, EvaluationTellsWhenItIsOutOfDate) {
    Ref<CsConditionRulesetEval> eval = evaluation(rule("INT_GT", item("a", "calls"), item("part", "limit", "2")));
    auto isNow = [&](bool value) {
        Ref<PbAlert> alert = pbAlertCreate();
        Ref<PbAlertable> alertable = pbAlertableCreateWithAlert(alert);
        cs___ConditionRulesetEvalOutOfDateAddAlertable(eval, alertable);
        if (!pbAlertIsSet(alert)) return testing::AssertionFailure() << "there was no alert";
        if (!cs___ConditionRulesetEvalOutOfDate(eval)) return testing::AssertionFailure() << "it is not out of date";
        if (cs___ConditionRulesetEvalUpdate(eval) != value) return testing::AssertionFailure() << "the value is wrong";
        if (cs___ConditionRulesetEvalOutOfDate(eval)) return testing::AssertionFailure() << "it is still out of date";
        return testing::AssertionSuccess();
    };
    set("calls", 3);
    EXPECT_TRUE(isNow(false));
    enter("a", csStatusReporterObj(part));  // under this name only
    EXPECT_TRUE(isNow(true));
    set("calls", 2);
    EXPECT_TRUE(isNow(false));
    set("calls", 4);
    EXPECT_TRUE(isNow(true));
    csObjectTableDelByName(text("a"));
    EXPECT_TRUE(isNow(false));
}

TEST_F(Condition, EvaluationsLeaveNothingBehind) {
    set("calls", 1);
    int64_t before = pbSortObjects(pb___SignalableImpSort());
    for (int i = 0; i < 10; ++i) evaluation(rule("BOOL_EQ", item("part", "calls"), ""));
    EXPECT_TRUE(eventually([&] { return pbSortObjects(pb___SignalableImpSort()) <= before; }));
}

static New<CsCondition> condition(const std::string& options) {
    return csConditionCreate(Ref(csConditionOptionsRestore(store(options))), nullptr);
}

static bool becomes(CsCondition* condition, bool value) {
    return eventually([&] { return csConditionValue(condition) == value; });
}

static int64_t now() { return pb___Timestamp(); }

TEST_F(Condition, ShowsItsValue) {
    Ref<CsCondition> condition = csConditionCreate(Ref(csConditionOptionsCreate()), nullptr);
    EXPECT_TRUE(
        csStatusItemsHasItemCstr(Ref(csStatusItems(Ref(csConditionStatus(condition)))), "csConditionValue", -1));
    EXPECT_TRUE(becomes(condition, true));

    Watch watch;
    csConditionUpdateAddSignalable(condition, watch);
    csConditionSetOptions(condition, Ref(csConditionOptionsRestore(store("ruleset { operator 1 }"))));
    EXPECT_TRUE(eventually([&] { return watch.isTold(); }));  // in spite of the time for which it was to stay true
    EXPECT_FALSE(csConditionValue(condition));
    Ref<CsStatusItems> items = csStatusItems(Ref(csConditionStatus(condition)));
    EXPECT_FALSE(csStatusItemBoolValue(Ref(csStatusItemsItemCstr(items, "csConditionValue", -1))));
}

TEST_F(Condition, StaysAsItIsForAWhile) {
    set("calls", 0);
    Ref<CsCondition> condition = ::condition("onHoldTime 300; offHoldTime 200; ruleset { " +
                                             rule("BOOL_EQ", item("part", "calls"), "defaultValue 1") + " }");
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    int64_t begin = now();
    set("calls", 1);
    EXPECT_TRUE(becomes(condition, true));
    set("calls", 0);
    EXPECT_TRUE(becomes(condition, false));
    set("calls", 1);
    EXPECT_GE(now() - begin, 300);
    EXPECT_TRUE(becomes(condition, true));
    EXPECT_GE(now() - begin, 500);
}

TEST_F(Condition, StaysTrueByAnotherRuleset) {
    Ref<CsCondition> condition = ::condition(
        "onHoldTime 0; offHoldTime 0; ruleset { " + rule("INT_GTEQ", item("part", "calls"), "defaultValue 10") +
        " }; hysteresisRuleset { " + rule("INT_GTEQ", item("part", "calls"), "defaultValue 5") + " }");
    const std::pair<int64_t, bool> steps[] = {{7, false}, {10, true}, {7, true}, {5, true}, {4, false}, {7, false}};
    for (auto [calls, value] : steps) {
        set("calls", calls);
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        EXPECT_TRUE(becomes(condition, value)) << calls;
    }
}

TEST_F(Condition, IsConfigured) {
    Ref<PbStore> config = store("onHoldTime 100; ruleset { operator 1 }");
    Ref<PbObj> object = csObjectTryCreateBySort(csConditionSort(), config, nullptr);
    CsCondition* condition = csConditionFrom(object);
    Ref<CsConditionOptions> options = csConditionOptions(condition);
    csObjectSetConfig(object, config);  // which must not end a time for which the condition stays as it is
    EXPECT_EQ(Ref(csConditionOptions(condition)), options);
    csObjectSetConfig(object, Ref(pbStoreCreate()));
    EXPECT_NE(Ref(csConditionOptions(condition)), options);
    EXPECT_EQ(shown(Ref(csObjectConfig(object, PB_FALSE, PB_FALSE))),
              shown(Ref(csSortNormalizeConfig(csConditionSort(), store("offHoldTime -1"), PB_FALSE, PB_FALSE))));
    EXPECT_EQ(Ref(csObjectStatus(object)), Ref(csConditionStatus(condition)));
}

// Whoever applies a configuration expects it to hold for the modules as they are then.
TEST_F(Condition, LooksForModulesAgainWhenItIsConfigured) {
    Ref<PbStore> config = store("onHoldTime 0; offHoldTime 300; ruleset { " +
                                rule("BOOL_NEQ", "moduleName pb; statusItemName calls", "defaultValue 1") + " }");
    Ref<PbObj> object = csObjectTryCreateBySort(csConditionSort(), config, nullptr);
    EXPECT_TRUE(becomes(csConditionFrom(object), true));
    set("calls", 1);
    Ref<CsModuleBackend> module = registerModule(part);
    int64_t begin = now();
    csObjectSetConfig(object, config);
    EXPECT_TRUE(becomes(csConditionFrom(object), false));

    module = nullptr;
    module = registerModule(Ref(csStatusReporterCreate(nullptr)));
    csObjectSetConfig(object, config);
    EXPECT_TRUE(becomes(csConditionFrom(object), true));
    EXPECT_GE(now() - begin, 300) << "it was to stay false for that time";
}

static std::string latch(const std::string& name) {  // true once it has been true
    return "onHoldTime 0; offHoldTime 0; ruleset { operator 1; rules [ { operandA { " + item("part", "calls") +
           " } } { operandA { " + item(name, "csConditionValue") + " } } ] }";
}

TEST_F(Condition, MayReadItself) {
    set("calls", 0);
    int64_t before = pbSortObjects(csConditionSort());
    enter("a", csConditionObj(Ref(condition(latch("a")))));
    {
        Ref<PbObj> object = csObjectTableLookupObjectByName(text("a"));
        set("calls", 1);
        EXPECT_TRUE(becomes(csConditionFrom(object), true));
        set("calls", 0);
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        EXPECT_TRUE(csConditionValue(csConditionFrom(object)));
    }
    csObjectTableDelByName(text("a"));
    EXPECT_TRUE(eventually([&] { return pbSortObjects(csConditionSort()) <= before; }));
}

TEST_F(Condition, MayContradictItself) {
    std::string contradiction = rule("BOOL_NEQ", item("a", "csConditionValue"), "defaultValue 1");
    enter("a", csConditionObj(Ref(condition("onHoldTime 0; offHoldTime 0; ruleset { " + contradiction + " }"))));
    Ref<PbObj> object = csObjectTableLookupObjectByName(text("a"));
    int64_t changes = 0;
    for (int64_t begin = now(); now() - begin < 100; ++changes) {
        Watch watch;
        csConditionUpdateAddSignalable(csConditionFrom(object), watch);
        ASSERT_TRUE(watch.wait());
    }
    EXPECT_LE(changes, 110) << "it leaves the processor nothing else";
}

TEST_F(Condition, MayReadOneAnother) {
    int64_t before = pbSortObjects(csConditionSort());
    for (int round = 0; round < 100; ++round) {
        enter("a", csConditionObj(Ref(condition(latch("b")))));
        enter("b", csConditionObj(Ref(condition(latch("a")))));
        set("calls", round % 2);
        spin(round * 1000);
        cs___ObjectTableUpdateBegin();
        csObjectTableDelByName(text("a"));
        csObjectTableDelByName(text("b"));
        cs___ObjectTableUpdateEnd();
    }
    EXPECT_TRUE(eventually([&] { return pbSortObjects(csConditionSort()) <= before; }));
}

TEST(ConditionDeathTest, TheSystemStopsWithConditionsAtWork) {
    EXPECT_EXIT(
        {
            for (std::string name : {"a", "b", "c"})
                Condition::enter(name.c_str(), csConditionObj(Ref(condition(latch(name)))));
            pbRuntimeShutdown();
            exit(0);
        },
        testing::ExitedWithCode(0), "");
}

struct ConditionObserver : Condition {
    Ref<CsConditionObserver> observer = csConditionObserverCreate(nullptr);
    Ref<CsCondition> yes = condition(""), no = condition("ruleset { operator 1 }");

    ConditionObserver() { becomes(yes, true); }

    // Whether the next update brings this condition.
    testing::AssertionResult follows(CsCondition* condition, bool value, const std::function<void()>& change) {
        Watch watch;
        csConditionObserverUpdateAddSignalable(observer, watch);
        change();
        if (!watch.wait()) return testing::AssertionFailure() << "the observer has not signalled";
        if (Ref(csConditionObserverCondition(observer)) != condition)
            return testing::AssertionFailure() << "it has found another condition";
        if (csConditionObserverConditionValue(observer) != value)
            return testing::AssertionFailure() << "it shows the other value";
        return testing::AssertionSuccess();
    }

    int valueWithFallback() { return csConditionObserverConditionValueWithFallback(observer, 5, 6); }
};

TEST_F(ConditionObserver, FollowsAConditionAndItsValue) {
    EXPECT_EQ(valueWithFallback(), 5);
    csConditionObserverConfigure(observer, text("a"), nullptr);
    EXPECT_EQ(valueWithFallback(), 6);
    enter("a", csStatusReporterObj(part));  // is no condition
    EXPECT_EQ(valueWithFallback(), 6);
    EXPECT_TRUE(follows(yes, true, [&] { enter("a", csConditionObj(yes)); }));
    EXPECT_EQ(valueWithFallback(), 1);
    EXPECT_TRUE(follows(no, false, [&] { csConditionObserverSetFixedCondition(observer, no); }));
    EXPECT_TRUE(follows(no, true, [&] { csConditionSetOptions(no, Ref(csConditionOptionsCreate())); }));
    EXPECT_TRUE(follows(yes, true, [&] { csConditionObserverDelFixedCondition(observer); }));
    EXPECT_TRUE(follows(nullptr, false, [&] { csObjectTableDelByName(text("a")); }));
    EXPECT_EQ(valueWithFallback(), 6);
}
