// The dated updates, which bring stored configurations of older versions to the present form. Module cs runs them in
// the order of their dates; each does nothing to a configuration that is new enough.
#pragma once
#include "pb/object/pb_object.h"

struct CsUpdate;

extern "C" {
// Turns the TLS stacks of module in (IN_TLS_STACK) into INS_STACK objects.
void ins___Csupdate20220401Func(PbObj* userData, Ref<CsUpdate>* update);
void ins___Csupdate20220401Startup();
void ins___Csupdate20220401Shutdown();

// Moves the identity and the trust of each stack into a CRY_X509_STACK object of its own.
void ins___Csupdate20220915Func(PbObj* userData, Ref<CsUpdate>* update);
void ins___Csupdate20220915Startup();
void ins___Csupdate20220915Shutdown();
}
