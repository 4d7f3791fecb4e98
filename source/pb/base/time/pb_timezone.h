// Time zones by name: Windows and IANA names of each, and the host's own zone.
#pragma once
#include "pb/object/pb_object.h"

struct PbVector;

extern "C" {
New<PbString> pbTimezoneWindowsToIana(PbString* name);  // null for an unknown name
New<PbString> pbTimezoneIanaToWindows(PbString* name);
int pbTimezoneWindowsOk(PbString* name);
int pbTimezoneIanaOk(PbString* name);
New<PbVector> pbTimezoneList();  // the IANA names
New<PbString> pbTimezone();      // the host's, "" when none is found
int64_t pbTimezoneUtcOffset();   // seconds east of UTC, now
void pb___TimezoneStartup();
void pb___TimezoneShutdown();
void pb___TimezoneStartupImp();
void pb___TimezoneShutdownImp();
}
