/*
 * Checks that environment variables are found whatever the case of their names, and that they
 * survive conversion to string vectors and stores. Most results are compared through listed(),
 * which shows the spelling of the names and their order too. Like dictionaries, environments are
 * shared until one holder changes its own.
 */
#include <gtest/gtest.h>
#include "pb/pb.h"
#include "support/values.h"

static void set(Ref<PbEnvironment>& env, const char* name, const char* value) {
    pbEnvironmentSetVariableCstr(&env, name, -1, text(value));
}

// All variables, in order.
static std::string listed(PbEnvironment* env) {
    std::string all;
    for (int64_t idx = 0; idx < pbEnvironmentVariablesLength(env); ++idx)
        all += pb::text(Ref(pbEnvironmentVariableNameAt(env, idx))) + "=" +
               pb::text(Ref(pbEnvironmentVariableValueAt(env, idx))) + ";";
    return all;
}

TEST(Environment, NamesHaveNoCase) {
    Ref<PbEnvironment> env = pbEnvironmentCreate();
    set(env, "stra\u00dfe", "1");
    set(env, "Path", "2");
    EXPECT_EQ(pb::text(Ref(pbEnvironmentVariableCstr(env, "PATH", -1))), "2");
    EXPECT_FALSE(Ref(pbEnvironmentVariableCstr(env, "PAT", -1)));
    Ref<PbEnvironment> shared = env;
    set(env, "PATH", "3");
    set(env, "STRASSE", "4");
    // Setting an equal name replaces its spelling along with its value. Case folding turns the
    // sharp s into "ss", so "STRASSE" replaces the first variable instead of adding a third.
    EXPECT_EQ(listed(env), "PATH=3;STRASSE=4;");
    pbEnvironmentSetVariableValueAt(&env, 0, text("5"));
    pbEnvironmentDelVariableCstr(&env, "strasse", -1);
    pbEnvironmentDelVariableCstr(&env, "none", -1);
    EXPECT_EQ(listed(env), "PATH=5;");
    EXPECT_EQ(listed(shared), "Path=2;stra\u00dfe=1;");
    EXPECT_DEATH(pbEnvironmentDelVariableAt(&env, 1), "idx < ");
}

TEST(Environment, TakesVariablesOfAnother) {
    Ref<PbEnvironment> env = pbEnvironmentCreate();
    Ref<PbEnvironment> source = pbEnvironmentCreate();
    set(env, "a", "1");
    set(env, "b", "2");
    set(source, "A", "3");
    set(source, "c", "4");
    Ref<PbEnvironment> all = env;
    pbEnvironmentInclude(&all, source);
    pbEnvironmentInclude(&all, all);
    EXPECT_EQ(listed(all), "A=3;b=2;c=4;");
    // A copied variable takes its value from the source but its spelling from the call, hence "C".
    // The source has no "B", so copying it deletes b.
    for (const char* name : {"a", "B", "C"}) pbEnvironmentCopyVariableCstr(&env, source, name, -1);
    EXPECT_EQ(listed(env), "a=3;C=4;");
}

TEST(Environment, FromAndToOtherForms) {
    Ref<PbVector> vec = pbVectorCreate();
    for (const char* entry : {"A=0", "b=2=3", "junk", " KEY = x ", "a=1"}) pbVectorAppendString(&vec, text(entry));
    Ref<PbEnvironment> env = pbEnvironmentConvertFromStringVector(vec);
    // An entry is split at its first "=", so b gets "2=3". Names are trimmed and values are not,
    // an entry without "=" is dropped, and the later a=1 replaces A=0.
    EXPECT_EQ(listed(env), "a=1;b=2=3;KEY= x ;");
    EXPECT_EQ(listed(Ref(pbEnvironmentConvertFromStringVector(Ref(pbEnvironmentConvertToStringVector(env))))),
              listed(env));

    Ref<PbStore> store = pbEnvironmentStore(env);
    Ref<PbStore> incomplete = pbStoreCreate();
    pbStoreSetValueCstr(&incomplete, "name", -1, text("x"));
    pbStoreAppendStore(&store, incomplete);
    pbStoreAppendValue(&store, text("x"));
    // The two appended entries, a store with no value and a plain text, are passed over.
    EXPECT_EQ(listed(Ref(pbEnvironmentRestore(store))), listed(env));
}
