// The object runtime, on which every type of every module is built. An object is a record that begins with a PbObj,
// which holds its sort (its type at run time) and counts its references.
//
// References. A New<T> is a reference that a function hands to its caller, a Ref<T> is one that a variable or field
// holds, and a plain T* is lent for the time of a call. Any thread may retain and release any object. The thread that
// releases the last reference frees it.
//
// Values. A value (a string, a store, a set of options) never changes while more than one reference to it exists, so
// any number of threads may read it without a lock. A function that changes a value takes the address of a Ref<T>: if
// others hold the object too, it puts a changed copy into the Ref and releases the original. The address of a lent T*
// doesn't compile. The Ref itself is not protected: threads that share one need a lock.
//
// A null object ends the process in every C function of this file.
#pragma once
#include <atomic>
#include <compare>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <utility>
#include "pb/sys/pb_abort.h"
#include "pb/sys/pb_memory.h"

constexpr int PB_TRUE = 1;
constexpr int PB_FALSE = 0;

struct PbModule;
struct PbObjLog;
struct PbSort;
struct PbString;

// The values of PbObj::type.
enum : int64_t { PB___OBJ_TYPE_OBJECT, PB___OBJ_TYPE_SORT, PB___OBJ_TYPE_MODULE };

// The header of every object. Its layout is the same in all modules.
struct PbObj {
    int64_t type = PB___OBJ_TYPE_OBJECT;
    PbSort* sort = nullptr;            // null for a sort and a module; pbObjSort knows theirs
    std::atomic<int64_t> unique = -1;  // -1 until pb___ObjUnique is first called
    std::atomic<int64_t> retainCount = 1;
    int64_t dbgObjectSize = 0;
    std::atomic<int64_t> dbgAllocationSize = 0;
    PbObjLog* logFirst = nullptr;  // see pb___ObjLogAppend
    PbObjLog* logLast = nullptr;
    PbObj* odbPrevious = nullptr;  // the list of the living objects of a sort, if the runtime keeps it
    PbObj* odbNext = nullptr;
};

static_assert(sizeof(PbObj) == 80);

namespace pb {
// The result of a function that hands its caller a new reference: a plain pointer to C callers. In C++ it only fits
// into a Ref, so it is neither lost nor retained twice.
template <class T> struct [[nodiscard]] New {
    T* obj;

    explicit New(T* owned) : obj(owned) {}

    New(std::nullptr_t) : obj(nullptr) {}
};
}  // namespace pb

using pb::New;

// The description of a type: one static record for each, which PB_DEFINE_TYPE makes.
struct PbSort : PbObj {
    PbModule* module;
    const char* name;
    void (*freeFunc)(PbObj*);                // releases what the object holds, but not its memory; may be null
    int64_t (*compareFunc)(PbObj*, PbObj*);  // null: pbObjDefaultCompareFunc
    New<PbString> (*toStringFunc)(PbObj*);   // null: pbObjDefaultToStringFunc
    std::atomic<int64_t> liveObjects = 0;    // not a count, but the index of this sort's counters in pb_object.cc
    PbObj* objectsFirst = nullptr;
    PbObj* objectsLast = nullptr;
    PbSort* sortsPrevious = nullptr;
    PbSort* sortsNext = nullptr;
};

