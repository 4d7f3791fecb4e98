// The fields of a SIP IRI, for the files that implement it. They stand in the order in which they are compared.
#pragma once
#include "pb/base/value/pb_dict.h"
#include "sipbn/iri/sipbn_sip_iri.h"

struct SipbnSipIri : pb::Object<SipbnSipIri, sipbn___sort_SIPBN_SIP_IRI> {
    int64_t scheme = SIPBN_SCHEME_SIP;
    Ref<PbString> user;
    Ref<PbString> password;
    Ref<PbString> host;
    int64_t port = -1;
    int64_t transport = -1;
    int64_t userParameter = -1;
    int64_t cpc = -1;
    int64_t opaque = -1;
    int64_t method = -1;
    int64_t ttl = -1;
    Ref<PbString> maddr;
    bool lr = false;
    bool bnc = false;
    bool sg = false;
    Ref<PbString> otherParameters;         // as they were written, divided by ";"
    Ref<PbDict> headers = pbDictCreate();  // from the normal form of a name to its SipsnMessageHeader

    auto operator<=>(const SipbnSipIri&) const = default;

    New<PbString> toString() const { return sipbnSipIriEncode(const_cast<SipbnSipIri*>(this)); }
};
