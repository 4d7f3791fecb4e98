#include "cs/update/cs_update_backend.h"
#include "cs/update/cs_update_table.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/time/pb_time.h"

struct CsUpdateBackend : pb::Object<CsUpdateBackend, cs___sort_CS_UPDATE_BACKEND> {
    Ref<CsUpdateRecord> rec;

    ~CsUpdateBackend() { cs___UpdateTableDelRecord(rec); }
};

PB_DEFINE_TYPE(CsUpdateBackend, csUpdateBackend, cs, CS_UPDATE_BACKEND);

New<CsUpdateBackend> csUpdateBackendCreate(PbTime* tm, CsUpdateBackendUpdateFunc updateFunc, PbObj* userData) {
    Ref<CsUpdateBackend> backend = pb::make<CsUpdateBackend>();
    backend->rec = cs___UpdateRecordCreate(tm, updateFunc, userData);
    cs___UpdateTableAddRecord(backend->rec);
    return backend;
}

static New<CsUpdateBackend> create(PbString* date, CsUpdateBackendUpdateFunc updateFunc, PbObj* userData) {
    Ref<PbTime> pbt = pbTimeTryCreateFromString(date);
    PB_CHECK( pbt );
    return csUpdateBackendCreate(pbt, updateFunc, userData);
}

New<CsUpdateBackend> csUpdateBackendCreateCstr(const char* date, int64_t length, CsUpdateBackendUpdateFunc updateFunc,
                                               PbObj* userData) {
    return create(Ref(pbStringCreateFromCstr(date, length)), updateFunc, userData);
}

New<CsUpdateBackend> csUpdateBackendCreateWcstr(const wchar_t* date, int64_t length,
                                                CsUpdateBackendUpdateFunc updateFunc, PbObj* userData) {
    return create(Ref(pbStringCreateFromWcstr(date, length)), updateFunc, userData);
}