extern "C" {
// Allocates a record of size bytes, the header included, and initializes only the header. C++ code uses pb::make.
New<PbObj> pb___ObjCreate(int64_t size, PbSort* sort);

// The parts of pb::Object, pb::makeImmortal and pb::release that are not inline.
void pb___ObjInitialize(PbObj* obj, int64_t size, PbSort* sort);
void pb___ObjMakeImmortal(PbObj* obj);
void pb___ObjFree(PbObj* thisObj);

New<PbObj> pbObjRetain(PbObj* obj);
void pbObjRelease(PbObj* obj);
PbSort* pbObjSort(PbObj* thisObj);

// Orders any two objects, and returns -1, 0 or 1. Objects of different sorts are ordered by the names of their sorts.
int64_t pbObjCompare(PbObj* objA, PbObj* objB);

// The text of any object. Never returns null.
New<PbString> pbObjToString(PbObj* thisObj);

// For sorts without an order or a text of their own. An object is equal only to itself, and its text is the name of
// its sort followed by its unique number.
int64_t pbObjDefaultCompareFunc(PbObj* thisObj, PbObj* thatObj);
New<PbString> pbObjDefaultToStringFunc(PbObj* thisObj);

// A number that no other living object has. It is used again after the object is freed. -1 for a sort or a module.
int64_t pb___ObjUnique(PbObj* thisObj);

// How many of the module's sorts have living objects. Unloading waits until this is 0.
int64_t pb___ModuleLiveSorts(PbModule* module);

// Atomic operations on a count of references. Increment and Decrement return the new value.
int64_t pb___RetainCountIncrement(std::atomic<int64_t>* count);
int64_t pb___RetainCountDecrement(std::atomic<int64_t>* count);
int64_t pb___RetainCountValue(std::atomic<int64_t>* count);

// For memory reports, in bytes: the size of the record, and of the further memory that the object says it holds. Only
// one thread at a time may set the latter. A negative size ends the process.
int64_t pb___ObjDbgObjectSize(PbObj* thisObj);
int64_t pb___ObjDbgAllocationSize(PbObj* thisObj);
void pb___ObjDbgSetAllocationSize(PbObj* thisObj, int64_t size);
void pb___ObjDbgSetAllocationSizeN(PbObj* thisObj, int64_t count, int64_t size);

void pb___ObjStartup();
void pb___ObjShutdown();
}

