// Registers what brings stored configurations of older versions to the form of a date, as long as the backend is held.
#pragma once
#include "pb/object/pb_object.h"

struct CsUpdate;
struct PbTime;

extern "C" {
using CsUpdateBackendUpdateFunc = void (*)(PbObj* userData, CsUpdate** update);

PB_TYPE(CsUpdateBackend, csUpdateBackend, cs, CS_UPDATE_BACKEND);
New<CsUpdateBackend> csUpdateBackendCreate(PbTime* tm, CsUpdateBackendUpdateFunc updateFunc, PbObj* userData);
New<CsUpdateBackend> csUpdateBackendCreateCstr(const char* date, int64_t length, CsUpdateBackendUpdateFunc updateFunc,
                                               PbObj* userData);
New<CsUpdateBackend> csUpdateBackendCreateWcstr(const wchar_t* date, int64_t length,
                                                CsUpdateBackendUpdateFunc updateFunc, PbObj* userData);
}
