// A state that comes and goes, such as "readable". Setting an alert makes all registered alertables act and then
// forgets them, so they register again after each wake-up.
//
// Several threads may use one alert at the same time. A null argument aborts the program.
#pragma once
#include "pb/object/pb_object.h"

struct PbAlertable;

extern "C" {
PB_TYPE(PbAlert, pbAlert, pb, PB_ALERT);
New<PbAlert> pbAlertCreate();  // not set
int pbAlertIsSet(PbAlert* alert);

// Does nothing if the alert is set already. Otherwise the alertables act in the order in which they were added, on the
// calling thread and under the alert's lock. An action that calls Set, Add or Del on this alert ends the process.
void pbAlertSet(PbAlert* alert);

// Tells nobody.
void pbAlertUnset(PbAlert* alert);

// Add asks for one wake-up. If the alert is set, the alertable acts inside the call and is not registered. Adding it
// twice is the same as adding it once. Del cancels the wake-up, and so does releasing the last reference to the
// alertable. Del of one that is not registered does nothing.
void pbAlertAddAlertable(PbAlert* alert, PbAlertable* alertable);
void pbAlertDelAlertable(PbAlert* alert, PbAlertable* alertable);
}
