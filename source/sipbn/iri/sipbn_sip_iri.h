// A "sip" or "sips" IRI (RFC 3261, with the characters of RFC 3987), taken apart:
//     scheme:user:password@host:port;parameters?headers
//
// A value: any thread may read it, and a setter first copies an IRI that others hold too. An absent text is null and an
// absent number -1. A null argument, and a value that fails the test named at its setter, end the process. Two IRIs are
// equal when all their fields are; the letter case of the host and a default port count.
#pragma once
#include "sipbn/word/sipbn_cpc.h"
#include "sipbn/word/sipbn_method.h"
#include "sipbn/word/sipbn_opaque.h"
#include "sipbn/word/sipbn_scheme.h"
#include "sipbn/word/sipbn_transport.h"
#include "sipbn/word/sipbn_user.h"

struct PbVector;
struct SipbnTrunkGroupParameters;
struct SipsnMessageHeader;

extern "C" {
PB_TYPE(SipbnSipIri, sipbnSipIri, sipbn, SIPBN_SIP_IRI);

// The scheme is SIPBN_SCHEME_SIP or SIPBN_SCHEME_SIPS, and the host passes sipsnHostOk.
New<SipbnSipIri> sipbnSipIriCreate(int64_t scheme, PbString* host);
New<SipbnSipIri> sipbnSipIriCreateFrom(SipbnSipIri* source);

// Takes any text, and gives null unless all of it is a SIP or SIPS IRI whose user is UTF-8. What decodes passes
// sipsnIriOk. Left out of the result are: a known parameter with an unknown value, a password that is not UTF-8, and a
// header that no message could hold.
New<SipbnSipIri> sipbnSipIriTryDecode(PbString* pbs);

// The same without user and password, for those who only ask where the IRI leads. They may have any bytes there.
New<SipbnSipIri> sipbn___SipIriTryDecodeWithoutUser(PbString* pbs);

// Writes the known parameters in the order in which they stand below, then the others, then the headers in the order of
// their names. The trunk group parameters go behind the user. Without a user, neither they nor the password are
// written.
New<PbString> sipbnSipIriEncode(SipbnSipIri* iri);
New<PbString> sipbnSipIriEncodeWithTrunkGroupParameters(SipbnSipIri* iri,
                                                        SipbnTrunkGroupParameters* trunkGroupParameters);

int64_t sipbnSipIriScheme(SipbnSipIri* iri);
void sipbnSipIriSetScheme(Ref<SipbnSipIri>* iri, int64_t scheme);

// User and password are plain text, without escapes, and never empty.
int sipbnSipIriUserOk(PbString* user);
New<PbString> sipbnSipIriUser(SipbnSipIri* iri);
int sipbnSipIriHasUser(SipbnSipIri* iri);
void sipbnSipIriSetUser(Ref<SipbnSipIri>* iri, PbString* user);
void sipbnSipIriDelUser(Ref<SipbnSipIri>* iri);
New<PbString> sipbnSipIriPassword(SipbnSipIri* iri);
int sipbnSipIriHasPassword(SipbnSipIri* iri);
void sipbnSipIriSetPassword(Ref<SipbnSipIri>* iri, PbString* password);
void sipbnSipIriDelPassword(Ref<SipbnSipIri>* iri);

New<PbString> sipbnSipIriHost(SipbnSipIri* iri);
void sipbnSipIriSetHost(Ref<SipbnSipIri>* iri, PbString* host);  // sipsnHostOk
int64_t sipbnSipIriPort(SipbnSipIri* iri);
int sipbnSipIriHasPort(SipbnSipIri* iri);
void sipbnSipIriSetPort(Ref<SipbnSipIri>* iri, int64_t port);  // sipsnPortOk
void sipbnSipIriDelPort(Ref<SipbnSipIri>* iri);

// Parameters whose value is a SIPBN_TRANSPORT_*, SIPBN_USER_*, SIPBN_CPC_*, SIPBN_OPAQUE_* or SIPBN_METHOD_* constant.
int64_t sipbnSipIriTransportParameter(SipbnSipIri* iri);
int sipbnSipIriHasTransportParameter(SipbnSipIri* iri);
void sipbnSipIriSetTransportParameter(Ref<SipbnSipIri>* iri, int64_t transport);
void sipbnSipIriDelTransportParameter(Ref<SipbnSipIri>* iri);
int64_t sipbnSipIriUserParameter(SipbnSipIri* iri);
int sipbnSipIriHasUserParameter(SipbnSipIri* iri);
void sipbnSipIriSetUserParameter(Ref<SipbnSipIri>* iri, int64_t user);
void sipbnSipIriDelUserParameter(Ref<SipbnSipIri>* iri);
int64_t sipbnSipIriCpcParameter(SipbnSipIri* iri);
int sipbnSipIriHasCpcParameter(SipbnSipIri* iri);
void sipbnSipIriSetCpcParameter(Ref<SipbnSipIri>* iri, int64_t cpc);
void sipbnSipIriDelCpcParameter(Ref<SipbnSipIri>* iri);
int64_t sipbnSipIriOpaqueParameter(SipbnSipIri* iri);
int sipbnSipIriHasOpaqueParameter(SipbnSipIri* iri);
void sipbnSipIriSetOpaqueParameter(Ref<SipbnSipIri>* iri, int64_t opaque);
void sipbnSipIriDelOpaqueParameter(Ref<SipbnSipIri>* iri);
int64_t sipbnSipIriMethodParameter(SipbnSipIri* iri);
int sipbnSipIriHasMethodParameter(SipbnSipIri* iri);
void sipbnSipIriSetMethodParameter(Ref<SipbnSipIri>* iri, int64_t method);
void sipbnSipIriDelMethodParameter(Ref<SipbnSipIri>* iri);

// Any ttl is held and compared, but only one that passes sipsnTtlOk counts as present and is written.
int64_t sipbnSipIriTtlParameter(SipbnSipIri* iri);
int sipbnSipIriHasTtlParameter(SipbnSipIri* iri);
void sipbnSipIriSetTtlParameter(Ref<SipbnSipIri>* iri, int64_t ttl);
void sipbnSipIriDelTtlParameter(Ref<SipbnSipIri>* iri);

New<PbString> sipbnSipIriMaddrParameter(SipbnSipIri* iri);
int sipbnSipIriHasMaddrParameter(SipbnSipIri* iri);
void sipbnSipIriSetMaddrParameter(Ref<SipbnSipIri>* iri, PbString* maddr);  // sipsnHostOk
void sipbnSipIriDelMaddrParameter(Ref<SipbnSipIri>* iri);

// Parameters without a value.
int sipbnSipIriHasLrParameter(SipbnSipIri* iri);
void sipbnSipIriSetLrParameter(Ref<SipbnSipIri>* iri, int lr);
int sipbnSipIriHasBncParameter(SipbnSipIri* iri);
void sipbnSipIriSetBncParameter(Ref<SipbnSipIri>* iri, int bnc);
int sipbnSipIriHasSgParameter(SipbnSipIri* iri);
void sipbnSipIriSetSgParameter(Ref<SipbnSipIri>* iri, int sg);

// All other parameters of a decoded IRI are kept as they were written.
int sipbnSipIriHasOtherParameters(SipbnSipIri* iri);
void sipbnSipIriDelOtherParameters(Ref<SipbnSipIri>* iri);

// The headers behind "?", one object for each name. Any spelling of a name finds its header.
New<SipsnMessageHeader> sipbnSipIriHeader(SipbnSipIri* iri, PbString* name);
New<SipsnMessageHeader> sipbnSipIriHeaderCstr(SipbnSipIri* iri, const char* name, int64_t length);
New<SipsnMessageHeader> sipbnSipIriHeaderWcstr(SipbnSipIri* iri, const wchar_t* name, int64_t length);
int sipbnSipIriHasHeader(SipbnSipIri* iri, PbString* name);
int sipbnSipIriHasHeaderCstr(SipbnSipIri* iri, const char* name, int64_t length);
int sipbnSipIriHasHeaderWcstr(SipbnSipIri* iri, const wchar_t* name, int64_t length);
void sipbnSipIriSetHeader(Ref<SipbnSipIri>* iri, SipsnMessageHeader* header);
void sipbnSipIriDelHeader(Ref<SipbnSipIri>* iri, PbString* name);
void sipbnSipIriDelHeaderCstr(Ref<SipbnSipIri>* iri, const char* name, int64_t length);
void sipbnSipIriDelHeaderWcstr(Ref<SipbnSipIri>* iri, const wchar_t* name, int64_t length);
New<PbVector> sipbnSipIriHeadersVector(SipbnSipIri* iri);  // in the order of their names
void sipbnSipIriClearHeaders(Ref<SipbnSipIri>* iri);
}
