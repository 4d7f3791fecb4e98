/*
 * Checks how old configuration stores are brought up to date and how single objects and module
 * versions are read from and written to such a store. Text goes through store() into a CsUpdate,
 * and the result is compared as the text that shown() prints. The first two tests run the table of
 * registered backends by csUpdateTableUpdate. The last two use the accessors of CsUpdate and
 * CsUpdateObject directly and run no backend.
 */
#include "cs/cs.h"
#include "support/probe.h"
#include "support/values.h"

// The update takes the address of the reference because it may put another object there, so the
// current store has to be read from upd after the call.
static std::string updated(const char* config) {
    Ref<CsUpdate> upd = csUpdateCreate(store(config));
    csUpdateTableUpdate(&upd);
    return shown(Ref(csUpdateCurrent(upd)));
}

TEST(UpdateTable, BringsOldConfigurationsToThePresentForm) {
    const std::string version = "modules { cs { version \"5.0\"; }; }";

    // What the update can't interpret must come through as it was: confg and visible maybe stay
    // beside the added config {} and protected false. A preset ab-cd-lzß must give ABCD00SS: the
    // hyphens go, letters become capitals, lz turns into 00 and ß into SS. An objectInformationId
    // that is already there, even an empty store, keeps the preset where it is.
    const struct {
        std::string given, expected;
    } cases[] = {
        {"", version},
        {"modules { cs { version 5.0; config { a 1; }; }; }; objects { x { sort CS_STUB; metaData {}; }; }",
         "modules { cs { version 5.0; config { a 1; }; }; }; objects { x { sort CS_STUB; metaData {}; }; }"},
        // An object that was switched off lies in a stub.
        {"objects { x { sort CS_STUB; comment outer; trMark TRUE; config { type CS_STUB_CONTAINER_TYPE_DISABLED_OBJECT;"
         "content { sort IN_STACK; comment inner; config { a 1; }; }; }; }; }",
         version + "; objects { x { sort CS_WRAPPED; comment inner; metaData {}; protected false; visible true;"
                   "trMark TRUE; config { sort IN_STACK; mode CS_WRAPPED_MODE_DISABLED; config { a 1; }; }; }; }"},
        {"objects { x { sort CS_STUB; config { type other; content { sort A; }; }; }; }",
         version + "; objects { x { sort CS_STUB; config { type other; content { sort A; }; }; }; }"},
        {"modules { cs { version 1.0; }; }; objects { x { sort CS_STUB; config {"
         "type CS_STUB_CONTAINER_TYPE_DISABLED_OBJECT; content { sort A; }; }; }; }",
         version + "; objects { x { sort CS_STUB; config {"
                   "type CS_STUB_CONTAINER_TYPE_DISABLED_OBJECT; content { sort A; }; }; }; }"},
        // The preset of an object's wizard is an identifier now. What nobody understands stays.
        {"objects { x { sort A; confg { a 1; }; visible maybe; comment {};"
         "metaData { marovex { orbaWizard { preset a; }; }; }; }; }",
         version + "; objects { x { sort A; confg { a 1; }; visible maybe; comment {}; config {}; protected false;"
                   "metaData { marovex { orbaWizard {}; objectInformationId A; }; }; }; }"},
        {"objects { x { sort A; metaData { other 1; marovex { orbaWizard { preset ab-cd-lz\xC3\x9F; }; }; }; }; }",
         version + "; objects { x { sort A; config {}; protected false; visible true; metaData { other 1;"
                   "marovex { orbaWizard {}; objectInformationId ABCD00SS; }; }; }; }"},
        {"objects { x { sort A; metaData { marovex { objectInformationId {}; orbaWizard { preset a; }; }; }; }; }",
         version + "; objects { x { sort A; metaData { marovex { objectInformationId {}; orbaWizard { preset a; }; }; "
                   "}; }; }"},
    };

    // The expected text is parsed and printed too, so its spacing and semicolons needn't match the
    // layout of shown().
    for (const auto& [given, expected] : cases) EXPECT_EQ(updated(given.c_str()), shown(store(expected))) << given;
}

TEST(UpdateTable, RunsInTheOrderOfDatesAndOfRegistration) {
    // Static, so that note can reach it without a capture and still convert to a plain function
    // pointer.
    static std::string ran;
    ran.clear();
    // Also replaces the store by an empty one, which is why the update of "a 1" comes out empty
    // below.
    auto note = [](PbObj* userData, Ref<CsUpdate>* update) {
        ran += pb::text(pbStringFrom(userData));
        csUpdateSetCurrent(update, Ref(pbStoreCreate()));
    };
    std::vector<Ref<CsUpdateBackend>> backends;
    // Dates decide first: d of 1999, then b of 1 January 2030. Then a and c, which share a date,
    // follow in the order of their registration, which makes dbac.
    for (auto [name, date] : std::initializer_list<std::pair<const char*, const char*>>{
             {"a", "2030-01-02"}, {"b", "2030-01-01"}, {"c", "2030-01-02"}, {"d", "1999-12-31"}})
        backends.push_back(csUpdateBackendCreateCstr(date, -1, note, pbStringObj(text(name))));
    EXPECT_EQ(updated("a 1"), "");
    EXPECT_EQ(ran, "dbac");
    // Dropping this reference takes b out of the table, so the second run appends only dac.
    backends[1] = nullptr;
    updated("");
    EXPECT_EQ(ran, "dbacdac");
    EXPECT_DEATH(isNull(csUpdateBackendCreateWcstr(L"2024-01-32", -1, note, nullptr)), "pbt");
}

