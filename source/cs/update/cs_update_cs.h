// The updates of what module cs itself has stored.
#pragma once
#include "pb/object/pb_object.h"

struct CsUpdate;

extern "C" {
// Objects that were switched off lay in stubs, and are wrapped now.
void cs___Update20000101Startup();
void cs___Update20000101Shutdown();
void cs___Update20000101Func(PbObj* userData, CsUpdate** update);

// The preset of an object's wizard became an identifier.
void cs___Update20240402Startup();
void cs___Update20240402Shutdown();
void cs___Update20240402Func(PbObj* userData, CsUpdate** update);
}
