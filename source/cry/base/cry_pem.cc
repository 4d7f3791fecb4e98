#include "cry/base/cry_pem.h"

struct CryPem : pb::Object<CryPem, cry___sort_CRY_PEM> {
    Ref<PbString> label;
    Ref<PbBuffer> data;

    CryPem(PbString* label, PbBuffer* data) : label(label), data(data) {}

    auto operator<=>(const CryPem&) const = default;
};

PB_DEFINE_TYPE(CryPem, cryPem, cry, CRY_PEM);

New<CryPem> cryPemCreate() { return cry::createPem("", Ref(pbBufferCreate())); }

New<CryPem> cry::createPem(std::string_view label, PbBuffer* data) {
    return pb::make<CryPem>(Ref(pb::string(label)), data);
}

New<CryPem> cryPemCreateFrom(CryPem* source) {
    PB_CHECK( source );
    return pb::make<CryPem>(*source);
}

int cryPemLabelOk(PbString* label) {
    PB_CHECK( label );
    bool maySeparate = false;
    for (uint32_t ch : pb::chars(label)) {
        bool isSeparator = ch == ' ' || ch == '-';
        if (ch < ' ' || ch > '~' || (isSeparator && !maySeparate)) return PB_FALSE;
        maySeparate = !isSeparator;
    }
    return maySeparate || pbStringLength(label) == 0;
}

PB_FIELD(cryPem, pem, Label, label, label, cryPemLabelOk( label ));
PB_FIELD(cryPem, pem, Data, data, data, data);
