#include "sipbn/message/sipbn_headers.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_dict.h"
#include "pb/base/value/pb_vector.h"
#include "sipsn/sipsn.h"

struct SipbnHeaders : pb::Object<SipbnHeaders, sipbn___sort_SIPBN_HEADERS> {
    Ref<PbDict> byName = pbDictCreate();  // from the normal form of a name to its SipsnMessageHeader

    auto operator<=>(const SipbnHeaders&) const = default;
};

PB_DEFINE_TYPE(SipbnHeaders, sipbnHeaders, sipbn, SIPBN_HEADERS);

New<SipbnHeaders> sipbnHeadersCreate() { return pb::make<SipbnHeaders>(); }

New<SipbnHeaders> sipbnHeadersCreateFrom(SipbnHeaders* source) {
    PB_CHECK( source );
    return pb::make<SipbnHeaders>(*source);
}

New<PbVector> sipbnHeadersHeadersVector(SipbnHeaders* headers) {
    PB_CHECK( headers );
    return pbDictValuesVector(headers->byName);
}

static pb::Elements<SipsnMessageHeader> each(SipbnHeaders* headers) {
    return pb::elements<SipsnMessageHeader>(sipbnHeadersHeadersVector(headers));
}

New<PbStore> sipbnHeadersStore(SipbnHeaders* headers) {
    return pb::storeEach(sipbnHeadersHeadersVector(headers), sipsnMessageHeaderStore);
}

New<SipbnHeaders> sipbnHeadersRestore(PbStore* store) {
    Ref<SipbnHeaders> headers = sipbnHeadersCreate();
    for (SipsnMessageHeader* header : pb::restoreEach(store, sipsnMessageHeaderTryRestore))
        sipbnHeadersSetHeader(&headers, header);
    return headers;
}

// By name

New<SipsnMessageHeader> sipbnHeadersHeader(SipbnHeaders* headers, PbString* name) {
    PB_CHECK( headers );
    Ref<PbString> key = sipsnMessageHeaderNameNormalize(name);
    return pb::from<SipsnMessageHeader>(pbDictStringKey(headers->byName, key));
}

New<SipsnMessageHeader> sipbnHeadersHeaderCstr(SipbnHeaders* headers, const char* name, int64_t length) {
    PB_CHECK( headers );
    return pb::from<SipsnMessageHeader>(pbDictStringKeyCstr(headers->byName, name, length));
}

New<SipsnMessageHeader> sipbnHeadersHeaderWcstr(SipbnHeaders* headers, const wchar_t* name, int64_t length) {
    PB_CHECK( headers );
    return pb::from<SipsnMessageHeader>(pbDictStringKeyWcstr(headers->byName, name, length));
}

int sipbnHeadersHasHeader(SipbnHeaders* headers, PbString* name) {
    PB_CHECK( headers );
    return pbDictHasStringKey(headers->byName, Ref(sipsnMessageHeaderNameNormalize(name)));
}

int sipbnHeadersHasHeaderCstr(SipbnHeaders* headers, const char* name, int64_t length) {
    PB_CHECK( headers );
    return pbDictHasStringKeyCstr(headers->byName, name, length);
}

int sipbnHeadersHasHeaderWcstr(SipbnHeaders* headers, const wchar_t* name, int64_t length) {
    PB_CHECK( headers );
    return pbDictHasStringKeyWcstr(headers->byName, name, length);
}

void sipbnHeadersDelHeader(Ref<SipbnHeaders>* headers, PbString* name) {
    pbDictDelStringKey(&PB_EDIT( headers ).byName, Ref(sipsnMessageHeaderNameNormalize(name)));
}

void sipbnHeadersDelHeaderCstr(Ref<SipbnHeaders>* headers, const char* name, int64_t length) {
    pbDictDelStringKeyCstr(&PB_EDIT( headers ).byName, name, length);
}

void sipbnHeadersDelHeaderWcstr(Ref<SipbnHeaders>* headers, const wchar_t* name, int64_t length) {
    pbDictDelStringKeyWcstr(&PB_EDIT( headers ).byName, name, length);
}

void sipbnHeadersSetHeader(Ref<SipbnHeaders>* headers, SipsnMessageHeader* header) {
    PB_CHECK( header );
    Ref<PbString> name = sipsnMessageHeaderName(header);
    pbDictSetStringKey(&PB_EDIT( headers ).byName, name, sipsnMessageHeaderObj(header));
}

// All at once

void sipbnHeadersInclude(Ref<SipbnHeaders>* headers, SipbnHeaders* include) {
    PB_CHECK( include );
    Ref<PbDict> added = include->byName;
    pbDictInclude(&PB_EDIT( headers ).byName, added, PB_TRUE);
}

void sipbnHeadersEncodeToMessage(SipbnHeaders* headers, Ref<SipsnMessage>* message) {
    PB_CHECK( message );
    PB_CHECK( *message );
    for (SipsnMessageHeader* header : each(headers)) sipsnMessageSetHeader(message, header);
}

void sipbnHeadersEncodeToMessageFragment(SipbnHeaders* headers, Ref<SipsnMessageFragment>* fragment) {
    PB_CHECK( fragment );
    PB_CHECK( *fragment );
    for (SipsnMessageHeader* header : each(headers)) sipsnMessageFragmentSetHeader(fragment, header);
}

static New<SipbnHeaders> setOf(Ref<PbVector> vector) {
    Ref<SipbnHeaders> headers = sipbnHeadersCreate();
    for (SipsnMessageHeader* header : pb::elements<SipsnMessageHeader>(vector)) sipbnHeadersSetHeader(&headers, header);
    return headers;
}

New<SipbnHeaders> sipbnHeadersDecodeFromMessage(SipsnMessage* message) {
    PB_CHECK( message );
    return setOf(sipsnMessageHeadersVector(message));
}

New<SipbnHeaders> sipbnHeadersDecodeFromMessageFragment(SipsnMessageFragment* fragment) {
    PB_CHECK( fragment );
    return setOf(sipsnMessageFragmentHeadersVector(fragment));
}
