#include "sipbn/uui/sipbn_uui.h"
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_vector.h"
#include "sipsn/sipsn.h"

struct SipbnUui : pb::Object<SipbnUui, sipbn___sort_SIPBN_UUI> {
    Ref<PbVector> values = pbVectorCreate();
};

PB_DEFINE_TYPE(SipbnUui, sipbnUui, sipbn, SIPBN_UUI);

New<SipbnUui> sipbnUuiCreate() { return pb::make<SipbnUui>(); }

New<SipbnUui> sipbnUuiCreateFrom(SipbnUui* source) {
    PB_CHECK( source );
    return pb::make<SipbnUui>(*source);
}

New<PbStore> sipbnUuiStore(SipbnUui* uui) {
    PB_CHECK( uui );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "values", Ref(pb::storeEach(uui->values, sipbnUuiValueStore)));
    return store;
}

New<SipbnUui> sipbnUuiRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<SipbnUui> uui = sipbnUuiCreate();
    uui->values = pb::restoreEach(store, "values", sipbnUuiValueRestore);
    return uui;
}

// The list

int64_t sipbnUuiValuesLength(SipbnUui* uui) {
    PB_CHECK( uui );
    return pbVectorLength(uui->values);
}

New<SipbnUuiValue> sipbnUuiValueAt(SipbnUui* uui, int64_t index) {
    PB_CHECK( uui );
    return pb::from<SipbnUuiValue>(pbVectorObjAt(uui->values, index));
}

void sipbnUuiSetValueAt(Ref<SipbnUui>* uui, int64_t index, SipbnUuiValue* value) {
    PB_CHECK( value );
    pbVectorSetObjAt(&PB_EDIT( uui ).values, index, sipbnUuiValueObj(value));
}

void sipbnUuiDelValueAt(Ref<SipbnUui>* uui, int64_t index) { pbVectorDelAt(&PB_EDIT( uui ).values, index); }

void sipbnUuiPrependValue(Ref<SipbnUui>* uui, SipbnUuiValue* value) { sipbnUuiInsertValue(uui, 0, value); }

void sipbnUuiAppendValue(Ref<SipbnUui>* uui, SipbnUuiValue* value) {
    PB_CHECK( value );
    pbVectorAppendObj(&PB_EDIT( uui ).values, sipbnUuiValueObj(value));
}

void sipbnUuiInsertValue(Ref<SipbnUui>* uui, int64_t index, SipbnUuiValue* value) {
    PB_CHECK( value );
    pbVectorInsertObj(&PB_EDIT( uui ).values, index, sipbnUuiValueObj(value));
}

void sibpnUuiClearValues(Ref<SipbnUui>* uui) { pbVectorClear(&PB_EDIT( uui ).values); }

PB_FIELD(sipbnUui, uui, ValuesVector, values, vec, pbVectorContainsOnly( vec, sipbnUuiValueSort() ));

// The header

New<SipbnUui> sipbnUuiTryDecodeFromHeaderUserToUser(SipsnHeaderUserToUser* hdrUserToUser) {
    PB_CHECK( hdrUserToUser );
    Ref<SipbnUui> uui = sipbnUuiCreate();
    for (int64_t i = 0; i < sipsnHeaderUserToUserUuiValuesLength(hdrUserToUser); ++i) {
        Ref<SipsnUuiValue> entry = sipsnHeaderUserToUserTryDecodeUuiValueAt(hdrUserToUser, i);
        if (!entry) return nullptr;
        Ref<SipbnUuiValue> value = sipbnUuiValueTryDecode(entry);
        if (!value) return nullptr;
        sipbnUuiAppendValue(&uui, value);
    }
    return uui;
}

New<SipbnUui> sipbnUuiTryDecodeFromMessage(SipsnMessage* message) {
    PB_CHECK( message );
    Ref<SipsnHeaderUserToUser> header = sipsnHeaderUserToUserTryDecodeFromMessage(message);
    return header ? sipbnUuiTryDecodeFromHeaderUserToUser(header) : nullptr;
}

New<SipsnHeaderUserToUser> sipbnUuiEncodeToHeaderUserToUser(SipbnUui* uui) {
    if (sipbnUuiValuesLength(uui) == 0) return nullptr;
    Ref<SipsnHeaderUserToUser> header = sipsnHeaderUserToUserCreate();
    for (SipbnUuiValue* value : pb::elements<SipbnUuiValue>(uui->values))
        sipsnHeaderUserToUserAppendUuiValue(&header, Ref(sipbnUuiValueEncode(value)));
    return header;
}

void sipbnUuiEncodeToMessage(SipbnUui* uui, Ref<SipsnMessage>* message) {
    PB_CHECK( message );
    PB_CHECK( *message );
    sipsnHeaderUserToUserEncodeToMessage(Ref(sipbnUuiEncodeToHeaderUserToUser(uui)), message);
}