TEST(Update, ReadsAndWritesObjectsAndVersions) {
    // A second reference to the same object. The setters get &upd and must leave this one
    // unchanged, which the check of empty near the end proves.
    Ref<CsUpdate> upd = csUpdateCreate(Ref(pbStoreCreate())), empty = upd;
    Ref<PbString> name = text("x"), module = text("in");
    Ref<CsUpdateObject> uo = csUpdateObjectCreate(text("CS_STUB"));
    csUpdateObjectSetWrappedMode(&uo, CS_WRAPPED_MODE_DISABLED_HERE);
    csUpdateObjectSetVisible(&uo, PB_FALSE);
    csUpdateObjectSetComment(&uo, text("why"));
    csUpdateObjectSetConfig(&uo, store("a 1"));
    csUpdateSetObject(&upd, name, uo);
    Ref<CsUpdateObject> read = csUpdateObject(upd, name);
    EXPECT_EQ(shown(Ref(csUpdateObjectStore(read))), shown(Ref(csUpdateObjectStore(uo))));
    EXPECT_EQ(csUpdateObjectWrappedMode(read), CS_WRAPPED_MODE_DISABLED_HERE);
    // The object is wrapped by now, but must still be found under the sort it was created with and
    // not under that of the wrapper.
    EXPECT_EQ(csUpdateObjectsLength(Ref(csUpdateObjectsBySort(upd, csStubSort()))), 1);
    EXPECT_EQ(csUpdateObjectsLength(Ref(csUpdateObjectsBySort(upd, csWrappedSort()))), 0);

    csUpdateSetModuleVersionByName(&upd, module, Ref(pbModuleVersionTryCreateFromCstr("4#2.1", -1)));
    EXPECT_EQ(pb::text(Ref(pbModuleVersionToString(Ref(csUpdateModuleVersionByName(upd, module))))), "4#2.1");
    // After both removals the store must be wholly empty, with no empty group for modules or
    // objects left in it.
    csUpdateDelModuleVersionByName(&upd, module);
    csUpdateDelObject(&upd, name);
    EXPECT_EQ(shown(Ref(csUpdateCurrent(upd))), "");
    EXPECT_EQ(shown(Ref(csUpdateCurrent(empty))), "");
    EXPECT_DEATH(csUpdateObjectSetWrappedMode(&uo, 3), "CS_WRAPPED_MODE_OK\\( wm \\)");
}

TEST(Update, LeavesOutWhatItCantRead) {
    // An unreadable mode only falls back, but a wrapped object without an inner sort is no object
    // at all. A mode may also be given as a number. As -1 already stands for an object that isn't
    // wrapped, -2 is free to mean none.
    const std::pair<const char*, int64_t> entries[] = {
        // and the wrapped mode, or -2 for no object
        {"x { sort A; }", -1},
        {"x { sort CS_WRAPPED; config { sort A; mode nonsense; }; }", CS_WRAPPED_MODE_FALLBACK},
        {"x { sort CS_WRAPPED; config { sort A; mode 2; }; }", CS_WRAPPED_MODE_DISABLED_HERE},
        {"x { sort CS_WRAPPED; config { mode 2; }; }", -2},
        {"x { sort CS_WRAPPED; }", -2},
        {"x { sort lower; }", -2},
        {"x { config { a 1; }; }", -2},
        {"x text", -2},
    };
    for (auto [entry, mode] : entries) {
        Ref<CsUpdate> upd =
            csUpdateCreate(store("modules { in { version {}; }; }; objects { " + std::string(entry) + "; }"));
        Ref<CsUpdateObject> uo = csUpdateObject(upd, text("x"));
        EXPECT_EQ(uo ? csUpdateObjectWrappedMode(uo) : -2, mode) << entry;
        // The comparison with nullptr counts as 1 or 0, so the collection must leave out the same
        // entries as the lookup by name.
        EXPECT_EQ(csUpdateObjectsLength(Ref(csUpdateObjects(upd))), uo != nullptr) << entry;
        // The version is an empty store here instead of a value, and must read as none.
        EXPECT_TRUE(isNull(csUpdateModuleVersionByName(upd, text("in"))));
    }
}
