/*
 * Keeps the P-Preferred-Identity entries as texts that are parsed one at a time on request. It
 * shares the SipsnIdentityValue type with P-Asserted-Identity, but the record type and header name
 * are its own, so a message can carry both without one being decoded as the other.
 */
#include "sipsn/header/sipsn_header_p_preferred_identity.h"
#include "sipsn/header/sipsn_entry_list.h"

constexpr std::string_view headerName = "P-Preferred-Identity";

struct SipsnHeaderPPreferredIdentity
    : pb::Object<SipsnHeaderPPreferredIdentity, sipsn___sort_SIPSN_HEADER_P_PREFERRED_IDENTITY> {
    sipsn::EntryList entries;

    // Compares the entry texts in order, so the same identities in another order make a different
    // header.
    auto operator<=>(const SipsnHeaderPPreferredIdentity&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderPPreferredIdentity, sipsnHeaderPPreferredIdentity, sipsn, SIPSN_HEADER_P_PREFERRED_IDENTITY);

New<SipsnHeaderPPreferredIdentity> sipsnHeaderPPreferredIdentityCreate() {
    return pb::make<SipsnHeaderPPreferredIdentity>();
}

int64_t sipsnHeaderPPreferredIdentityIdentityValuesLength(SipsnHeaderPPreferredIdentity* hdrPPI) {
    return sipsn::entriesOf(hdrPPI).length();
}

// The length is the bound for the index, and it counts malformed entries too, so a loop over all
// entries must expect null in between.
New<SipsnIdentityValue> sipsnHeaderPPreferredIdentityTryDecodeIdentityValueAt(SipsnHeaderPPreferredIdentity* hdrPPI,
                                                                              int64_t index) {
    return sipsn::tryDecodeIdentityValue(sipsn::entriesOf(hdrPPI).at(index));
}

void sipsnHeaderPPreferredIdentityAppendIdentityValue(Ref<SipsnHeaderPPreferredIdentity>* hdrPPI,
                                                      SipsnIdentityValue* identityValue) {
    PB_EDIT( hdrPPI ).entries.append(sipsn::encode(identityValue));
}

New<SipsnHeaderPPreferredIdentity> sipsnHeaderPPreferredIdentityTryDecodeFromMessage(SipsnMessage* message) {
    return sipsn::tryDecodeEntries<SipsnHeaderPPreferredIdentity>(message, headerName);
}

// The texts go out as stored, without being parsed or checked again.
void sipsnHeaderPPreferredIdentityEncodeToMessage(SipsnHeaderPPreferredIdentity* hdrPPI, Ref<SipsnMessage>* message) {
    sipsn::entriesOf(hdrPPI).encodeTo(message, headerName);
}
