/*
 * Keeps the parts of a SIP or SIPS IRI in one record and provides the functions that read and
 * change them. Reading takes a plain pointer, while changing takes the address of a Ref and goes
 * through PB_EDIT. Most accessors come from macros, where a condition at the end says which values
 * are valid. Headers sit in a dictionary under their normalised names, so each lookup normalises
 * the name it is given first.
 */
#include "sipbn/iri/sipbn_sip_iri.h"
#include "pb/base/text/pb_string.h"
#include "pb/object/pb_record.h"
#include "sipbn/iri/sipbn_sip_iri_record.h"
#include "sipsn/sipsn.h"

PB_DEFINE_TYPE(SipbnSipIri, sipbnSipIri, sipbn, SIPBN_SIP_IRI);

New<SipbnSipIri> sipbnSipIriCreate(int64_t scheme, PbString* host) {
    // Scheme and host are checked before the object is made, so an IRI created here has a valid
    // one of each.
    PB_CHECK( scheme == SIPBN_SCHEME_SIP || scheme == SIPBN_SCHEME_SIPS );
    PB_CHECK( sipsnHostOk( host ) );
    Ref<SipbnSipIri> iri = pb::make<SipbnSipIri>();
    iri->scheme = scheme;
    iri->host = host;
    return iri;
}

New<SipbnSipIri> sipbnSipIriCreateFrom(SipbnSipIri* source) {
    PB_CHECK( source );
    // The record is copied as a whole, so no list of fields has to be kept up here.
    return pb::make<SipbnSipIri>(*source);
}

// An empty user is not valid, and null ends the process instead of giving 0.
int sipbnSipIriUserOk(PbString* user) {
    PB_CHECK( user );
    return pbStringLength(user) > 0;
}

PB_FIELD(sipbnSipIri, iri, Scheme, scheme, scheme, scheme == SIPBN_SCHEME_SIP || scheme == SIPBN_SCHEME_SIPS);
PB_OPTIONAL(sipbnSipIri, iri, User, user, user, sipbnSipIriUserOk( user ));
PB_OPTIONAL(sipbnSipIri, iri, Password, password, password, pbStringLength( password ));
PB_FIELD(sipbnSipIri, iri, Host, host, host, sipsnHostOk( host ));
PB_OPTIONAL(sipbnSipIri, iri, Port, port, port, sipsnPortOk( port ));

// Parameters

PB_OPTIONAL(sipbnSipIri, iri, TransportParameter, transport, transport, SIPBN_TRANSPORT_OK( transport ));
// This is the parameter written ";user=", not the user part in front of the host; hence the longer
// field name.
PB_OPTIONAL(sipbnSipIri, iri, UserParameter, userParameter, user, SIPBN_USER_OK( user ));
PB_OPTIONAL(sipbnSipIri, iri, CpcParameter, cpc, cpc, SIPBN_CPC_OK( cpc ));
PB_OPTIONAL(sipbnSipIri, iri, OpaqueParameter, opaque, opaque, SIPBN_OPAQUE_OK( opaque ));
PB_OPTIONAL(sipbnSipIri, iri, MethodParameter, method, method, SIPBN_METHOD_OK( method ));
PB_OPTIONAL(sipbnSipIri, iri, MaddrParameter, maddr, maddr, sipsnHostOk( maddr ));
PB_PRESENCE(sipbnSipIri, iri, OtherParameters, otherParameters);

PB_FIELD(sipbnSipIri, iri, TtlParameter, ttl, ttl);

int sipbnSipIriHasTtlParameter(SipbnSipIri* iri) {
    PB_CHECK( iri );
    // No separate flag exists: presence is read from the value, and the -1 that
    // sipbnSipIriDelTtlParameter stores stands for absence.
    return sipsnTtlOk(iri->ttl);
}

void sipbnSipIriDelTtlParameter(Ref<SipbnSipIri>* iri) { PB_EDIT( iri ).ttl = -1; }

// The parameters from here on are flags without a value. The getter itself is the Has function,
// and setting false removes the parameter.
PB_GET(sipbnSipIri, iri, HasLrParameter, lr);
PB_SET(sipbnSipIri, iri, LrParameter, lr, lr);
PB_GET(sipbnSipIri, iri, HasBncParameter, bnc);
PB_SET(sipbnSipIri, iri, BncParameter, bnc, bnc);
PB_GET(sipbnSipIri, iri, HasSgParameter, sg);
PB_SET(sipbnSipIri, iri, SgParameter, sg, sg);

// Headers

New<SipsnMessageHeader> sipbnSipIriHeader(SipbnSipIri* iri, PbString* name) {
    PB_CHECK( iri );
    Ref<PbString> key = sipsnMessageHeaderNameNormalize(name);
    return pb::from<SipsnMessageHeader>(pbDictStringKey(iri->headers, key));
}

New<SipsnMessageHeader> sipbnSipIriHeaderCstr(SipbnSipIri* iri, const char* name, int64_t length) {
    // The temporary Ref holds the new string until the call has returned.
    return sipbnSipIriHeader(iri, Ref(pbStringCreateFromCstr(name, length)));
}

New<SipsnMessageHeader> sipbnSipIriHeaderWcstr(SipbnSipIri* iri, const wchar_t* name, int64_t length) {
    return sipbnSipIriHeader(iri, Ref(pbStringCreateFromWcstr(name, length)));
}

int sipbnSipIriHasHeader(SipbnSipIri* iri, PbString* name) {
    PB_CHECK( iri );
    return pbDictHasStringKey(iri->headers, Ref(sipsnMessageHeaderNameNormalize(name)));
}

int sipbnSipIriHasHeaderCstr(SipbnSipIri* iri, const char* name, int64_t length) {
    return sipbnSipIriHasHeader(iri, Ref(pbStringCreateFromCstr(name, length)));
}

int sipbnSipIriHasHeaderWcstr(SipbnSipIri* iri, const wchar_t* name, int64_t length) {
    return sipbnSipIriHasHeader(iri, Ref(pbStringCreateFromWcstr(name, length)));
}

void sipbnSipIriSetHeader(Ref<SipbnSipIri>* iri, SipsnMessageHeader* header) {
    PB_CHECK( header );
    // The key is the name as the header gives it. Lookups and deletions find the entry only if
    // that is the same form sipsnMessageHeaderNameNormalize produces.
    pbDictSetStringKey(&PB_EDIT( iri ).headers, Ref(sipsnMessageHeaderName(header)), sipsnMessageHeaderObj(header));
}

void sipbnSipIriDelHeader(Ref<SipbnSipIri>* iri, PbString* name) {
    pbDictDelStringKey(&PB_EDIT( iri ).headers, Ref(sipsnMessageHeaderNameNormalize(name)));
}

void sipbnSipIriDelHeaderCstr(Ref<SipbnSipIri>* iri, const char* name, int64_t length) {
    sipbnSipIriDelHeader(iri, Ref(pbStringCreateFromCstr(name, length)));
}

void sipbnSipIriDelHeaderWcstr(Ref<SipbnSipIri>* iri, const wchar_t* name, int64_t length) {
    sipbnSipIriDelHeader(iri, Ref(pbStringCreateFromWcstr(name, length)));
}

New<PbVector> sipbnSipIriHeadersVector(SipbnSipIri* iri) {
    PB_CHECK( iri );
    // The keys can be left out, as each header carries its own name.
    return pbDictValuesVector(iri->headers);
}

void sipbnSipIriClearHeaders(Ref<SipbnSipIri>* iri) { pbDictClear(&PB_EDIT( iri ).headers); }
