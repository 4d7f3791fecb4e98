// An IRI with an optional display name and parameters, as in "Bob <sip:bob@example.com>;tag=1", for this module only.
// Every kind of address in a header is a record with one of these in its field "address".
#pragma once
#include "sipsn/value/sipsn_generic_params.h"

namespace sipsn {
class NameAddr {
    std::string writtenName;  // a token or a quoted string; empty when there is none
    std::string iriText;

public:
    std::string params;  // passes areParams

    // False when the text is malformed. Without angle brackets, whatever follows a ";" is a parameter of the header.
    bool decode(std::string_view text);
    std::string encode() const;  // always with angle brackets

    New<PbString> iri() const { return pb::string(iriText); }

    void setIri(PbString* iri);

    bool hasDisplayName() const { return !writtenName.empty(); }

    New<PbString> displayName() const;
    void setDisplayName(PbString* displayName);

    New<SipsnGenericParams> genericParams() const { return createGenericParams(params); }

    void setGenericParams(SipsnGenericParams* newParams) { params = textOf(newParams); }

    auto operator<=>(const NameAddr&) const = default;
};

template <class Record> const NameAddr& addressOf(Record* record) {
    PB_CHECK( record );
    return record->address;
}

template <class Record> New<Record> createAddress(PbString* iri) {
    Ref<Record> record = pb::make<Record>();
    record->address.setIri(iri);
    return record;
}

template <class Record> New<Record> tryDecodeAddress(std::string_view text) {
    Ref<Record> record = pb::make<Record>();
    if (!record->address.decode(text)) return nullptr;
    return record;
}
}  // namespace sipsn
