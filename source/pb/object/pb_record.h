// Helpers for writing a value type: pb::Setting for a field with a default, and rows that define the usual access
// functions of a field. These functions end the process for a null object, and the setters copy on write (pb_object.h).
#pragma once
#include "pb/object/pb_object.h"

namespace pb {
template <class Record, class Field>
concept HeldBy = std::same_as<Field, Ref<Record>>;

// A field of an options record that has a default. Assigning to it ends the default state, even if the value assigned
// equals the default; reset() brings that state back.
template <class T> struct Setting {
    bool isDefault = true;
    T value;
    T initial;  // the default

    explicit Setting(T initial) : value(initial), initial(initial) {}

    operator const T&() const { return value; }

    // A setting that holds an object can be returned from a getter as it is.
    template <HeldBy<T> U> operator New<U>() const { return value; }

    Setting& operator=(T newValue) {
        value = newValue;
        isDefault = false;
        return *this;
    }

    void reset() {
        value = initial;
        isDefault = true;
    }

    // For a default that depends on another setting. The value follows only while it is still the default.
    void setDefault(T newDefault) {
        initial = newDefault;
        if (isDefault) value = initial;
    }

    auto operator<=>(const Setting&) const = default;
};

// How a field crosses the C interface: a bool as int, an object as a pointer, a number as it is.
template <class Field> struct Abi {
    using Arg = Field;
    using Result = Field;
};

template <> struct Abi<bool> : Abi<int> {};

template <class T> struct Abi<Ref<T>> {
    using Arg = T*;
    using Result = New<T>;
};

template <class T> struct Abi<Setting<T>> : Abi<T> {};

// A number that is absent holds -1, an object null.
inline bool isPresent(int64_t field) { return field != -1; }

template <class T> bool isPresent(const Ref<T>& field) { return field != nullptr; }

template <class Field> void remove(Field& field) { field = -1; }

template <class T> void remove(Ref<T>& field) { field = nullptr; }
}  // namespace pb

// One row defines the access functions of a field, which the header declares one by one:
//     PB_OPTIONAL(inOptions, opt, Interface, interface, name, pbStringLength( name ) > 0);
// Its arguments are the type's prefix, the name of the object's parameter, the field's name in the functions and in the
// record, the name of the setter's parameter, and optionally a condition that the setter checks. For a field X:
//     PB_FIELD      inOptionsX, inOptionsSetX
//     PB_OPTIONAL   those two, inOptionsHasX, inOptionsDelX             an absent value reads as -1 or null
//     PB_SETTING    those two, inOptionsXDefault, inOptionsSetXDefault  for a pb::Setting
//     PB_LIMIT      all six                                             for a pb::Setting that may be absent
// A field that is never set has PB_GET, PB_HAS or both.
//
// A setter that does more than check and store is written by hand, beside PB_GET and PB_PRESENCE (Has and Del) or
// PB_DEFAULT (XDefault and SetXDefault). So is a setter whose condition contains a macro such as NULL, because the
// abort report of a row would show the macro expanded.
#define PB_GET(type, self, Name, member)                                                   \
    pb::Abi<decltype(type##___Record::member)>::Result type##Name(type##___Record* self) { \
        PB_CHECK( self );                                                                  \
        return self->member;                                                               \
    }
#define PB_SET(type, self, Name, member, argument, ...)                                                          \
    void type##Set##Name(Ref<type##___Record>* self, pb::Abi<decltype(type##___Record::member)>::Arg argument) { \
        __VA_OPT__(PB_CHECK( __VA_ARGS__ );)                                                                     \
        PB_EDIT( self ).member = argument;                                                                       \
    }
#define PB_HAS(type, self, Name, member)         \
    int type##Has##Name(type##___Record* self) { \
        PB_CHECK( self );                        \
        return pb::isPresent(self->member);      \
    }
#define PB_PRESENCE(type, self, Name, member) \
    PB_HAS(type, self, Name, member)          \
    void type##Del##Name(Ref<type##___Record>* self) { pb::remove(PB_EDIT( self ).member); }
#define PB_DEFAULT(type, self, Name, member)         \
    int type##Name##Default(type##___Record* self) { \
        PB_CHECK( self );                            \
        return self->member.isDefault;               \
    }                                                \
    void type##Set##Name##Default(Ref<type##___Record>* self) { PB_EDIT( self ).member.reset(); }

// The getter of an active object's field, which is read under the monitor or region named last. It needs pb_monitor.h.
#define PB_GET_LOCKED(type, self, Name, member, lock)                                      \
    pb::Abi<decltype(type##___Record::member)>::Result type##Name(type##___Record* self) { \
        PB_CHECK( self );                                                                  \
        pb::Guard guard(self->lock);                                                       \
        return self->member;                                                               \
    }

#define PB_FIELD(type, self, Name, member, ...) \
    PB_GET(type, self, Name, member) PB_SET(type, self, Name, member, __VA_ARGS__)
#define PB_OPTIONAL(type, self, Name, member, ...) \
    PB_FIELD(type, self, Name, member, __VA_ARGS__) PB_PRESENCE(type, self, Name, member)
#define PB_SETTING(type, self, Name, member, ...) \
    PB_FIELD(type, self, Name, member, __VA_ARGS__) PB_DEFAULT(type, self, Name, member)
#define PB_LIMIT(type, self, Name, member, ...) \
    PB_SETTING(type, self, Name, member, __VA_ARGS__) PB_PRESENCE(type, self, Name, member)
