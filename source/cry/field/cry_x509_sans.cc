/*
 * Keeps a set of names in a dictionary where each name is both key and value, so equal names
 * collapse into one member. Names from a certificate pass through the decoding helpers, which drop
 * what they can't use, and enter in one go through cryX509SansSetVector. Stored names enter one by
 * one through cryX509SansRestore, which puts the entries it can't use aside in unreadable. The
 * functions that take a pointer to a reference reach the fields through PB_EDIT, which keeps other
 * holders of a shared set unaffected.
 */
#include "cry/field/cry_x509_sans.h"
#include <algorithm>
#include "cry/base/cry_openssl.h"
#include "cry/field/cry_x509_decode.h"
#include "in/name/in_dns_idna.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_dict.h"

struct CryX509Sans : pb::Object<CryX509Sans, cry___sort_CRY_X509_SANS> {
    Ref<PbDict> members = pbDictCreate();            // each is key and value
    Ref<PbStore> unreadable = pbStoreCreateArray();  // stored entries that are no names

    // The unreadable entries take part, so two sets with the same members can still differ.
    auto operator<=>(const CryX509Sans&) const = default;
};

PB_DEFINE_TYPE(CryX509Sans, cryX509Sans, cry, CRY_X509_SANS);

New<CryX509Sans> cryX509SansCreate() { return pb::make<CryX509Sans>(); }

New<CryX509Sans> cryX509SansCreateFrom(CryX509Sans* source) {
    PB_CHECK( source );
    return pb::make<CryX509Sans>(*source);
}

// A certificate holds a name as DNS carries it. Whatever stops at a NUL would take "sip.example.net\0.evil.example" for
// another name, and so would nameprep, which drops a soft hyphen.
static bool isWellFormed(std::string_view dnsName) {
    constexpr size_t maxLength = 255;
    // An empty name passes this test and is left to inDnsIdnaDomainNameOk.
    auto isAllowed = [](uint8_t byte) { return byte != 0 && byte <= 0x7F; };
    return dnsName.size() <= maxLength && std::ranges::all_of(dnsName, isAllowed);
}

static New<CryX509San> tryDecodeDnsName(const ASN1_IA5STRING* string) {
    if (!isWellFormed(cry::bytesOf(string))) return nullptr;
    Ref<PbString> ascii = cry___X509TryDecodeAsn1String(string);
    if (!ascii || !inDnsIdnaDomainNameOk(ascii)) return nullptr;

    // The set holds the readable form: xn--bcher-kva.example becomes bücher.example, and
    // EXAMPLE.net becomes example.net by the folding below.
    Ref<PbString> unicode = inDnsIdnaDomainNameToUnicode(ascii);
    Ref<PbString> folded = unicode;
    pbStringToCaseFold(&folded);

    // Folding knows more letters than IDNA does: it makes "ss" of U+1E9E, and with that another holder's name.
    bool isSameName = inDnsIdnaDomainNameOk(folded) && inDnsIdnaDomainNameEquals(folded, ascii);
    return cryX509SanCreateDnsName(isSameName ? folded : unicode);
}

static New<CryX509San> tryDecodeIpAddress(const ASN1_OCTET_STRING* octets) {
    // The temporary reference keeps the buffer alive until the call has returned.
    Ref<InAddress> address = inAddressTryCreateFromBuffer(Ref(pb::buffer(cry::bytesOf(octets))));
    return address ? cryX509SanCreateIpAddress(address) : nullptr;
}

// The type says which member of the union d is set, so it must be tested before d is read. Other
// kinds, such as mail addresses and URIs, give null, and the caller skips them.
static New<CryX509San> tryDecode(const GENERAL_NAME* name) {
    if (name->type == GEN_DNS) return tryDecodeDnsName(name->d.dNSName);
    if (name->type == GEN_IPADD) return tryDecodeIpAddress(name->d.iPAddress);
    return nullptr;
}

New<CryX509Sans> cry___X509SansCreateFromOpensslSubjectAltNames(const GENERAL_NAMES* names) {
    PB_CHECK( names );
    Ref<PbVector> decoded = pbVectorCreate();
    for (int i = 0; i < sk_GENERAL_NAME_num(names); ++i)
        if (Ref<CryX509San> san = tryDecode(sk_GENERAL_NAME_value(names, i)))
            pbVectorAppendObj(&decoded, cryX509SanObj(san));
    pbVectorQsort(&decoded);  // or each insertion would move half of a long list

    Ref<CryX509Sans> sans = cryX509SansCreate();
    // A name that the certificate lists twice becomes one member here.
    cryX509SansSetVector(&sans, decoded);
    return sans;
}

