#include "findings.h"
#include <algorithm>
#include "cs/cs.h"
#include "in/in.h"
#include "pb/pb.h"

static Ref<PbStore> partOf(PbStore* store, const char* key) { return pb::orEmpty(pbStoreStoreCstr(store, key, -1)); }

static Ref<PbStore> partOf(PbStore* store, PbString* address) { return pb::orEmpty(pbStoreStore(store, address)); }

static bool isSortName(PbString* text) { return pbNameUpperCaseOk(text, PB_TRUE); }

// Null when no loaded module knows it.
static New<PbSort> sortOf(PbString* name) {
    Ref<CsSortRecord> record = isSortName(name) ? cs___SortTableRecordBySortName(name) : nullptr;
    return record ? cs___SortRecordPbSort(record) : nullptr;
}

// Whether the module is loaded that a sort's name begins with, such as "in" for IN_STACK.
static bool hasModule(PbString* sortName) {
    std::string text = pb::text(sortName);
    Ref<PbString> name = pb::string(text.substr(0, text.find('_')));
    pbStringToLower(&name);
    return pbModuleNameOk(name) && pbRuntimeModule(name);
}

static void noteEntriesThatAdmitNobody(const std::string& owner, InFilterOptions* opt,
                                       std::vector<std::string>& notes) {
    for (InFilterEntry* entry : pb::elements<InFilterEntry>(inFilterOptionsEntriesVector(opt))) {
        Ref<PbString> host = inFilterEntryHost(entry);
        int64_t flags = inFilterEntryFlags(entry);
        bool isAddress = flags & IN_FILTER_ENTRY_FLAG_ADDRESS && Ref(inAddressTryCreateFromString(host));
        bool isLookedUp = flags & ~IN_FILTER_ENTRY_FLAG_ADDRESS && inFilterOptionsHasStackName(opt);
        if (!isAddress && !isLookedUp) notes.push_back(owner + "the entry for " + pb::text(host) + " admits nobody");
    }
}

// Adds each text that could be an object's name, at any depth.
static void addNames(PbStore* settings, Ref<PbStore>* names) {
    for (const auto& member : pb::members(settings)) {
        if (member.store) addNames(member.store, names);
        else if (csObjectRecordNameOk(member.value)) pbStoreSetValue(names, member.value, member.value);
    }
}

// The names by which the settings of a new configuration may mean an object: those of its own, of the protected ones,
// which stay, and of what was missing before, too. Null for any name when nothing has run that a wrong one could end.
static New<PbStore> possibleNames(PbStore* objects, PbStore* formerObjects) {
    if (pbStoreLength(formerObjects) == 0) return nullptr;
    Ref<PbStore> names = pbStoreCreate();
    addNames(formerObjects, &names);
    for (const auto& former : pb::members(formerObjects)) pbStoreDel(&names, former.address);
    for (const auto& object : pb::members(objects)) pbStoreSetValue(&names, object.address, object.address);
    for (CsObjectRecord* record : pb::elements<CsObjectRecord>(csObjectTableRecordsVector())) {
        Ref<PbString> name = csObjectRecordName(record);
        if (csObjectRecordProtected(record)) pbStoreSetValue(&names, name, name);
    }
    return names;
}

namespace {
class Judge {
    PbStore* const config;
    const Ref<PbStore> formerObjects;
    const Ref<PbStore> names = possibleNames(partOf(config, "objects"), formerObjects);
    Findings findings;

    // Has the function read the store as its owner would, and adds what it did not take.
    template <class Read> void check(const std::string& owner, PbStore* store, Read read) {
        pb___StoreReadingBegin();
        cs___ObjectRecordExpectNames(names);
        read();
        cs___ObjectRecordExpectNames(nullptr);
        for (PbMessage* message : pb::elements<PbMessage>(pb___StoreReadingEnd(store)))
            add(Ref(pbMessageLocation(message)), owner + pb::text(Ref(pbMessageText(message))));
    }

    void add(PbLocation* optionalLocation, const std::string& text) {
        findings.mistakes.push_back({optionalLocation ? pbLocationLine(optionalLocation) : -1, text});
    }

    void checkSections();
    void checkModule(PbString* name, PbStore* entry);
    void checkObject(PbString* name, PbStore* entry);
    void checkSettings(const std::string& owner, PbString* sortName, PbStore* settings);
    bool isMistyped(PbString* objectName, PbString* sortName) const;

public:
    Judge(PbStore* config, PbStore* optionalFormer)
        : config(config), formerObjects(optionalFormer ? partOf(optionalFormer, "objects") : Ref(pbStoreCreate())) {}

    Findings run();
};
}  // namespace

