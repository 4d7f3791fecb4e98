#include "pb/object/pb_module_version.h"
#include "pb/base/text/pb_format.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"
#include "pb/object/pb_record.h"
#include "pb/sys/pb_int.h"

constexpr int64_t insertsPerNumber = 1000;

struct PbModuleVersion : pb::Object<PbModuleVersion, pb___sort_PB_MODULE_VERSION> {
    int64_t major;
    int64_t majorInsert;
    int64_t minor;
    int64_t minorInsert;

    PbModuleVersion(int64_t major, int64_t majorInsert, int64_t minor, int64_t minorInsert)
        : major(major), majorInsert(majorInsert), minor(minor), minorInsert(minorInsert) {}

    auto operator<=>(const PbModuleVersion&) const = default;

    New<PbString> toString() const {
        Ref<PbString> pbs = pbStringCreate();
        appendPart(&pbs, major, majorInsert);
        pbStringAppendChar(&pbs, '.');
        appendPart(&pbs, minor, minorInsert);
        return pbs;
    }

    static void appendPart(Ref<PbString>* pbs, int64_t number, int64_t insert) {
        pbStringAppendFormatCstr(pbs, "%i", -1, number);
        if (insert) pbStringAppendFormatCstr(pbs, "#%i", -1, insert);
    }
};

PB_DEFINE_TYPE(PbModuleVersion, pbModuleVersion, pb, PB_MODULE_VERSION);

New<PbModuleVersion> pbModuleVersionCreate(int64_t major, int64_t majorInsert, int64_t minor, int64_t minorInsert) {
    PB_CHECK( major >= 0 );
    PB_CHECK( majorInsert >= 0 && majorInsert <= 999 );
    PB_CHECK( minor >= 0 );
    PB_CHECK( minorInsert >= 0 && minorInsert <= 999 );
    PB_CHECK( PB_INT_MUL_OK( major, 1000 ) );
    PB_CHECK( PB_INT_ADD_OK( major * 1000, majorInsert ) );
    PB_CHECK( PB_INT_MUL_OK( minor, 1000 ) );
    PB_CHECK( PB_INT_ADD_OK( minor * 1000, minorInsert ) );
    return pb::make<PbModuleVersion>(major, majorInsert, minor, minorInsert);
}

// Reads "4" or "4#2". Returns false for all that pbModuleVersionCreate would not accept.
static bool parsePart(PbString* pbs, int64_t* number, int64_t* insert) {
    Ref<PbVector> pieces = pbStringSplitChar(pbs, '#', 2);
    if (!pb::isInt(Ref(pb::stringAt(pieces, 0)), 10, number)) return false;
    if (*number < 0 || !PB_INT_MUL_OK(*number, insertsPerNumber)) return false;

    *insert = 0;
    if (pbVectorLength(pieces) > 1 && !pb::isInt(Ref(pb::stringAt(pieces, 1)), 10, insert)) return false;
    return *insert >= 0 && *insert < insertsPerNumber && PB_INT_ADD_OK(*number * insertsPerNumber, *insert);
}

New<PbModuleVersion> pbModuleVersionTryCreateFromString(PbString* pbs) {
    PB_CHECK( pbs );
    Ref<PbVector> parts = pbStringSplitChar(pbs, '.', 2);
    if (pbVectorLength(parts) != 2) return nullptr;
    int64_t major, majorInsert;
    if (!parsePart(Ref(pb::stringAt(parts, 0)), &major, &majorInsert)) return nullptr;
    int64_t minor, minorInsert;
    if (!parsePart(Ref(pb::stringAt(parts, 1)), &minor, &minorInsert)) return nullptr;
    return pbModuleVersionCreate(major, majorInsert, minor, minorInsert);
}

New<PbModuleVersion> pbModuleVersionTryCreateFromCstr(const char* text, int64_t length) {
    return pbModuleVersionTryCreateFromString(Ref(pbStringCreateFromCstr(text, length)));
}

New<PbModuleVersion> pbModuleVersionTryCreateFromWcstr(const wchar_t* text, int64_t length) {
    return pbModuleVersionTryCreateFromString(Ref(pbStringCreateFromWcstr(text, length)));
}

PB_GET(pbModuleVersion, ver, Major, major);
PB_GET(pbModuleVersion, ver, MajorInsert, majorInsert);
PB_GET(pbModuleVersion, ver, Minor, minor);
PB_GET(pbModuleVersion, ver, MinorInsert, minorInsert);

int64_t pbModuleVersionCompatibility(PbModuleVersion* ver) {
    PB_CHECK( ver );
    return ver->major * insertsPerNumber + ver->majorInsert;
}
