// Helps to write a back end as a record with member functions. It is for the files of this module alone.
#pragma once
#include "in/peer/in_peer.h"

namespace in {
// The part of a closure that a member function belongs to: the closure itself, or one of its bases.
template <class Owner, class Function> Owner& ownerOf(Function Owner::*, std::type_identity_t<Owner>& closure) {
    return closure;
}

// A member function as an entry of a peer's table: slot<Closure, &Closure::halt>. The types of its result and arguments
// are those that the table asks for. A closure of another sort ends the process.
template <class Closure, auto method, class Result, class... Args> Result slot(PbObj* closure, Args... args) {
    PB_CHECK( closure );
    return (ownerOf(method, *pb::from<Closure>(closure)).*method)(args...);
}

// Fills an out argument of a configuration function, unless it is null.
template <class T> void handOut(Ref<T>* optionalPlace, const Ref<T>& value) {
    if (optionalPlace) *optionalPlace = value;
}

inline void handOut(int64_t* optionalPlace, int64_t value) {
    if (optionalPlace) *optionalPlace = value;
}
}  // namespace in
