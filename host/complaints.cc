#include "complaints.h"
#include <algorithm>
#include <cstdio>
#include <functional>
#include "cry/cry.h"
#include "cs/cs.h"
#include "in/in.h"
#include "pb/pb.h"

// An empty store when there is none.
static Ref<PbStore> partOf(PbStore* store, PbString* address) { return pb::orEmpty(pbStoreStore(store, address)); }

static Ref<PbStore> partOf(PbStore* store, const char* key) { return partOf(store, Ref(pb::string(key))); }

static Ref<PbStore> listOf(PbStore* entry) {
    Ref<PbStore> list = pbStoreCreateArray();
    pbStoreAppendStore(&list, entry);
    return list;
}

namespace {
// Settings that were given to an object or a module, and what became of them.
struct Settings {
    Ref<PbStore> given;
    Ref<PbStore> kept;
    Ref<PbStore> withDefaults;  // what is kept, and the defaults of all that is not

    // What their owner would keep if it got these in place of the given ones.
    std::function<Ref<PbStore>(PbStore* others)> keptOf = [](PbStore*) { return pbStoreCreate(); };

    // Whether a member is a store in a list. A list may have thousands, so each is judged without the others.
    bool isEntry(int64_t idx) const {
        return pbStoreHints(given) & PB_STORE_HINT_ARRAY && pbStoreHasStoreAt(given, idx);
    }

    // A member without effect was not understood, or says what holds anyway.
    bool hasEffect(int64_t idx) const {
        Ref<PbStore> all = isEntry(idx) ? listOf(Ref(pbStoreStoreAt(given, idx))) : given;
        Ref<PbStore> others = all;
        pbStoreDelAt(&others, isEntry(idx) ? 0 : idx);
        return !pbStoreEquals(keptOf(others), keptOf(all));
    }

    // The settings in a member that is a store. They must not outlive these.
    Settings inner(int64_t idx, PbString* address) const {
        auto keptOfInner = [this, idx](PbStore* others) {
            Ref<PbStore> outer = given;
            if (isEntry(idx)) outer = listOf(others);
            else pbStoreSetStoreAt(&outer, idx, others);
            return keptOf(outer);
        };
        return {pbStoreStoreAt(given, idx), partOf(kept, address), partOf(withDefaults, address), keptOfInner};
    }
};
}  // namespace

static std::string textOf(PbStore* store) {
    return std::string(pb::bytes(Ref(pbStoreEncodeHeaderless(store, PB_STORE_ENCODING_HEADERLESS_STANDARD))));
}

// Whether a value is a spelling of the text that is kept, as TRUE is one of true, 05060 of 5060, and 0 of no flags.
static bool isSpellingOf(const std::string& kept, PbStore* given, int64_t idx) {
    int64_t number;
    bool isNumber = pbStoreValueIntAt(given, &number, idx);
    if (isNumber && (kept == std::to_string(number) || (number == 0 && kept.empty()))) return true;
    int truth;
    if (pbStoreValueBoolAt(given, &truth, idx) && kept == (truth ? "true" : "false")) return true;
    return kept == pb::text(Ref(pbStoreValueAt(given, idx)));
}

// Unknown flags are left out of those that are kept.
static bool hasFewerFlags(const std::string& kept, const std::string& given) {
    return std::ranges::count(kept, '|') < std::ranges::count(given, '|') || (kept.empty() && !given.empty());
}

// These two return whether the member at idx was taken. What became of it stands at the address.
static bool isValueTaken(const Settings& settings, int64_t idx, PbString* address) {
    Ref<PbString> keptValue = pbStoreValue(settings.withDefaults, address);
    if (!keptValue) return settings.hasEffect(idx);
    std::string kept = pb::text(keptValue);
    if (isSpellingOf(kept, settings.given, idx)) return true;
    return settings.hasEffect(idx) && !hasFewerFlags(kept, pb::text(Ref(pbStoreValueAt(settings.given, idx))));
}

static bool isPartTaken(const Settings& settings, int64_t idx, PbString* address, bool isList) {
    Ref<PbStore> part = pbStoreStoreAt(settings.given, idx);
    Ref<PbStore> kept = pbStoreStore(settings.kept, address);
    bool isSame = kept && (!isList || textOf(kept) == textOf(part));
    return isSame || pbStoreLength(part) == 0 || settings.hasEffect(idx);
}

// This and the functions below return whether all was taken. The prefix names the stores above the settings.
static bool complainOfSettings(const std::string& owner, const std::string& prefix, const Settings& settings) {
    bool isAllTaken = true;
    bool isList = pbStoreHints(settings.given) & PB_STORE_HINT_ARRAY;
    int64_t keptIdx = 0;  // an entry that is dropped leaves no gap in a list
    for (int64_t i = 0; i < pbStoreLength(settings.given); ++i) {
        Ref<PbString> address = pbStoreAddressAt(settings.given, i);
        std::string name = prefix + pb::text(address);
        if (isList && keptIdx < pbStoreLength(settings.kept)) address = pbStoreAddressAt(settings.kept, keptIdx);

        bool isPart = pbStoreHasStoreAt(settings.given, i);
        if (isPart ? isPartTaken(settings, i, address, isList) : isValueTaken(settings, i, address)) {
            ++keptIdx;
            if (isPart && pbStoreHasStore(settings.kept, address))
                isAllTaken &= complainOfSettings(owner, name + '.', settings.inner(i, address));
            continue;
        }
        isAllTaken = false;
        // The kept value is a default or a part of the flags, and so never a secret.
        Ref<PbString> value = isPart || isList ? nullptr : pbStoreValue(settings.kept, address);
        std::string fate = value && pbStringLength(value) ? "taken as " + pb::text(value) : "dropped";
        fprintf(stderr, "%s: setting %s is %s\n", owner.c_str(), name.c_str(), fate.c_str());
    }
    return isAllTaken;
}

