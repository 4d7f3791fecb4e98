/*
 * Keeps the P-Asserted-Identity entries as texts, whether they came on one line or on several.
 * Each is parsed when it is asked for, and an identity value that is appended is stored in encoded
 * form. Nothing here limits how many entries there are or which kinds stand together.
 */
#include "sipsn/header/sipsn_header_p_asserted_identity.h"
#include "sipsn/header/sipsn_entry_list.h"

constexpr std::string_view headerName = "P-Asserted-Identity";

struct SipsnHeaderPAssertedIdentity
    : pb::Object<SipsnHeaderPAssertedIdentity, sipsn___sort_SIPSN_HEADER_P_ASSERTED_IDENTITY> {
    sipsn::EntryList entries;

    auto operator<=>(const SipsnHeaderPAssertedIdentity&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderPAssertedIdentity, sipsnHeaderPAssertedIdentity, sipsn, SIPSN_HEADER_P_ASSERTED_IDENTITY);

New<SipsnHeaderPAssertedIdentity> sipsnHeaderPAssertedIdentityCreate() {
    return pb::make<SipsnHeaderPAssertedIdentity>();
}

int64_t sipsnHeaderPAssertedIdentityIdentityValuesLength(SipsnHeaderPAssertedIdentity* hdrPAI) {
    return sipsn::entriesOf(hdrPAI).length();
}

// The entry at the index is parsed anew on each call. For the line "a, b" <c>, <d> index 0 is the
// text "a, b" <c>, because the comma in quotes does not divide, and index 1 is <d>.
New<SipsnIdentityValue> sipsnHeaderPAssertedIdentityTryDecodeIdentityValueAt(SipsnHeaderPAssertedIdentity* hdrPAI,
                                                                             int64_t index) {
    return sipsn::tryDecodeIdentityValue(sipsn::entriesOf(hdrPAI).at(index));
}

void sipsnHeaderPAssertedIdentityAppendIdentityValue(Ref<SipsnHeaderPAssertedIdentity>* hdrPAI,
                                                     SipsnIdentityValue* identityValue) {
    PB_EDIT( hdrPAI ).entries.append(sipsn::encode(identityValue));
}

New<SipsnHeaderPAssertedIdentity> sipsnHeaderPAssertedIdentityTryDecodeFromMessage(SipsnMessage* message) {
    // A line with an empty value still counts as present and gives a record of length 0, not null.
    return sipsn::tryDecodeEntries<SipsnHeaderPAssertedIdentity>(message, headerName);
}

void sipsnHeaderPAssertedIdentityEncodeToMessage(SipsnHeaderPAssertedIdentity* hdrPAI, Ref<SipsnMessage>* message) {
    sipsn::entriesOf(hdrPAI).encodeTo(message, headerName);
}
