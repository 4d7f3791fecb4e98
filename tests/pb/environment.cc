#include <gtest/gtest.h>
#include "pb/pb.h"

static Ref<PbString> S(const char* text) { return pb::string(text); }

static void set(Ref<PbEnvironment>& env, const char* name, const char* value) {
    pbEnvironmentSetVariableCstr(&env, name, -1, S(value));
}

// All variables, in order.
static std::string text(PbEnvironment* env) {
    std::string all;
    for (int64_t idx = 0; idx < pbEnvironmentVariablesLength(env); ++idx)
        all += pb::text(Ref(pbEnvironmentVariableNameAt(env, idx))) + "=" +
               pb::text(Ref(pbEnvironmentVariableValueAt(env, idx))) + ";";
    return all;
}

TEST(Environment, NamesHaveNoCase) {
    Ref<PbEnvironment> env = pbEnvironmentCreate(), shared;
    set(env, "stra\u00dfe", "1");
    set(env, "Path", "2");
    EXPECT_EQ(pb::text(Ref(pbEnvironmentVariableCstr(env, "PATH", -1))), "2");
    EXPECT_FALSE(Ref(pbEnvironmentVariableCstr(env, "PAT", -1)));
    shared = env;
    set(env, "PATH", "3");
    set(env, "STRASSE", "4");
    EXPECT_EQ(text(env), "PATH=3;STRASSE=4;");
    pbEnvironmentSetVariableValueAt(&env, 0, S("5"));
    pbEnvironmentDelVariableCstr(&env, "strasse", -1);
    pbEnvironmentDelVariableCstr(&env, "none", -1);
    EXPECT_EQ(text(env), "PATH=5;");
    EXPECT_EQ(text(shared), "Path=2;stra\u00dfe=1;");
    EXPECT_DEATH(pbEnvironmentDelVariableAt(&env, 1), "idx < ");
}

TEST(Environment, TakesVariablesOfAnother) {
    Ref<PbEnvironment> env = pbEnvironmentCreate(), source = pbEnvironmentCreate();
    set(env, "a", "1");
    set(env, "b", "2");
    set(source, "A", "3");
    set(source, "c", "4");
    Ref<PbEnvironment> all = env;
    pbEnvironmentInclude(&all, source);
    pbEnvironmentInclude(&all, all);
    EXPECT_EQ(text(all), "A=3;b=2;c=4;");
    for (const char* name : {"a", "B", "C"}) pbEnvironmentCopyVariableCstr(&env, source, name, -1);
    EXPECT_EQ(text(env), "a=3;C=4;");
}

TEST(Environment, FromAndToOtherForms) {
    Ref<PbVector> vec = pbVectorCreate();
    for (const char* entry : {"A=0", "b=2=3", "junk", " KEY = x ", "a=1"}) pbVectorAppendString(&vec, S(entry));
    Ref<PbEnvironment> env = pbEnvironmentConvertFromStringVector(vec);
    EXPECT_EQ(text(env), "a=1;b=2=3;KEY= x ;");
    EXPECT_EQ(text(Ref(pbEnvironmentConvertFromStringVector(Ref(pbEnvironmentConvertToStringVector(env))))), text(env));

    Ref<PbStore> store = pbEnvironmentStore(env), incomplete = pbStoreCreate();
    pbStoreSetValueCstr(&incomplete, "name", -1, S("x"));
    pbStoreAppendStore(&store, incomplete);
    pbStoreAppendValue(&store, S("x"));
    EXPECT_EQ(text(Ref(pbEnvironmentRestore(store))), text(env));
}