namespace pb {
// The references of an immortal object are not counted.
constexpr int64_t immortalCount = int64_t(1) << 62;

inline bool isCounted(PbObj* obj) { return obj && obj->retainCount.load(std::memory_order_relaxed) < immortalCount; }

// Unlike the C functions, retain and release accept null.
template <class T> T* retain(T* obj) {
    auto* header = reinterpret_cast<PbObj*>(obj);
    if (isCounted(header)) ++header->retainCount;
    return obj;
}

template <class T> void release(T* obj) {
    auto* header = reinterpret_cast<PbObj*>(obj);
    if (isCounted(header) && --header->retainCount == 0) pb___ObjFree(header);
}

// Releases a module's global and sets it to an invalid address, so that a later use crashes. Globals are plain pointers
// because no destructor may run at exit.
template <class T> void drop(T*& global) {
    release(global);
    global = reinterpret_cast<T*>(-1);
}

// A field or variable that holds one reference, or null. It retains a plain pointer and takes over a New.
template <class T> class Ref {
    T* obj = nullptr;

public:
    Ref() = default;

    Ref(T* borrowed) : obj(retain(borrowed)) {}

    Ref(New<T> owned) : obj(owned.obj) {}

    Ref(const Ref& other) : Ref(other.obj) {}

    Ref(Ref&& other) noexcept : obj(other.obj) { other.obj = nullptr; }

    ~Ref() { drop(obj); }

    Ref& operator=(Ref other) noexcept {
        std::swap(obj, other.obj);
        return *this;
    }

    // Lends the object, as in f(Ref(g())). Beware of T* t = Ref(g()), which dangles: clang refuses it, but g++ is
    // silent.
#ifdef __clang__
    operator T*() const [[clang::lifetimebound]] { return obj; }
#else
    operator T*() const { return obj; }
#endif

    operator New<T>() const& { return New<T>(retain(obj)); }  // handed out as a result

    operator New<T>() && { return New<T>(std::exchange(obj, nullptr)); }

    T* operator->() const { return obj; }

    T& operator*() const { return *obj; }

    // Orders by pbObjCompare, with null first. But ==, std::less<> and the defaults of std::ranges compare pointers.
    template <std::same_as<Ref> R> friend std::strong_ordering operator<=>(const R& a, const R& b) {
        if (!a.obj || !b.obj) return (a.obj != nullptr) <=> (b.obj != nullptr);
        return pbObjCompare(reinterpret_cast<PbObj*>(a.obj), reinterpret_cast<PbObj*>(b.obj)) <=> 0;
    }
};

// A plain pointer that owns its reference, as a module's global does, in the form of a Ref. It is for functions that
// change a value: pbDictSetIntKey(pb::refOf(names), ...).
template <class T> Ref<T>* refOf(T*& owner) {
    static_assert(sizeof(Ref<T>) == sizeof(T*));
    return reinterpret_cast<Ref<T>*>(&owner);
}

// What a type's ...Sort and ...From functions do, for templates that know only the record's name.
template <class T> PbSort* sortOf() { return sortOfRecord(static_cast<T*>(nullptr)); }

// Returns null for null. An object of another sort ends the process.
template <class T> T* from(PbObj* obj) {
    if constexpr (!std::same_as<T, PbObj>) PB_CHECK_MESSAGE("stdfunc from", !obj || pbObjSort(obj) == sortOf<T>());
    return reinterpret_cast<T*>(obj);
}

// The same for a reference that a function hands out: pb::from<InFilterEntry>(pbVectorObjAt(entries, idx))
template <class T, std::same_as<PbObj> Obj> New<T> from(New<Obj> owned) { return New<T>(from<T>(owned.obj)); }

// Makes an object with one reference: make<InOptions>(), or make<InOptions>(*source) for a copy.
template <class T, class... Args> New<T> make(const Args&... args) { return New<T>(new T(args...)); }

// Stops counting the references of an object that all threads share, such as the empty string, so that they do not
// compete for its count. The object is never freed, and shutdown does not wait for it.
template <class T> T* makeImmortal(New<T> owned) {
    pb___ObjMakeImmortal(reinterpret_cast<PbObj*>(owned.obj));
    return owned.obj;
}

// The base class of every record. A copy of a record gets a header of its own, with one reference.
template <class T, PbSort& sortOfT> class Object : public PbObj {
    template <class U, class... Args> friend New<U> make(const Args&... args);

    static void* operator new(size_t size) { return pbMemAlloc(int64_t(size)); }

    static void operator delete(void* block) { pbMemFree(block); }

public:
    Object() { pb___ObjInitialize(this, sizeof(T), &sortOfT); }

    Object(const Object&) : Object() {}

    Object& operator=(const Object&) = delete;

    // Headers take no part in the order of values, so a record may default its operator<=>.
    template <std::same_as<Object> O> friend std::strong_ordering operator<=>(const O&, const O&) {
        return std::strong_ordering::equal;
    }
};

// Copy-on-write: returns the caller's object for changing. If others hold it too, *ref is first replaced by a copy.
template <class T> T& edit(Ref<T>* ref) {
    if ((*ref)->retainCount > 1) *ref = make<T>(**ref);
    return **ref;
}

// freeFunc, compareFunc and toStringFunc fill the sort of a record. A record that declares operator<=> is ordered by
// it, and one that has toString() is printed by it. The others get the default order and text.
template <class T> void freeFunc(PbObj* obj) { static_cast<T*>(obj)->~T(); }

// Finds out whether a record declares operator<=>: if it does, that name is ambiguous in WithOtherOrder. Trying to call
// the operator would not do. One that is defaulted over a field without an order is silently deleted, and the record
// would then be compared by identity in place of failing to compile.
struct OtherOrder {
    void operator<=>(const OtherOrder&) const;
};

template <class T> struct WithOtherOrder : T, OtherOrder {};

template <class T> constexpr auto compareFunc() -> int64_t (*)(PbObj*, PbObj*) {
    if constexpr (requires { &WithOtherOrder<T>::operator<=>; }) {
        return nullptr;
    } else {
        return [](PbObj* a, PbObj* b) -> int64_t {
            auto order = *static_cast<const T*>(a) <=> *static_cast<const T*>(b);
            return order < 0 ? -1 : order > 0;
        };
    }
}

// pbObjCompare, for two objects whose record is known: its operator<=> is called directly.
template <class T> [[gnu::always_inline]] inline int64_t compare(T* a, T* b) {
    if constexpr (!requires { &WithOtherOrder<T>::operator<=>; }) {
        if (a != b && a->sort == b->sort) {
            auto order = *a <=> *b;
            return order < 0 ? -1 : order > 0;
        }
    }
    return pbObjCompare(a, b);
}

template <class T> constexpr auto toStringFunc() -> New<PbString> (*)(PbObj*) {
    if constexpr (requires(const T& a) { a.toString(); })
        return [](PbObj* obj) { return static_cast<const T*>(obj)->toString(); };
    else return nullptr;
}
}  // namespace pb

