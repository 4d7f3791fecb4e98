// Tidies a vector of locations in place and keeps their order. An element that is no location ends the process.
#pragma once

struct InAddress;
struct PbVector;

extern "C" {
// Removes the locations of another IP version than that of the address.
void siptp___LocateFilterIncompatible(PbVector** vec, InAddress* ina);

// Of the locations with one address only the first stays, with the subject alternative names of them all.
void siptp___LocateFilterDuplicates(PbVector** vec);
}
