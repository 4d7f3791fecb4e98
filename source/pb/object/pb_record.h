// The access functions of a record's fields.
#pragma once
#include "pb/object/pb_object.h"

namespace pb {
// A setting of an options record: its value, and whether that is still the default.
template <class T> struct Setting {
    bool isDefault = true;
    T value;
    T initial;

    explicit Setting(T initial) : value(initial), initial(initial) {}

    operator const T&() const { return value; }
    template <class U>
    requires std::same_as<T, Ref<U>>

    operator New<U>() const { return value; }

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

// One row gives the access functions of a field, which the header declares one by one:
//     PB_OPTIONAL(inOptions, opt, Interface, interface, name, pbStringLength( name ) > 0);
//                 type       self Name       member     argument of the setter, and what it must fulfil, if anything
//   PB_FIELD     inOptionsX, inOptionsSetX
//   PB_OPTIONAL  the same, inOptionsHasX, inOptionsDelX                     a value that may be absent
//   PB_SETTING   the same, inOptionsXDefault, inOptionsSetXDefault          a pb::Setting
//   PB_LIMIT     all six                                                    a pb::Setting that may be absent
// What is never set has PB_GET, PB_HAS or both.
// A setter that does more than check and store is written out, beside PB_GET, PB_PRESENCE or PB_DEFAULT. So is one
// whose condition has a macro in it, such as NULL: from a row the report would show what it stands for.
#define PB_GET(type, self, Name, member)                                                   \
    pb::Abi<decltype(type##___Record::member)>::Result type##Name(type##___Record* self) { \
        PB_CHECK( self );                                                                  \
        return self->member;                                                               \
    }
#define PB_SET(type, self, Name, member, argument, ...)                                                      \
    void type##Set##Name(type##___Record** self, pb::Abi<decltype(type##___Record::member)>::Arg argument) { \
        __VA_OPT__(PB_CHECK( __VA_ARGS__ );)                                                                 \
        PB_EDIT( self ).member = argument;                                                                   \
    }
#define PB_HAS(type, self, Name, member)         \
    int type##Has##Name(type##___Record* self) { \
        PB_CHECK( self );                        \
        return pb::isPresent(self->member);      \
    }
#define PB_PRESENCE(type, self, Name, member) \
    PB_HAS(type, self, Name, member)          \
    void type##Del##Name(type##___Record** self) { pb::remove(PB_EDIT( self ).member); }
#define PB_DEFAULT(type, self, Name, member)         \
    int type##Name##Default(type##___Record* self) { \
        PB_CHECK( self );                            \
        return self->member.isDefault;               \
    }                                                \
    void type##Set##Name##Default(type##___Record** self) { PB_EDIT( self ).member.reset(); }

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
