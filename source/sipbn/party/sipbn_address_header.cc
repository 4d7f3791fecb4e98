/*
 * Moves an address into and out of SIP header objects through two shared helpers: encode builds a
 * header from the IRI and adds the display name, addressOf does the reverse. The functions for
 * single headers and entries differ mainly in the create, set and get functions they use. List
 * headers go through the entry functions: writing wraps one encoded entry, reading decodes entries
 * and picks one.
 */
#include "sipbn/party/sipbn_address_header.h"
#include "sipsn/sipsn.h"

// Works for any header type that has a create from an IRI and a setter for the display name. The
// type of create is left open, so that a lambda with captured values fits as well as a plain
// function.
template <class T> static New<T> encode(SipbnAddress* addr, auto create, void (*setDisplayName)(Ref<T>*, PbString*)) {
    // The getter gives a new reference; the temporary Ref releases it once create has returned.
    Ref<T> result = create(Ref(sipbnAddressIri(addr)));
    // An absent name is null here, and the setter is then skipped.
    if (Ref<PbString> displayName = sipbnAddressDisplayName(addr)) setDisplayName(&result, displayName);
    return result;
}

// Takes both texts as Ref parameters, so the new references from the header getters are owned here
// and released on return. The IRI must pass sipsnIriOk and a present name sipsnDisplayNameOk, as
// create and the setter end the process otherwise. The anonymous mark keeps its default, false.
static New<SipbnAddress> addressOf(Ref<PbString> iri, Ref<PbString> optionalDisplayName) {
    Ref<SipbnAddress> addr = sipbnAddressCreate(iri);
    if (optionalDisplayName) sipbnAddressSetDisplayName(&addr, optionalDisplayName);
    return addr;
}

New<SipbnAddress> sipbnAddressDecodeFromRequestIri(SipsnMessage* request) {
    PB_CHECK( sipsnMessageIsRequest( request ) );
    // A Request-URI has no display name, so only the IRI is set.
    return sipbnAddressCreate(Ref(sipsnMessageRequestIri(request)));
}

// Headers with one address

New<SipsnHeaderFrom> sipbnAddressEncodeToHeaderFrom(SipbnAddress* addr) {
    return encode(addr, sipsnHeaderFromCreate, sipsnHeaderFromSetDisplayName);
}

New<SipbnAddress> sipbnAddressDecodeFromHeaderFrom(SipsnHeaderFrom* hdrFrom) {
    PB_CHECK( hdrFrom );
    return addressOf(sipsnHeaderFromIri(hdrFrom), sipsnHeaderFromDisplayName(hdrFrom));
}

New<SipsnHeaderTo> sipbnAddressEncodeToHeaderTo(SipbnAddress* addr) {
    return encode(addr, sipsnHeaderToCreate, sipsnHeaderToSetDisplayName);
}

New<SipbnAddress> sipbnAddressDecodeFromHeaderTo(SipsnHeaderTo* hdrTo) {
    PB_CHECK( hdrTo );
    return addressOf(sipsnHeaderToIri(hdrTo), sipsnHeaderToDisplayName(hdrTo));
}

New<SipsnHeaderPCalledPartyId> sipbnAddressEncodeToHeaderPCalledPartyId(SipbnAddress* addr) {
    return encode(addr, sipsnHeaderPCalledPartyIdCreate, sipsnHeaderPCalledPartyIdSetDisplayName);
}

New<SipbnAddress> sipbnAddressDecodeFromHeaderPCalledPartyId(SipsnHeaderPCalledPartyId* hdrPCPI) {
    PB_CHECK( hdrPCPI );
    return addressOf(sipsnHeaderPCalledPartyIdIri(hdrPCPI), sipsnHeaderPCalledPartyIdDisplayName(hdrPCPI));
}

New<SipsnHeaderReferTo> sipbnAddressEncodeToHeaderReferTo(SipbnAddress* addr) {
    return encode(addr, sipsnHeaderReferToCreate, sipsnHeaderReferToSetDisplayName);
}

New<SipbnAddress> sipbnAddressDecodeFromHeaderReferTo(SipsnHeaderReferTo* hdrReferTo) {
    PB_CHECK( hdrReferTo );
    return addressOf(sipsnHeaderReferToIri(hdrReferTo), sipsnHeaderReferToDisplayName(hdrReferTo));
}

New<SipsnHeaderReferredBy> sipbnAddressEncodeToHeaderReferredBy(SipbnAddress* addr) {
    return encode(addr, sipsnHeaderReferredByCreate, sipsnHeaderReferredBySetDisplayName);
}

New<SipbnAddress> sipbnAddressDecodeFromHeaderReferredBy(SipsnHeaderReferredBy* hdrReferredBy) {
    PB_CHECK( hdrReferredBy );
    return addressOf(sipsnHeaderReferredByIri(hdrReferredBy), sipsnHeaderReferredByDisplayName(hdrReferredBy));
}

New<SipsnHeaderRemotePartyId> sipbnAddressEncodeToHeaderRemotePartyId(SipbnAddress* addr) {
    return encode(addr, sipsnHeaderRemotePartyIdCreate, sipsnHeaderRemotePartyIdSetDisplayName);
}

New<SipbnAddress> sipbnAddressDecodeFromHeaderRemotePartyId(SipsnHeaderRemotePartyId* hdrRPI) {
    PB_CHECK( hdrRPI );
    return addressOf(sipsnHeaderRemotePartyIdIri(hdrRPI), sipsnHeaderRemotePartyIdDisplayName(hdrRPI));
}

// Entries of lists

New<SipsnContact> sipbnAddressEncodeToContact(SipbnAddress* addr) {
    return encode(addr, sipsnContactCreate, sipsnContactSetDisplayName);
}

