// A state that comes and goes, such as "readable". Setting it acts on all who are registered and forgets them: they
// register again after each wake-up. Whoever registers while it is set is told at once.
#pragma once
#include "pb/object/pb_object.h"

struct PbAlertable;

extern "C" {
PB_TYPE(PbAlert, pbAlert, pb, PB_ALERT);
New<PbAlert> pbAlertCreate();
int pbAlertIsSet(PbAlert* alert);
void pbAlertSet(PbAlert* alert);
void pbAlertUnset(PbAlert* alert);
void pbAlertAddAlertable(PbAlert* alert, PbAlertable* alertable);
void pbAlertDelAlertable(PbAlert* alert, PbAlertable* alertable);
}
