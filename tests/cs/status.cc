#include "cs/cs.h"
#include "support/probe.h"
#include "support/values.h"

TEST(StatusItem, HoldsOneValue) {
    Ref<CsStatusItem> boolean = csStatusItemCreateBool(7), integer = csStatusItemCreateInt(5);
    Ref<CsStatusItem> string = csStatusItemCreateString(text("up"));
    EXPECT_EQ(csStatusItemBoolValue(boolean), 1);
    EXPECT_EQ(csStatusItemIntValue(integer), 5);
    EXPECT_EQ(pb::text(Ref(csStatusItemStringValue(string))), "up");
    EXPECT_EQ(csStatusItemIntValue(boolean), PB_INT_MIN);
    EXPECT_FALSE(csStatusItemBoolValue(integer));
    EXPECT_FALSE(csStatusItemHasBoolValue(integer));
    EXPECT_TRUE(isNull(csStatusItemStringValue(integer)));
    EXPECT_TRUE(isNull(csStatusItemStoreValue(string)));
}

TEST(StatusItem, HasAnOrder) {
    Ref<CsStatusItem> ordered[] = {csStatusItemCreateBool(0),
                                   csStatusItemCreateBool(1),
                                   csStatusItemCreateInt(-9),
                                   csStatusItemCreateInt(2),
                                   csStatusItemCreateString(text("a")),
                                   csStatusItemCreateString(text("b")),
                                   csStatusItemCreateStore(Ref(pbStoreCreate())),
                                   csStatusItemCreateBuffer(Ref(pb::buffer({"\0\xFF", 2})))};
    for (size_t a = 0; a < std::size(ordered); ++a) {
        Ref<CsStatusItem> same = csStatusItemRestore(Ref(csStatusItemStore(ordered[a])));
        for (size_t b = 0; b < std::size(ordered); ++b)
            EXPECT_EQ(csStatusItemCompare(same, ordered[b]), a < b ? -1 : a > b) << a << ' ' << b;
    }
}

TEST(StatusItem, Store) {
    const struct {
        const char *given, *restored;  // null: no item
    } cases[] = {
        {"type 0; value TRUE", "type  \"CS_STATUS_ITEM_TYPE_BOOL\"\nvalue true\n"},
        {"type 1; value \"42\"", "type  \"CS_STATUS_ITEM_TYPE_INT\"\nvalue 42\n"},
        {"type CS_STATUS_ITEM_TYPE_STRING; value 42", "type  \"CS_STATUS_ITEM_TYPE_STRING\"\nvalue \"42\"\n"},
        {"type 3; value { a 1 }", "type  \"CS_STATUS_ITEM_TYPE_STORE\"\nvalue {\n    a 1\n}\n"},
        {"type 4; value \"AP8=\"", "type  \"CS_STATUS_ITEM_TYPE_BUFFER\"\nvalue \"AP8=\"\n"},
        {"type 0; value \"yes\"", nullptr},
        {"type 1; value \"42 apples\"", nullptr},
        {"type 2; value {}", nullptr},
        {"type 3; value \"text\"", nullptr},
        {"type 4; value \"A\"", nullptr},
        {"type 5; value 1", nullptr},
        {"type {}; value 1", nullptr},
        {"value 1", nullptr},
    };

    for (auto [given, restored] : cases) {
        Ref<CsStatusItem> item = csStatusItemRestore(store(given));
        ASSERT_EQ(item != nullptr, restored != nullptr) << given;
        if (!item) continue;
        EXPECT_EQ(shown(Ref(csStatusItemStore(item))), restored);
    }
}

TEST(StatusItems, AreValues) {
    Ref<CsStatusItems> items = csStatusItemsCreate();
    csStatusItemsSetItem(&items, text("csUp"), Ref(csStatusItemCreateBool(1)));
    Ref<CsStatusItems> before = items;
    csStatusItemsSetItem(&items, text("calls"), Ref(csStatusItemCreateInt(3)));
    csStatusItemsDelItem(&items, text("csUp"));
    EXPECT_TRUE(csStatusItemsHasItemCstr(before, "csUp", -1));
    EXPECT_FALSE(csStatusItemsHasItemWcstr(before, L"calls", -1));
    EXPECT_EQ(csStatusItemsLength(items), 1);
    EXPECT_EQ(pb::text(Ref(csStatusItemsNameAt(items, 0))), "calls");
    EXPECT_EQ(csStatusItemIntValue(Ref(csStatusItemsItemAt(items, 0))), 3);

    items = csStatusItemsRestore(store("CsUp { type 0; value true }; csUp { type 0; value true }; x { value 1 }; y 1"));
    EXPECT_TRUE(csStatusItemsEquals(items, before));
    EXPECT_EQ(shown(Ref(csStatusItemsStore(items))),
              "csUp {\n    type  \"CS_STATUS_ITEM_TYPE_BOOL\"\n    value true\n}\n");
}