Ref<CryX509Sans> cry::sansOf(const X509* x509) {
    Owned<GENERAL_NAMES> names = extensionOf<GENERAL_NAMES>(x509, NID_subject_alt_name);
    // An extension that decodes but holds no usable name gives an empty set, not null, so a caller
    // can tell it from a missing one.
    return names ? cry___X509SansCreateFromOpensslSubjectAltNames(names.get()) : nullptr;
}

New<PbStore> cryX509SansStore(CryX509Sans* sans) {
    PB_CHECK( sans );
    // The unreadable entries go first and the members follow in their order. A store that held a
    // good, a bad and a good entry is written as bad, good, good.
    Ref<PbStore> array = sans->unreadable;
    for (CryX509San* san : pb::elements<CryX509San>(cryX509SansVector(sans)))
        pbStoreAppendStore(&array, Ref(cryX509SanStore(san)));
    return array;
}

New<CryX509Sans> cryX509SansRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<CryX509Sans> sans = cryX509SansCreate();
    for (const auto& member : pb::members(store)) {
        // An entry is either a nested store or a plain value. A plain value is never a name, so it
        // goes straight to the unreadable ones.
        Ref<CryX509San> san = member.store ? cryX509SanTryRestore(member.store) : nullptr;
        // The set was made in this function and has no other holder, so the lines below may change
        // unreadable without PB_EDIT.
        if (san) cryX509SansSet(&sans, san);
        else if (member.store) pbStoreAppendStore(&sans->unreadable, member.store);
        else pbStoreAppendValue(&sans->unreadable, member.value);
        // An entry that is merely kept is reported as not read.
        pb___StoreReadingResult(store, member.address, san != nullptr);
    }
    return sans;
}

bool cry::isEmpty(CryX509Sans* sans) { return cryX509SansLength(sans) == 0 && pbStoreLength(sans->unreadable) == 0; }

int64_t cryX509SansLength(CryX509Sans* sans) {
    PB_CHECK( sans );
    return pbDictLength(sans->members);
}

New<CryX509San> cryX509SansAt(CryX509Sans* sans, int64_t index) {
    PB_CHECK( sans );
    return pb::from<CryX509San>(pbDictValueAt(sans->members, index));
}

// Looks for the exact name. Unlike cryX509SansHasMatch, it tells EXAMPLE.net from example.net and
// knows no wildcards.
int cryX509SansHas(CryX509Sans* sans, CryX509San* san) {
    PB_CHECK( sans );
    PB_CHECK( san );
    return pbDictHasObjKey(sans->members, cryX509SanObj(san));
}

New<PbVector> cryX509SansVector(CryX509Sans* sans) {
    PB_CHECK( sans );
    return pbDictValuesVector(sans->members);
}

void cryX509SansSet(Ref<CryX509Sans>* sans, CryX509San* san) {
    PB_CHECK( san );
    pbDictSetObjKey(&PB_EDIT( sans ).members, cryX509SanObj(san), cryX509SanObj(san));
}

void cryX509SansInclude(Ref<CryX509Sans>* sans, CryX509Sans* source) {
    PB_CHECK( source );
    // The source may be the very set that is edited, so its members get a reference of their own
    // before PB_EDIT can change or replace anything.
    Ref<PbDict> added = source->members;
    pbDictInclude(&PB_EDIT( sans ).members, added, PB_FALSE);
}

// Drops the unreadable entries along with the members. cryX509SansClear relies on this to leave a
// set for which cry::isEmpty holds.
void cryX509SansSetVector(Ref<CryX509Sans>* sans, PbVector* vec) {
    PB_CHECK( pbVectorContainsOnly( vec, cryX509SanSort() ) );
    CryX509Sans& edited = PB_EDIT( sans );
    edited.members = pbDictCreateWithKeysAndValues(vec, vec);
    edited.unreadable = pbStoreCreateArray();
}

void cryX509SansDel(Ref<CryX509Sans>* sans, CryX509San* san) {
    PB_CHECK( san );
    pbDictDelObjKey(&PB_EDIT( sans ).members, cryX509SanObj(san));
}

void cryX509SansClear(Ref<CryX509Sans>* sans) { cryX509SansSetVector(sans, Ref(pbVectorCreate())); }

int cryX509SansHasMatch(CryX509Sans* sansA, CryX509Sans* sansB, int wildcard) {
    PB_CHECK( sansA );
    PB_CHECK( sansB );
    // Made once, outside the loops, since each call of cryX509SansVector asks the dictionary for
    // its values again. Sets of 3 and 4 names take up to 12 comparisons, and an empty set matches
    // nothing.
    auto membersB = pb::elements<CryX509San>(cryX509SansVector(sansB));
    for (CryX509San* a : pb::elements<CryX509San>(cryX509SansVector(sansA)))
        for (CryX509San* b : membersB)
            if (cryX509SanEqualsWildcard(a, b, wildcard)) return PB_TRUE;
    return PB_FALSE;
}
