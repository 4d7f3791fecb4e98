/*
 * Translates IRI schemes between number, constant name and token, and picks the scheme out of a
 * whole IRI. The IRI path ends in the same token lookup, so there too letter case is ignored:
 * "SIPS" gives 1.
 */
#include "sipbn/word/sipbn_scheme.h"
#include "iri/iri_gens.h"
#include "sipbn/word/sipbn_vocabulary.h"

// A row's position must equal its value, because encoding uses the value as an index.
static constexpr sipbn::Word words[] = {
    {PB_NAME(SIPBN_SCHEME_SIP), "sip"},
    {PB_NAME(SIPBN_SCHEME_SIPS), "sips"},
    {PB_NAME(SIPBN_SCHEME_TEL), "tel"},
};
constinit sipbn::Vocabulary sipbn::schemes(words, sipbn::LetterCase::ignored);

void sipbn___SchemeStartup() { sipbn::schemes.startup(); }

void sipbn___SchemeShutdown() { sipbn::schemes.shutdown(); }

int64_t sipbnSchemeFromString(PbString* pbs) { return sipbn::schemes.fromName(pbs); }

New<PbString> sipbnSchemeToString(int64_t scheme) {
    PB_CHECK( SIPBN_SCHEME_OK( scheme ) );
    return sipbn::schemes.name(scheme);
}

int64_t sipbnSchemeTryDecode(PbString* pbs) { return sipbn::schemes.fromToken(pbs); }

New<PbString> sipbnSchemeEncode(int64_t scheme) {
    PB_CHECK( SIPBN_SCHEME_OK( scheme ) );
    return sipbn::schemes.tokenString(scheme);
}

int64_t sipbnSchemeFromIri(PbString* iri) {
    Ref<PbString> scheme = iriGensScheme(iri);
    // Text without a scheme must stop here, as the token lookup ends the process on null.
    return scheme ? sipbnSchemeTryDecode(scheme) : -1;
}