TEST(Status, TellsOfEachChangeOnce) {
    Ref<CsStatus> status = cs___StatusCreate();
    Ref<CsStatusItem> item = csStatusItemCreateInt(1);
    Watch first, second, removed, third, end;
    csStatusUpdateAddSignalable(status, first);
    csStatusUpdateAddSignalable(status, removed);
    csStatusUpdateDelSignalable(status, removed);
    csStatusEndAddSignalable(status, end);
    Ref<CsStatusItems> before = csStatusItems(status);
    cs___StatusSetItem(status, text("calls"), item);
    EXPECT_TRUE(first.isTold());
    EXPECT_EQ(csStatusItemsLength(before), 0);
    EXPECT_EQ(csStatusItemsLength(Ref(csStatusItems(status))), 1);

    csStatusUpdateAddSignalable(status, second);
    EXPECT_FALSE(second.isTold());
    cs___StatusSetItem(status, text("calls"), item);
    EXPECT_TRUE(second.isTold());
    csStatusUpdateAddSignalable(status, third);
    cs___StatusDelItem(status, text("unknown"));
    EXPECT_TRUE(third.isTold());
    EXPECT_FALSE(removed.isTold());
    EXPECT_FALSE(end.isTold());
    EXPECT_FALSE(csStatusEnd(status));
}

TEST(Status, Ends) {
    Ref<CsStatus> status = cs___StatusCreate();
    Watch update, end, late;
    csStatusUpdateAddSignalable(status, update);
    csStatusEndAddSignalable(status, end);
    cs___StatusSetEnd(status);
    csStatusEndAddSignalable(status, late);
    EXPECT_TRUE(csStatusEnd(status));
    EXPECT_TRUE(update.isTold());
    EXPECT_TRUE(end.isTold());
    EXPECT_TRUE(late.isTold());
    EXPECT_DEATH(cs___StatusSetItems(status, Ref(csStatusItemsCreate())), "!pbSignalAsserted\\( stat->endSignal \\)");
}

TEST(StatusReporter, SetsItemsOfAllKinds) {
    Ref<CsStatusReporter> reporter = csStatusReporterCreate(nullptr);
    Ref<CsStatus> status = csStatusReporterStatus(reporter);
    csStatusReporterSetUp(reporter, 2);
    csStatusReporterSetItemCstrInt(reporter, "int", -1, 42);
    csStatusReporterSetItemWcstrString(reporter, L"string", 6, text("text"));
    csStatusReporterSetItemStringFormat(reporter, text("format"), text("%i"), int64_t(42));
    csStatusReporterSetItemCstrStringFormatWcstr(reporter, "wide", -1, L"%lc!", -1, "x");
    csStatusReporterSetItemWcstrStringFormatCstr(reporter, L"bytes", -1, "%i%i", 2, int64_t(1));
    csStatusReporterSetItemCstrBuffer(reporter, "gone", -1, Ref(pbBufferCreate()));
    csStatusReporterDelItemWcstr(reporter, L"gone", -1);
    EXPECT_TRUE(csStatusItemBoolValue(Ref(csStatusReporterItemCstr(reporter, "csUp", -1))));
    EXPECT_FALSE(csStatusReporterHasItem(reporter, text("gone")));
    reporter = nullptr;
    std::string values;
    Ref<CsStatusItems> items = csStatusItems(status);
    for (int64_t i = 0; i < csStatusItemsLength(items); ++i)
        values +=
            pb::text(Ref(csStatusItemsNameAt(items, i))) + '=' +
            pb::text(Ref(pbStoreValueCstr(Ref(csStatusItemStore(Ref(csStatusItemsItemAt(items, i)))), "value", -1))) +
            ' ';
    EXPECT_EQ(values, "bytes=1 csUp=true format=42 int=42 string=text wide=x! ");
    EXPECT_FALSE(csStatusEnd(status));
}

TEST(StatusReporter, RefusesOtherNames) {
    Ref<CsStatusReporter> reporter = csStatusReporterCreate(nullptr);
    EXPECT_DEATH(csStatusReporterSetItemCstrBool(reporter, "Up", -1, 1), "pbNameCamelCaseOk\\( name, PB_TRUE \\)");
    EXPECT_DEATH(csStatusReporterSetItem(reporter, text("up"), nullptr), "item");
}
