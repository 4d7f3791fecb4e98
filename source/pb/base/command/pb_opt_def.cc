#include "pb/base/command/pb_opt_def.h"
#include <algorithm>
#include <map>
#include "pb/base/text/pb_string.h"
#include "pb/object/pb_record.h"

New<PbString> pbOptFlagsToString(int64_t flags) {
    static constexpr const char* names[] = {"ARGUMENT", "IGNORE", "ONCE", "NO_ABBREV"};
    std::string text;
    for (size_t bit = 0; bit < std::size(names); ++bit) {
        if (!(flags >> bit & 1)) continue;
        if (!text.empty()) text += '|';
        text += names[bit];
    }
    return pb::string(text);
}

struct PbOptDef : pb::Object<PbOptDef, pb___sort_PB_OPT_DEF> {
    std::map<int64_t, int64_t> flagsForId;
    std::map<uint32_t, int64_t> idForShortOpt;
    std::map<Ref<PbString>, int64_t> idForLongOpt;
    int64_t argOnly = -7;  // what pbOptSeqNext returns for an argument that is not allowed
    bool reorder = false;
    bool stringize = false;
};

PB_DEFINE_TYPE(PbOptDef, pbOptDef, pb, PB_OPT_DEF);
PB_FIELD(pbOptDef, def, ArgOnly, argOnly, argOnly, argOnly >= 0);
PB_FIELD(pbOptDef, def, Reorder, reorder, reorder);
PB_FIELD(pbOptDef, def, Stringize, stringize, stringize);

New<PbOptDef> pbOptDefCreate() { return pb::make<PbOptDef>(); }

New<PbOptDef> pbOptDefCreateFrom(PbOptDef* def) {
    PB_CHECK( def );
    return pb::make<PbOptDef>(*def);
}

template <class Map, class Key> static int64_t valueOf(const Map& map, const Key& key, int64_t otherwise) {
    auto found = map.find(key);
    return found == map.end() ? otherwise : found->second;
}

int64_t pbOptDefFlags(PbOptDef* def, int64_t id) {
    PB_CHECK( def );
    PB_CHECK( id >= 0 );
    return valueOf(def->flagsForId, id, 0);
}

void pbOptDefSetFlags(Ref<PbOptDef>* def, int64_t id, int64_t flags) {
    PB_CHECK( id >= 0 );
    PB_EDIT( def ).flagsForId[id] = flags;
}

int64_t pbOptDefShortOpt(PbOptDef* def, uint32_t opt) {
    PB_CHECK( def );
    PB_CHECK( PB_CHAR_OK( opt ) );
    return valueOf(def->idForShortOpt, opt, -1);
}

void pbOptDefSetShortOpt(Ref<PbOptDef>* def, uint32_t opt, int64_t id) {
    PB_CHECK( PB_CHAR_OK( opt ) );
    PB_CHECK( id >= 0 );
    PB_EDIT( def ).idForShortOpt[opt] = id;
}

int64_t pbOptDefLongOpt(PbOptDef* def, PbString* opt, int allowAbbreviation, int* abbreviated) {
    PB_CHECK( def );
    PB_CHECK( pbStringLength( opt ) );
    if (abbreviated) *abbreviated = false;
    int64_t id = valueOf(def->idForLongOpt, Ref(opt), -1);
    if (id != -1 || !allowAbbreviation) return id;
    auto isCandidate = [opt](const auto& row) { return pbStringBeginsWith(row.first, opt); };
    auto end = def->idForLongOpt.end();
    auto first = std::find_if(def->idForLongOpt.begin(), end, isCandidate);
    if (first == end) return -1;
    if (std::any_of(std::next(first), end, isCandidate)) return -2;
    if (abbreviated) *abbreviated = true;
    return first->second;
}

void pbOptDefSetLongOpt(Ref<PbOptDef>* def, PbString* opt, int64_t id) {
    PB_CHECK( pbStringLength( opt ) );
    PB_CHECK( id >= 0 );
    PB_EDIT( def ).idForLongOpt[opt] = id;
}

void pbOptDefSetLongOptCstr(Ref<PbOptDef>* def, const char* opt, int64_t length, int64_t id) {
    pbOptDefSetLongOpt(def, Ref(pbStringCreateFromCstr(opt, length)), id);
}

void pbOptDefSetLongOptWcstr(Ref<PbOptDef>* def, const wchar_t* opt, int64_t length, int64_t id) {
    pbOptDefSetLongOpt(def, Ref(pbStringCreateFromWcstr(opt, length)), id);
}