void Judge::checkSections() {
    check("section ", config, [this] {
        for (const char* fact : {"info", "sorts"}) pbStoreHasAddressCstr(config, fact, -1);
        for (const char* list : {"modules", "objects"}) pb::restoreEach(config, list, pbStoreRetain);
    });
    bool isMissing = pbStoreLength(formerObjects) > 0 && !pbStoreHasAddressCstr(config, "objects", -1);
    if (isMissing && findings.mistakes.empty()) add(nullptr, "section objects is missing");
}

// Only module cs has settings.
void Judge::checkModule(PbString* name, PbStore* entry) {
    std::string owner = "module " + pb::text(name) + ": ";
    if (!pbModuleNameOk(name)) return add(Ref(pbStoreLocation(entry)), owner + "this is not a module's name");
    if (!pbRuntimeModule(name)) return;  // they are kept

    check(owner, entry, [&] {
        for (const char* fact : {"version", "info"}) pbStoreHasAddressCstr(entry, fact, -1);
        Ref<PbStore> settings = partOf(entry, "config");
        if (pbStoreLength(settings) == 0) return;
        bool isTaken = pbStringEqualsCstr(name, "cs", -1) && Ref(csOptionsTryRestore(settings));
        pb___StoreReadingResultCstr(entry, "config", -1, isTaken);
    });
}

void Judge::checkSettings(const std::string& owner, PbString* sortName, PbStore* settings) {
    Ref<PbSort> sort = sortOf(sortName);
    if (!sort) {
        findings.notes.push_back(owner + "it does not run, as no loaded module knows its sort " + pb::text(sortName));
        return;
    }
    check(owner, settings, [&] { Ref(csSortNormalizeConfig(sort, settings, PB_FALSE, PB_TRUE)); });
    if (sort == inFilterSort())
        noteEntriesThatAdmitNobody(owner, Ref(inFilterOptionsRestore(settings)), findings.notes);

    // An object that could not be made was stored with a wrapper around its sort and settings.
    if (sort != csWrappedSort()) return;
    Ref<CsWrappedOptions> wrapped = csWrappedOptionsRestore(settings);
    if (csWrappedOptionsMode(wrapped) == CS_WRAPPED_MODE_FALLBACK && csWrappedOptionsHasSortName(wrapped))
        checkSettings(owner, Ref(csWrappedOptionsSortName(wrapped)), Ref(csWrappedOptionsConfig(wrapped)));
}

// A sort may be unknown because its module is not loaded. It is a typing error when the object has run with a known
// one, or when the module is there, and the sort was unknown to the run that wrote the file, too.
bool Judge::isMistyped(PbString* objectName, PbString* sortName) const {
    if (Ref(sortOf(sortName))) return false;
    Ref<PbString> formerName = pbStoreValueCstr(partOf(formerObjects, objectName), "sort", -1);
    Ref<PbSort> former = formerName ? sortOf(formerName) : nullptr;
    if (former && former != csWrappedSort()) return true;
    return hasModule(sortName) && !pbStoreHasAddress(partOf(config, "sorts"), sortName);
}

void Judge::checkObject(PbString* name, PbStore* entry) {
    std::string owner = "object " + pb::text(name) + ": ";
    if (pbStoreLength(entry) == 0 && Ref(csObjectTableLookupObjectByName(name))) return;  // it stays as it is

    Ref<PbString> sortName;
    Ref<PbStore> settings = pbStoreCreate();
    check(owner, entry, [&] {
        Ref<PbString> comment;
        Ref<PbStore> metaData;
        bool flag;
        pb::take(entry, "sort", sortName, isSortName);
        if (sortName && isMistyped(name, sortName)) {
            pb___StoreReadingExplain((pb::text(sortName) + " is unknown").c_str());
            pb___StoreReadingResultCstr(entry, "sort", -1, PB_FALSE);
        }
        pb::take(entry, "comment", comment);
        for (const char* key : {"visible", "protected", "trMark"}) pb::take(entry, key, flag);
        pb::restore(entry, "metaData", metaData, pbStoreRetain);
        pb::restore(entry, "config", settings, pbStoreRetain);
    });
    if (!pbStoreHasAddressCstr(entry, "sort", -1)) add(Ref(pbStoreLocation(entry)), owner + "sort is missing");
    if (sortName && !isMistyped(name, sortName)) checkSettings(owner, sortName, settings);
}

Findings Judge::run() {
    checkSections();
    for (const auto& module : pb::members(partOf(config, "modules")))
        if (module.store) checkModule(module.address, module.store);
    for (const auto& object : pb::members(partOf(config, "objects")))
        if (object.store) checkObject(object.address, object.store);
    std::ranges::stable_sort(findings.mistakes, {}, &Findings::Mistake::line);
    return std::move(findings);
}

Findings judge(PbStore* config, PbStore* optionalFormer) { return Judge(config, optionalFormer).run(); }