static bool complainOfModule(PbString* address, PbStore* optionalEntry, PbStore* applied) {
    std::string name = pb::text(address);
    if (!optionalEntry || !pbModuleNameOk(address)) {
        fprintf(stderr, "module %s has no valid entry: it is dropped\n", name.c_str());
        return false;
    }
    if (!pbRuntimeModule(address)) {
        fprintf(stderr, "module %s is not loaded: its settings are kept\n", name.c_str());
        return true;
    }
    Ref<PbStore> entry = optionalEntry;
    for (const char* fact : {"version", "info"}) pbStoreDelCstr(&entry, fact, -1);
    return complainOfSettings("module " + name, "", {entry, applied, applied});
}

// An X.509 stack keeps a trusted name that it can't read, since without any name it would let everybody in.
static bool complainOfTrustedNames(const std::string& owner, PbObj* object) {
    if (pbObjSort(object) != cryX509StackSort()) return true;
    Ref<CryX509Sans> names = cryX509StackOptionsTrustedSans(Ref(cryX509StackOptions(cryX509StackFrom(object))));
    bool isAllTaken = pbStoreLength(Ref(cryX509SansStore(names))) == cryX509SansLength(names);
    if (!isAllTaken) fprintf(stderr, "%s: a name in trustedSans can't be read, and lets nobody in\n", owner.c_str());
    return isAllTaken;
}

// They are kept as they are.
static void complainOfUselessFilterEntries(const std::string& owner, PbObj* object) {
    if (pbObjSort(object) != inFilterSort()) return;
    Ref<InFilterOptions> opt = inFilterOptions(inFilterFrom(object));
    for (InFilterEntry* entry : pb::elements<InFilterEntry>(inFilterOptionsEntriesVector(opt))) {
        Ref<PbString> host = inFilterEntryHost(entry);
        int64_t flags = inFilterEntryFlags(entry);
        bool isAddress = flags & IN_FILTER_ENTRY_FLAG_ADDRESS && Ref(inAddressTryCreateFromString(host));
        bool isLookedUp = flags & ~IN_FILTER_ENTRY_FLAG_ADDRESS && inFilterOptionsHasStackName(opt);
        if (!isAddress && !isLookedUp)
            fprintf(stderr, "%s: the entry for %s admits nobody\n", owner.c_str(), pb::text(host).c_str());
    }
}

static bool complainOfObject(PbString* address, PbStore* optionalEntry, PbStore* applied) {
    std::string name = pb::text(address);
    Ref<PbObj> object = csObjectRecordNameOk(address) ? csObjectTableLookupObjectByName(address) : nullptr;
    Ref<PbString> sortName = optionalEntry ? pbStoreValueCstr(optionalEntry, "sort", -1) : nullptr;
    bool isValid = object && optionalEntry && (sortName || pbStoreLength(optionalEntry) == 0);
    if (!isValid) {
        fprintf(stderr, "object %s has no valid entry: it is dropped\n", name.c_str());
        return false;
    }
    if (cs___ObjectIsFallback(object)) {
        fprintf(stderr, "object %s can't be made: its settings are kept\n", name.c_str());
        return true;
    }
    if (!sortName) return true;  // an empty entry leaves the object as it is

    Ref<PbStore> entry = optionalEntry;
    pbStoreDelCstr(&entry, "sort", -1);
    if (pbStoreHasStoreCstr(entry, "config", -1)) pbStoreDelCstr(&entry, "config", -1);
    bool isEntryTaken = complainOfSettings("object " + name, "", {entry, applied, applied});

    PbSort* sort = pbObjSort(object);
    Ref<PbStore> given = cs___ObjectUnwrapConfig(sortName, partOf(optionalEntry, "config"));
    auto keptOf = [sort](PbStore* others) { return csSortNormalizeConfig(sort, others, PB_FALSE, PB_TRUE); };
    Settings settings = {given, csObjectConfig(object, PB_FALSE, PB_TRUE), csObjectConfig(object, PB_TRUE, PB_TRUE),
                         keptOf};
    bool areSettingsTaken = complainOfSettings("object " + name, "", settings);
    bool areNamesTaken = complainOfTrustedNames("object " + name, object);
    complainOfUselessFilterEntries("object " + name, object);
    return isEntryTaken && areSettingsTaken && areNamesTaken;
}

bool complainOfWhatIsNotApplied(PbStore* config) {
    Ref<PbStore> applied = csConfigConfig(nullptr);
    Ref<PbStore> modules = partOf(applied, "modules");
    Ref<PbStore> objects = partOf(applied, "objects");
    bool isAllTaken = true;
    for (const auto& section : pb::members(config)) {
        std::string name = pb::text(section.address);
        if (name == "info" || name == "sorts") continue;  // facts of the run that wrote the file
        if (section.store && (name == "modules" || name == "objects")) continue;
        fprintf(stderr, "section %s is dropped\n", name.c_str());
        isAllTaken = false;
    }
    for (const auto& module : pb::members(partOf(config, "modules")))
        isAllTaken &= complainOfModule(module.address, module.store, partOf(modules, module.address));
    for (const auto& object : pb::members(partOf(config, "objects")))
        isAllTaken &= complainOfObject(object.address, object.store, partOf(objects, object.address));
    return isAllTaken;
}
