// The updates of what module cs itself has stored. Startup registers the function, Shutdown removes it. Each function
// leaves a configuration alone that has its version already, and may be called by any thread.
#pragma once
#include "pb/object/pb_object.h"

struct CsUpdate;

extern "C" {
// To version 1: an object that was switched off used to lie inside a CS_STUB, and becomes a disabled CS_WRAPPED.
void cs___Update20000101Startup();
void cs___Update20000101Shutdown();
void cs___Update20000101Func(PbObj* userData, Ref<CsUpdate>* update);

// To version 5: the wizard's preset in an object's meta data becomes the member "objectInformationId".
void cs___Update20240402Startup();
void cs___Update20240402Shutdown();
void cs___Update20240402Func(PbObj* userData, Ref<CsUpdate>* update);
}
