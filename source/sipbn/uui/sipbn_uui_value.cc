/*
 * Holds one piece of user-to-user information and converts it between three forms: the object in
 * memory, a store and a SIP header entry. Storing and restoring both walk the one field list in
 * eachField, while the header entry is read and written step by step. Throughout, -1 marks a
 * parameter that is absent.
 */
#include "sipbn/uui/sipbn_uui_value.h"
#include "pb/base/store/pb_store_fields.h"
#include "rfc/rfc_base.h"
#include "sipsn/sipsn.h"

static New<PbString> toHex(PbBuffer* data) { return rfcBaseEncodeToString(data, RFC_BASE_16); }

static New<PbBuffer> tryFromHex(PbString* text) { return rfcBaseTryDecodeString(text, RFC_BASE_16); }

struct SipbnUuiValue : pb::Object<SipbnUuiValue, sipbn___sort_SIPBN_UUI_VALUE> {
    Ref<PbBuffer> data = pbBufferCreate();
    int64_t encoding = -1;
    int64_t purpose = -1;
    int64_t content = -1;

    // Each entry pairs a field with its key in the store and its two conversions, to text and
    // back. Changing a key makes stores written under the old one lose that field when restored.
    void eachField(auto with) {
        with("data", data, toHex, tryFromHex);
        with("encoding", encoding, sipbnUuiEncodingToString, sipbnUuiEncodingFromString);
        with("purpose", purpose, sipbnUuiPurposeToString, sipbnUuiPurposeFromString);
        with("content", content, sipbnUuiContentToString, sipbnUuiContentFromString);
    }
};

PB_DEFINE_TYPE(SipbnUuiValue, sipbnUuiValue, sipbn, SIPBN_UUI_VALUE);

New<SipbnUuiValue> sipbnUuiValueCreate() { return pb::make<SipbnUuiValue>(); }

New<SipbnUuiValue> sipbnUuiValueCreateFrom(SipbnUuiValue* source) {
    PB_CHECK( source );
    return pb::make<SipbnUuiValue>(*source);
}

PB_FIELD(sipbnUuiValue, value, Data, data, data, data);
PB_OPTIONAL(sipbnUuiValue, value, Encoding, encoding, enc, SIPBN_UUI_ENCODING_OK( enc ));
PB_OPTIONAL(sipbnUuiValue, value, Purpose, purpose, purp, SIPBN_UUI_PURPOSE_OK( purp ));
PB_OPTIONAL(sipbnUuiValue, value, Content, content, cont, SIPBN_UUI_CONTENT_OK( cont ));

New<PbStore> sipbnUuiValueStore(SipbnUuiValue* value) {
    PB_CHECK( value );
    return pb::storeFields(value);
}

New<SipbnUuiValue> sipbnUuiValueRestore(PbStore* store) { return pb::restoreFields<SipbnUuiValue>(store); }

// False for a parameter that is there and has an unknown value.
static bool takeParameter(Ref<PbString> optionalToken, int64_t (*tryDecode)(PbString*), int64_t& field) {
    // An absent parameter is no error: the field keeps the -1 it was created with.
    if (!optionalToken) return true;
    field = tryDecode(optionalToken);
    // The decoder's -1 for an unknown word is also the mark for "absent", so only this result
    // tells the caller the two apart.
    return field != -1;
}

New<SipbnUuiValue> sipbnUuiValueTryDecode(SipsnUuiValue* snuv) {
    PB_CHECK( snuv );
    Ref<SipbnUuiValue> value = sipbnUuiValueCreate();
    // The text "04c8" becomes the two bytes 0x04 and 0xC8; text that is not hexadecimal gives null
    // and ends the decoding.
    value->data = tryFromHex(Ref(sipsnUuiValueUuiData(snuv)));
    if (!value->data) return nullptr;
    if (!takeParameter(sipsnUuiValueEncoding(snuv), sipbnUuiEncodingTryDecode, value->encoding)) return nullptr;
    if (!takeParameter(sipsnUuiValuePurpose(snuv), sipbnUuiPurposeTryDecode, value->purpose)) return nullptr;
    if (!takeParameter(sipsnUuiValueContent(snuv), sipbnUuiContentTryDecode, value->content)) return nullptr;
    return value;
}

New<SipsnUuiValue> sipbnUuiValueEncode(SipbnUuiValue* value) {
    PB_CHECK( value );
    Ref<SipsnUuiValue> entry = sipsnUuiValueCreate(Ref(toHex(value->data)));
    // An absent parameter is left out of the entry, so decoding that entry gives -1 again.
    if (value->encoding != -1) sipsnUuiValueSetEncoding(&entry, Ref(sipbnUuiEncodingEncode(value->encoding)));
    if (value->purpose != -1) sipsnUuiValueSetPurpose(&entry, Ref(sipbnUuiPurposeEncode(value->purpose)));
    if (value->content != -1) sipsnUuiValueSetContent(&entry, Ref(sipbnUuiContentEncode(value->content)));
    return entry;
}
