/*
 * Translates curve numbers to and from enumerant names, OpenSSL short names and NIDs, and gives
 * their display names. One table serves these directions: a number is its index, and searches scan
 * it and give -1 when nothing fits. The enumerant names are derived from the short names at
 * startup, so parsing and generating them works only between startup and shutdown.
 */
#include "cry/pkey/cry_pkey_ec_named_curve.h"
#include <openssl/objects.h>
#include <algorithm>
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_enum.h"

static constexpr struct Curve {
    const char* shortName;
    const char* displayName;
} curves[] = {

#include "cry_ec_curves.inc"  // the build makes it of data/ec_curves.txt
};

// A curve's number is its row, so rows and enumerants must also agree in order, which this count
// can't show.
static_assert(std::size(curves) == CRY_PKEY_EC_NAMED_CURVE_SM2 + 1);

static const Curve& curveAt(int64_t curve) {
    PB_CHECK( CRY_PKEY_EC_NAMED_CURVE_OK( curve ) );
    return curves[curve];
}

template <class Condition> static int64_t findCurve(Condition isIt) {
    // The distance from the start of the table is the curve's number: a match in the third row
    // gives 2.
    const Curve* found = std::ranges::find_if(curves, isIt);
    return found == std::end(curves) ? -1 : found - curves;
}

// "brainpoolP160r1" is CRY_PKEY_EC_NAMED_CURVE_BRAINPOOL_P160R1.
static New<PbString> enumerantOf(std::string shortName) {
    constexpr std::string_view family = "brainpool";
    // The enumerant has an underscore after the family, which the short name lacks:
    // "brainpoolP160r1" becomes "brainpool_P160r1" before it is put in upper case.
    if (shortName.starts_with(family)) shortName.insert(family.size(), 1, '_');
    // A hyphen can't stand in a C identifier.
    std::ranges::replace(shortName, '-', '_');
    Ref<PbString> enumerant = pb::string("CRY_PKEY_EC_NAMED_CURVE_" + shortName);
    pbStringToUpper(&enumerant);
    return enumerant;
}

// A plain pointer that owns a reference: startup stores it and shutdown drops it.
static PbEnum* enumerants;

void cry___PkeyEcNamedCurveStartup() {
    enumerants = pbEnumCreate().obj;
    for (int64_t curve = 0; curve < std::ssize(curves); ++curve)
        pbEnumSetEnumerant(pb::refOf(enumerants), Ref(enumerantOf(curves[curve].shortName)), curve);
}

void cry___PkeyEcNamedCurveShutdown() { pb::drop(enumerants); }

int64_t cryPkeyEcNamedCurveFromString(PbString* pbs) {
    PB_CHECK( pbs );
    return pbEnumParse(enumerants, pbs);
}

New<PbString> cryPkeyEcNamedCurveToString(int64_t curve) {
    PB_CHECK( CRY_PKEY_EC_NAMED_CURVE_OK( curve ) );
    return pbEnumGenerate(enumerants, curve);
}

New<PbString> cryPkeyEcNamedCurveDisplayName(int64_t curve) { return pb::string(curveAt(curve).displayName); }

int64_t cry___PkeyEcNamedCurveFromOpensslNid(int nid) {
    // OBJ_sn2nid also gives NID_undef for a name that OpenSSL doesn't know. Without this test an
    // undefined NID would match the first such curve in the table.
    if (nid == NID_undef) return -1;
    return findCurve([&](const Curve& curve) { return OBJ_sn2nid(curve.shortName) == nid; });
}

// The result is NID_undef when OpenSSL doesn't know the curve's short name.
int cry___PkeyEcNamedCurveToOpensslNid(int64_t curve) { return OBJ_sn2nid(curveAt(curve).shortName); }

int64_t cry___PkeyEcNamedCurveFromOpensslSn(PbString* shortName) {
    PB_CHECK( shortName );
    return findCurve([&](const Curve& curve) { return pbStringEqualsCstr(shortName, curve.shortName, -1); });
}

New<PbString> cry___PkeyEcNamedCurveToOpensslSn(int64_t curve) { return pb::string(curveAt(curve).shortName); }
