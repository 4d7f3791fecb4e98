// The schemes of the IRIs that name the parties of a call. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

constexpr int64_t SIPBN_SCHEME_SIP = 0;   // "sip"
constexpr int64_t SIPBN_SCHEME_SIPS = 1;  // "sips"
constexpr int64_t SIPBN_SCHEME_TEL = 2;   // "tel"

constexpr bool SIPBN_SCHEME_OK(int64_t scheme) { return scheme >= SIPBN_SCHEME_SIP && scheme <= SIPBN_SCHEME_TEL; }

extern "C" {
void sipbn___SchemeStartup();
void sipbn___SchemeShutdown();

// The name of the constant, for stores and traces. An unknown name gives -1; an invalid value ends the process.
int64_t sipbnSchemeFromString(PbString* pbs);
New<PbString> sipbnSchemeToString(int64_t scheme);

// The token in SIP text, which is read in any letter case. Any other text gives -1; an invalid value ends the process.
int64_t sipbnSchemeTryDecode(PbString* pbs);
New<PbString> sipbnSchemeEncode(int64_t scheme);

// The scheme that the text of an IRI begins with; -1 when it has none or another one.
int64_t sipbnSchemeFromIri(PbString* iri);
}