New<SipbnAddress> sipbnAddressDecodeFromContact(SipsnContact* contact) {
    PB_CHECK( contact );
    return addressOf(sipsnContactIri(contact), sipsnContactDisplayName(contact));
}

New<SipsnDiversion> sipbnAddressEncodeToDiversion(SipbnAddress* addr) {
    return encode(addr, sipsnDiversionCreate, sipsnDiversionSetDisplayName);
}

New<SipbnAddress> sipbnAddressDecodeFromDiversion(SipsnDiversion* diversion) {
    PB_CHECK( diversion );
    return addressOf(sipsnDiversionIri(diversion), sipsnDiversionDisplayName(diversion));
}

New<SipsnHistoryInfo> sipbnAddressEncodeToHistoryInfo(SipbnAddress* addr, PbString* index) {
    // encode calls create with the IRI alone, so the lambda adds the index. It holds the bare
    // pointer, which is enough because it is used only during this call.
    auto create = [index](PbString* iri) { return sipsnHistoryInfoCreate(iri, index); };
    return encode(addr, create, sipsnHistoryInfoSetDisplayName);
}

New<SipbnAddress> sipbnAddressDecodeFromHistoryInfo(SipsnHistoryInfo* historyInfo) {
    PB_CHECK( historyInfo );
    return addressOf(sipsnHistoryInfoIri(historyInfo), sipsnHistoryInfoDisplayName(historyInfo));
}

New<SipsnIdentityValue> sipbnAddressEncodeToIdentityValue(SipbnAddress* addr) {
    return encode(addr, sipsnIdentityValueCreate, sipsnIdentityValueSetDisplayName);
}

New<SipbnAddress> sipbnAddressDecodeFromIdentityValue(SipsnIdentityValue* identityValue) {
    PB_CHECK( identityValue );
    return addressOf(sipsnIdentityValueIri(identityValue), sipsnIdentityValueDisplayName(identityValue));
}

// Lists

New<SipsnHeaderContact> sipbnAddressEncodeToHeaderContact(SipbnAddress* addr) {
    Ref<SipsnHeaderContact> header = sipsnHeaderContactCreate();
    sipsnHeaderContactAppendContact(&header, Ref(sipbnAddressEncodeToContact(addr)));
    return header;
}

New<SipbnAddress> sipbnAddressTryDecodeFromHeaderContact(SipsnHeaderContact* hdrContact) {
    PB_CHECK( hdrContact );
    // Asked first, so that index 0 is never read from an empty list.
    if (sipsnHeaderContactContactsLength(hdrContact) == 0) return nullptr;
    Ref<SipsnContact> first = sipsnHeaderContactTryDecodeContactAt(hdrContact, 0);
    return first ? sipbnAddressDecodeFromContact(first) : nullptr;
}

// Serves both identity headers, which pass their own length and decode functions. It walks the
// list once and keeps the best address so far; a later one replaces it only if it is of the
// preferred kind and the held one isn't. With the preference TEL and the entries sip:a, tel:1,
// tel:2 the choice is sip:a, then tel:1, and stays tel:1. With NONE it stays sip:a.
template <class Header>
static New<SipbnAddress> chooseIdentity(Header* header, int64_t pref, int64_t (*length)(Header*),
                                        New<SipsnIdentityValue> (*tryDecodeAt)(Header*, int64_t)) {
    Ref<SipbnAddress> choice;
    for (int64_t i = 0; i < length(header); ++i) {
        Ref<SipsnIdentityValue> identity = tryDecodeAt(header, i);
        // An entry that can't be read is passed over, and the later ones still count. If none can
        // be read, choice stays null.
        if (!identity) continue;
        Ref<SipbnAddress> addr = sipbnAddressDecodeFromIdentityValue(identity);
        // The comparison needs two addresses, so the first readable one is taken without it. An
        // invalid pref therefore ends the process only once there are two to compare.
        if (choice) choice = sipbn___AddressPreferencePreferredAddress(pref, choice, addr);
        else choice = addr;
    }
    return choice;
}

New<SipsnHeaderPAssertedIdentity> sipbnAddressEncodeToHeaderPAssertedIdentity(SipbnAddress* addr) {
    Ref<SipsnHeaderPAssertedIdentity> header = sipsnHeaderPAssertedIdentityCreate();
    sipsnHeaderPAssertedIdentityAppendIdentityValue(&header, Ref(sipbnAddressEncodeToIdentityValue(addr)));
    return header;
}

New<SipbnAddress> sipbnAddressTryDecodeFromHeaderPAssertedIdentity(SipsnHeaderPAssertedIdentity* hdrPAI, int64_t pref) {
    PB_CHECK( hdrPAI );
    return chooseIdentity(hdrPAI, pref, sipsnHeaderPAssertedIdentityIdentityValuesLength,
                          sipsnHeaderPAssertedIdentityTryDecodeIdentityValueAt);
}

New<SipsnHeaderPPreferredIdentity> sipbnAddressEncodeToHeaderPPreferredIdentity(SipbnAddress* addr) {
    Ref<SipsnHeaderPPreferredIdentity> header = sipsnHeaderPPreferredIdentityCreate();
    sipsnHeaderPPreferredIdentityAppendIdentityValue(&header, Ref(sipbnAddressEncodeToIdentityValue(addr)));
    return header;
}

New<SipbnAddress> sipbnAddressTryDecodeFromHeaderPPreferredIdentity(SipsnHeaderPPreferredIdentity* hdrPPI,
                                                                    int64_t pref) {
    PB_CHECK( hdrPPI );
    return chooseIdentity(hdrPPI, pref, sipsnHeaderPPreferredIdentityIdentityValuesLength,
                          sipsnHeaderPPreferredIdentityTryDecodeIdentityValueAt);
}