using pb::Ref;

// pb::edit for an exported function: it first checks that neither ref nor *ref is null.
#define PB_EDIT(ref) (PB_CHECK( ref ), PB_CHECK( *ref ), pb::edit(ref))

// The functions that every type has. PB_TYPE declares them in a header, and PB_DEFINE_TYPE defines them after the
// record:
//     PB_TYPE(InAddress, inAddress, in, IN_ADDRESS);
// gives the sort in___sort_IN_ADDRESS and
//     inAddressSort                       that sort
//     inAddressRetain, inAddressRelease   take and give up a reference
//     inAddressObj                        the same object as a PbObj, without a new reference; null for null
//     inAddressFrom                       the way back; null for null, and another sort ends the process
//     inAddressToString                   as pbObjToString
//     inAddressCompare, inAddressEquals   as pbObjCompare
// Except in Obj and From, a null object ends the process.
#define PB_TYPE(Type, name, module, SORT)                                                  \
    struct Type;                                                                           \
    using name##___Record = Type;                                                          \
    extern PbModule module##___module;                                                     \
    extern PbSort module##___sort_##SORT;                                                  \
    PbSort* name##Sort();                                                                  \
    extern "C++" constexpr PbSort* sortOfRecord(Type*) { return &module##___sort_##SORT; } \
    New<Type> name##Retain(Type* obj);                                                     \
    void name##Release(Type* obj);                                                         \
    PbObj* name##Obj(Type* obj);                                                           \
    Type* name##From(PbObj* obj);                                                          \
    New<PbString> name##ToString(Type* obj);                                               \
    int64_t name##Compare(Type* objA, Type* objB);                                         \
    int name##Equals(Type* objA, Type* objB)

#define PB_DEFINE_TYPE(Type, name, module, SORT)                                                   \
    static_assert(!std::is_polymorphic_v<Type>, "virtual functions would move the object header"); \
    constinit PbSort module##___sort_##SORT = {                                                    \
        {PB___OBJ_TYPE_SORT}, &module##___module,      #SORT,                                      \
        pb::freeFunc<Type>,   pb::compareFunc<Type>(), pb::toStringFunc<Type>()};                  \
    PB_DEFINE_FAMILY(Type, name, module, SORT)

// Defines only the functions, for a type whose PbSort is written by hand.
#define PB_DEFINE_FAMILY(Type, name, module, SORT)                                         \
    PbSort* name##Sort() { return &module##___sort_##SORT; }                               \
    New<Type> name##Retain(Type* obj) {                                                    \
        PB_CHECK_MESSAGE("stdfunc retain", obj);                                           \
        return New(pb::retain(obj));                                                       \
    }                                                                                      \
    void name##Release(Type* obj) {                                                        \
        PB_CHECK_MESSAGE("stdfunc release", obj);                                          \
        pb::release(obj);                                                                  \
    }                                                                                      \
    PbObj* name##Obj(Type* obj) { return obj; }                                            \
    Type* name##From(PbObj* obj) {                                                         \
        PB_CHECK_MESSAGE("stdfunc from", !obj || pbObjSort(obj)==&module##___sort_##SORT); \
        return static_cast<Type*>(obj);                                                    \
    }                                                                                      \
    New<PbString> name##ToString(Type* obj) {                                              \
        PB_CHECK_MESSAGE("stdfunc tostring", obj);                                         \
        return pbObjToString(obj);                                                         \
    }                                                                                      \
    int64_t name##Compare(Type* objA, Type* objB) {                                        \
        PB_CHECK_MESSAGE("stdfunc compare a", objA);                                       \
        PB_CHECK_MESSAGE("stdfunc compare b", objB);                                       \
        return pb::compare(objA, objB);                                                    \
    }                                                                                      \
    int name##Equals(Type* objA, Type* objB) { return pbObjCompare(objA, objB) == 0; }
