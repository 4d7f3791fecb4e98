// What every type of every module is made of: the object header, fields that hold references, copy-on-write, and the
// eight functions that every type exports.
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

constexpr int PB_TRUE = 1, PB_FALSE = 0;

struct PbModule;
struct PbObjLog;
struct PbSort;
struct PbString;

struct PbObj {         // ten words, the same in every module
    int64_t type = 0;  // 0 object, 1 sort, 2 module
    PbSort* sort = nullptr;
    std::atomic<int64_t> unique = -1;
    std::atomic<int64_t> retainCount = 1;
    int64_t dbgObjectSize = 0;
    std::atomic<int64_t> dbgAllocationSize = 0;
    PbObjLog* logFirst = nullptr;
    PbObjLog* logLast = nullptr;
    PbObj* odbPrevious = nullptr;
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

struct PbSort : PbObj {  // one static record for each type
    PbModule* module;
    const char* name;
    void (*freeFunc)(PbObj*);
    int64_t (*compareFunc)(PbObj*, PbObj*);
    New<PbString> (*toStringFunc)(PbObj*);
    std::atomic<int64_t> liveObjects = 0;  // the row of its counts, see pb_object.cc
    PbObj* objectsFirst = nullptr;
    PbObj* objectsLast = nullptr;
    PbSort* sortsPrevious = nullptr;
    PbSort* sortsNext = nullptr;
};

extern "C" {
New<PbObj> pb___ObjCreate(int64_t size, PbSort* sort);  // for records that are no C++ objects
void pb___ObjInitialize(PbObj* obj, int64_t size, PbSort* sort);
void pb___ObjMakeImmortal(PbObj* obj);
void pb___ObjFree(PbObj* thisObj);

New<PbObj> pbObjRetain(PbObj* obj);
void pbObjRelease(PbObj* obj);
PbSort* pbObjSort(PbObj* thisObj);
int64_t pbObjCompare(PbObj* objA, PbObj* objB);  // a total order over all objects
New<PbString> pbObjToString(PbObj* thisObj);
int64_t pbObjDefaultCompareFunc(PbObj* thisObj, PbObj* thatObj);
New<PbString> pbObjDefaultToStringFunc(PbObj* thisObj);
int64_t pb___ObjUnique(PbObj* thisObj);  // assigned when first asked for
int64_t pb___ModuleLiveSorts(PbModule* module);

int64_t pb___RetainCountIncrement(std::atomic<int64_t>* count);  // these return the new value
int64_t pb___RetainCountDecrement(std::atomic<int64_t>* count);
int64_t pb___RetainCountValue(std::atomic<int64_t>* count);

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

template <class T> T* retain(T* obj) {
    auto* header = reinterpret_cast<PbObj*>(obj);
    if (isCounted(header)) ++header->retainCount;
    return obj;
}

template <class T> void release(T* obj) {
    auto* header = reinterpret_cast<PbObj*>(obj);
    if (isCounted(header) && --header->retainCount == 0) pb___ObjFree(header);
}

// Lets go of a module's global and leaves it invalid. Globals are plain pointers: nothing of theirs runs at exit.
template <class T> void drop(T*& global) {
    release(global);
    global = reinterpret_cast<T*>(-1);
}

// A field or variable that holds one reference, or none.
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

    // Lent for a call, as in f(Ref(g())). T* t = Ref(g()); would dangle: clang refuses it, g++ is silent.
    operator T*() const [[clang::lifetimebound]] { return obj; }

    operator New<T>() const& { return New<T>(retain(obj)); }  // handed out as a result

    operator New<T>() && { return New<T>(std::exchange(obj, nullptr)); }

    T* operator->() const { return obj; }

    T** operator&() { return &obj; }  // for functions that change the caller's reference

    // By the order of the objects, none first. (== asks for the same object, as between pointers.)
    template <std::same_as<Ref> R> friend std::strong_ordering operator<=>(const R& a, const R& b) {
        if (!a.obj || !b.obj) return (a.obj != nullptr) <=> (b.obj != nullptr);
        return pbObjCompare(reinterpret_cast<PbObj*>(a.obj), reinterpret_cast<PbObj*>(b.obj)) <=> 0;
    }
};

// What a type's ...Sort and ...From functions do, for templates that know only the record's name.
template <class T> PbSort* sortOf() { return sortOfRecord(static_cast<T*>(nullptr)); }

template <class T> T* from(PbObj* obj) {
    if constexpr (!std::same_as<T, PbObj>) PB_CHECK_MESSAGE("stdfunc from", !obj || pbObjSort(obj) == sortOf<T>());
    return reinterpret_cast<T*>(obj);
}

// Makes an object with one reference: make<InOptions>(), or make<InOptions>(*source) for a copy.
template <class T, class... Args> New<T> make(const Args&... args) { return New<T>(new T(args...)); }

// For what the runtime itself shares, such as the empty string: all threads would write the same count of references.
// Shutdown leaves an immortal object alone, since anyone may still hold it, and does not wait for it.
template <class T> T* makeImmortal(New<T> owned) {
    pb___ObjMakeImmortal(reinterpret_cast<PbObj*>(owned.obj));
    return owned.obj;
}

// The base of every record. A copy is an object of its own.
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

// Copy-on-write: the caller's object, after replacing one that others hold too by a private copy.
template <class T> T& edit(T** ref) {
    if ((*ref)->retainCount > 1) {
        T* old = *ref;
        *ref = make<T>(*old).obj;
        release(old);
    }
    return **ref;
}

// The functions of a sort. A record that declares operator<=> is ordered by it, one with toString() prints so; the
// others have the default order (identity) and text.
template <class T> void freeFunc(PbObj* obj) { static_cast<T*>(obj)->~T(); }

// An operator<=> that is defaulted over a field without an order is deleted, not an error. Beside another one its name
// is ambiguous all the same, which tells that it was declared.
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
template <class T> int64_t compare(T* a, T* b) {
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

#define PB_EDIT(ref) (PB_CHECK( ref ), PB_CHECK( *ref ), pb::edit(ref))

// The type family. PB_TYPE declares it in a header, PB_DEFINE_TYPE defines it after the record:
//     PB_TYPE(InAddress, inAddress, in, IN_ADDRESS);
// gives inAddressSort, Retain, Release, Obj, From, ToString, Compare, Equals and in___sort_IN_ADDRESS.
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

#define PB_DEFINE_TYPE(Type, name, module, SORT)                                                                \
    static_assert(!std::is_polymorphic_v<Type>, "virtual functions would move the object header");              \
    constinit PbSort module##___sort_##SORT = {                                                                 \
        {1}, &module##___module, #SORT, pb::freeFunc<Type>, pb::compareFunc<Type>(), pb::toStringFunc<Type>()}; \
    PB_DEFINE_FAMILY(Type, name, module, SORT)

// The functions alone, for a sort that is written out.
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
