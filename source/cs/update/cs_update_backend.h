// Registers an update: a function that brings stored configurations of older versions to the form that was introduced
// on some date. It stays registered until the backend is freed. Any thread may create or release a backend, but not
// from inside an update.
#pragma once
#include "pb/object/pb_object.h"

struct CsUpdate;
struct PbTime;

extern "C" {
// Called for every configuration, however new. The function itself looks at the stored version of its module, and
// raises that when it has done its work.
using CsUpdateBackendUpdateFunc = void (*)(PbObj* userData, Ref<CsUpdate>* update);

// The date decides the order in which updates run. It is written like "2024-04-02"; an invalid one ends the
// process. The backend holds userData, which may be null.
PB_TYPE(CsUpdateBackend, csUpdateBackend, cs, CS_UPDATE_BACKEND);
New<CsUpdateBackend> csUpdateBackendCreate(PbTime* tm, CsUpdateBackendUpdateFunc updateFunc, PbObj* userData);
New<CsUpdateBackend> csUpdateBackendCreateCstr(const char* date, int64_t length, CsUpdateBackendUpdateFunc updateFunc,
                                               PbObj* userData);
New<CsUpdateBackend> csUpdateBackendCreateWcstr(const wchar_t* date, int64_t length,
                                                CsUpdateBackendUpdateFunc updateFunc, PbObj* userData);
}
