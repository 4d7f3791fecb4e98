// The names of time zones, in their Windows and IANA forms, and the zone of this computer. Names must match exactly,
// also in case. Any thread may call. A null name ends the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbVector;

extern "C" {
// These return null for an unknown name. A Windows zone covers several IANA zones; the result is the preferred one.
New<PbString> pbTimezoneWindowsToIana(PbString* name);
New<PbString> pbTimezoneIanaToWindows(PbString* name);
int pbTimezoneWindowsOk(PbString* name);
int pbTimezoneIanaOk(PbString* name);
New<PbVector> pbTimezoneList();  // all known IANA names, sorted

// The zone of this computer as the files in /etc name it, which are read at each call; "" when they name none.
New<PbString> pbTimezone();

// How many seconds local time is ahead of UTC now; 0 when the system does not tell.
int64_t pbTimezoneUtcOffset();

void pb___TimezoneStartup();
void pb___TimezoneShutdown();
void pb___TimezoneStartupImp();
void pb___TimezoneShutdownImp();
}
