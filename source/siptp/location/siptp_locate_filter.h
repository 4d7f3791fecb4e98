// Tidies a vector of locations in place and keeps their order. An element that is no location ends the process.
#pragma once
#include "pb/object/pb_object.h"

struct InAddress;
struct PbVector;

extern "C" {
// Removes the locations of another IP version than that of the address.
void siptp___LocateFilterIncompatible(Ref<PbVector>* vec, InAddress* ina);

// Of the locations with one address only the first stays, with the subject alternative names of them all.
void siptp___LocateFilterDuplicates(Ref<PbVector>* vec);
}
