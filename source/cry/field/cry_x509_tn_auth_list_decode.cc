// The ASN.1 of RFC 8226 as templates for OpenSSL's decoder, which does not know this extension.
#include <openssl/asn1t.h>
#include "cry/base/cry_openssl.h"
#include "cry/field/cry_x509_decode.h"
#include "cry/field/cry_x509_tn_auth_list.h"
#include "cry/field/cry_x509_tn_auth_list_asn1.h"

extern "C" {
// clang-format off
ASN1_SEQUENCE(TelephoneNumberRange) = {
    ASN1_SIMPLE(TelephoneNumberRange, start, ASN1_IA5STRING),
    ASN1_SIMPLE(TelephoneNumberRange, count, ASN1_INTEGER),
} ASN1_SEQUENCE_END(TelephoneNumberRange)

ASN1_CHOICE(TNEntry) = {
    ASN1_EXP(TNEntry, d.spc, ASN1_IA5STRING, TNEntry::SPC),
    ASN1_EXP(TNEntry, d.range, TelephoneNumberRange, TNEntry::RANGE),
    ASN1_EXP(TNEntry, d.one, ASN1_IA5STRING, TNEntry::ONE),
} ASN1_CHOICE_END(TNEntry)

ASN1_ITEM_TEMPLATE(TNAuthorizationList) = ASN1_EX_TEMPLATE_TYPE(ASN1_TFLG_SEQUENCE_OF, 0, TNAuthorizationList, TNEntry)
ASN1_ITEM_TEMPLATE_END(TNAuthorizationList)

IMPLEMENT_ASN1_FUNCTIONS(TelephoneNumberRange)
IMPLEMENT_ASN1_FUNCTIONS(TNEntry)
IMPLEMENT_ASN1_FUNCTIONS(TNAuthorizationList)
// clang-format on
}

static New<CryX509TNAuthListEntry> tryDecodeRange(const TelephoneNumberRange* range) {
    Ref<PbString> start = cry::tryReadUtf8(range->start);
    int64_t count;
    // The order matters: count has a value only after ASN1_INTEGER_get_int64 has succeeded, so the
    // comparison comes last. A negative count must be caught here, since the entry's own setter
    // demands count >= 0.
    if (!start || !ASN1_INTEGER_get_int64(&count, range->count) || count < 0) return nullptr;
    return cryX509TNAuthListEntryCreateTelephoneNumberRange(start, count);
}

static New<CryX509TNAuthListEntry> tryDecodeEntry(const TNEntry* entry) {
    if (entry->type == TNEntry::RANGE) return tryDecodeRange(entry->d.range);
    if (entry->type == TNEntry::SPC) {
        Ref<PbString> code = cry::tryReadUtf8(entry->d.spc);
        return code ? cryX509TNAuthListEntryCreateServiceProviderCode(code) : nullptr;
    }
    // The template of TNEntry admits three choices, so what is neither a range nor a provider code
    // is a single number.
    Ref<PbString> number = cry::tryReadUtf8(entry->d.one);
    return number ? cryX509TNAuthListEntryCreateTelephoneNumber(number) : nullptr;
}

// The result belongs to the certificate: it must not be freed, and it is valid only as long as
// x509 is.
static const ASN1_OCTET_STRING* findExtension(const X509* x509) {
    // The 1 makes OpenSSL take the text as a dotted number only, not as a name.
    cry::Owned<ASN1_OBJECT> identifier(OBJ_txt2obj("1.3.6.1.5.5.7.1.26", 1));
    // The -1 passed to the search starts it at the first extension. The other -1 treats a failed
    // allocation like a missing extension.
    int index = identifier ? X509_get_ext_by_OBJ(x509, identifier.get(), -1) : -1;
    return index < 0 ? nullptr : X509_EXTENSION_get_data(X509_get_ext(x509, index));
}

New<CryX509TNAuthList> cry___X509TNAuthListCreateFromOpensslX509(const X509* x509) {
    PB_CHECK( x509 );
    cry::ErrorMark mark;
    const ASN1_OCTET_STRING* extension = findExtension(x509);
    // Unpacking returns a new structure, or null when the bytes do not fit the template, so a
    // missing and a broken extension both end at the check below.
    auto* entries =
        static_cast<TNAuthorizationList*>(extension ? ASN1_item_unpack(extension, TNAuthorizationList_it()) : nullptr);
    if (!entries) return nullptr;

    Ref<CryX509TNAuthList> list = cryX509TNAuthListCreate();
    for (int i = 0; i < sk_TNEntry_num(entries); ++i) {
        Ref<CryX509TNAuthListEntry> entry = tryDecodeEntry(sk_TNEntry_value(entries, i));
        // One bad entry does not spoil the rest. If none can be used, the list is empty but not
        // null.
        if (entry) cryX509TNAuthListAppendEntry(&list, entry);
    }
    // Frees the entries together with their strings. The loop has no early exit, and one added
    // there would have to free them too.
    TNAuthorizationList_free(entries);
    return list;
}
