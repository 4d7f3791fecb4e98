/*
 * Wraps single values in small objects, so that code which handles objects can order them and, for
 * truth values, numbers and null, turn them into text. The Create functions for truth values and
 * null hand out shared objects, which the startup functions must have made before; the others make
 * a new object per call. A pointer box can also own what it points to and free it in its
 * destructor.
 */
#include "pb/base/value/pb_boxed.h"
#include <cmath>
#include "pb/base/text/pb_format.h"
#include "pb/object/pb_record.h"
#include "pb/sys/pb_real.h"

struct PbBoxedBool : pb::Object<PbBoxedBool, pb___sort_PB_BOXED_BOOL> {
    // The constructor takes a bool, so this is 0 or 1, and the default comparison puts false
    // before true.
    int value;

    explicit PbBoxedBool(bool value) : value(value) {}

    auto operator<=>(const PbBoxedBool&) const = default;

    New<PbString> toString() const { return pbFormatEncodeBool(value, 0, 0); }
};

PB_DEFINE_TYPE(PbBoxedBool, pbBoxedBool, pb, PB_BOXED_BOOL);

struct PbBoxedInt : pb::Object<PbBoxedInt, pb___sort_PB_BOXED_INT> {
    int64_t value;

    explicit PbBoxedInt(int64_t value) : value(value) {}

    auto operator<=>(const PbBoxedInt&) const = default;

    New<PbString> toString() const { return pbFormatEncodeInt(value, 10, 0, 0); }
};

PB_DEFINE_TYPE(PbBoxedInt, pbBoxedInt, pb, PB_BOXED_INT);

struct PbBoxedReal : pb::Object<PbBoxedReal, pb___sort_PB_BOXED_REAL> {
    double value;

    explicit PbBoxedReal(double value) : value(value) {}

    // NaN comes last. If it had no place in the order, a NaN key would break the search for a dictionary's other keys.
    std::strong_ordering operator<=>(const PbBoxedReal& other) const {
        bool isNan = std::isnan(value);
        bool isOtherNan = std::isnan(other.value);
        // With a NaN on either side the two flags are compared: 1.0 against NaN gives false <=>
        // true, which is less, and two NaNs are equal. Otherwise the sign of pbRealCompare
        // decides.
        return isNan || isOtherNan ? isNan <=> isOtherNan : pbRealCompare(value, other.value) <=> 0;
    }

    New<PbString> toString() const { return pbFormatEncodeReal(value, 10, 0, -1, 0); }
};

PB_DEFINE_TYPE(PbBoxedReal, pbBoxedReal, pb, PB_BOXED_REAL);

struct PbBoxedNull : pb::Object<PbBoxedNull, pb___sort_PB_BOXED_NULL> {
    New<PbString> toString() const { return pb::string("null"); }
};

PB_DEFINE_TYPE(PbBoxedNull, pbBoxedNull, pb, PB_BOXED_NULL);

struct PbBoxedUnique : pb::Object<PbBoxedUnique, pb___sort_PB_BOXED_UNIQUE> {};

PB_DEFINE_TYPE(PbBoxedUnique, pbBoxedUnique, pb, PB_BOXED_UNIQUE);

struct PbBoxedPointer : pb::Object<PbBoxedPointer, pb___sort_PB___BOXED_POINTER> {
    void* pointer;
    // Null means that the box does not own the pointer, and the destructor then leaves it alone.
    void (*freePointer)(void*);

    PbBoxedPointer(void* pointer, void (*freePointer)(void*)) : pointer(pointer), freePointer(freePointer) {}

    ~PbBoxedPointer() {
        if (freePointer) freePointer(pointer);
    }

    // The built-in order of pointers into unrelated objects is unspecified; std::compare_three_way
    // gives a total order.
    auto operator<=>(const PbBoxedPointer& other) const { return std::compare_three_way()(pointer, other.pointer); }
};

PB_DEFINE_TYPE(PbBoxedPointer, pb___BoxedPointer, pb, PB___BOXED_POINTER);

static PbBoxedBool* globalTrue;
static PbBoxedBool* globalFalse;

void pb___BoxedBoolStartup() {
    // The static array is filled on the first call alone, so a later startup sets the globals to
    // the same two objects again.
    static PbBoxedBool* const immortals[] = {pb::makeImmortal(pb::make<PbBoxedBool>(false)),
                                             pb::makeImmortal(pb::make<PbBoxedBool>(true))};
    globalFalse = immortals[0];
    globalTrue = immortals[1];
}

void pb___BoxedBoolShutdown() {
    PB_CHECK( globalTrue );
    PB_CHECK( globalFalse );
    pb::drop(globalTrue);
    pb::drop(globalFalse);
}

static PbBoxedNull* globalNull;

void pb___BoxedNullStartup() {
    static PbBoxedNull* const immortal = pb::makeImmortal(pb::make<PbBoxedNull>());
    globalNull = immortal;
}

void pb___BoxedNullShutdown() { pb::drop(globalNull); }

// A nonzero value such as 5 gives the shared true object, whose value reads back as 1. Before
// pb___BoxedBoolStartup both globals are null.
New<PbBoxedBool> pbBoxedBoolCreate(int value) { return New(value ? globalTrue : globalFalse); }

PB_GET(pbBoxedBool, box, Value, value);

New<PbBoxedInt> pbBoxedIntCreate(int64_t value) { return pb::make<PbBoxedInt>(value); }

PB_GET(pbBoxedInt, box, Value, value);

New<PbBoxedReal> pbBoxedRealCreate(double value) { return pb::make<PbBoxedReal>(value); }

PB_GET(pbBoxedReal, box, Value, value);

New<PbBoxedNull> pbBoxedNullCreate() { return New(globalNull); }

New<PbBoxedUnique> pbBoxedUniqueCreate() { return pb::make<PbBoxedUnique>(); }

New<PbBoxedPointer> pb___BoxedPointerCreate(void* pointer, void (*freeFunc)(void*)) {
    return pb::make<PbBoxedPointer>(pointer, freeFunc);
}

void* pb___BoxedPointerValue(PbBoxedPointer* box) {
    PB_CHECK( box );
    return box->pointer;
}
