/*
 * Holds a place in a text as four independent parts and turns it into text for messages. The
 * macros make the accessors, and the creators build on them or on a copy of another location.
 * Since -1 marks an unknown number, the code tests for it before it counts or prints.
 */
#include "pb/io/pb_location.h"
#include "pb/object/pb_record.h"
#include "pb/sys/pb_int.h"

struct PbLocation : pb::Object<PbLocation, pb___sort_PB_LOCATION> {
    Ref<PbString> description;
    Ref<PbPath> path;
    int64_t line = -1;
    int64_t column = -1;

    New<PbString> toString() const {
        Ref<PbString> text = description ? description : Ref(pbStringCreate());
        // A path that cannot be encoded is left out, as if there were none.
        if (Ref<PbString> pathText = path ? pbPathTryEncode(path) : nullptr)
            pbStringDelimitedAppendCharDelimiter(&text, pathText, ':');
        if (line != -1 && column != -1) pbStringAppendFormatCstr(&text, "(%i,%i)", -1, line, column);
        else if (line != -1) pbStringAppendFormatCstr(&text, "(%i)", -1, line);
        return text;
    }
};

PB_DEFINE_TYPE(PbLocation, pbLocation, pb, PB_LOCATION);

PB_OPTIONAL(pbLocation, loc, Description, description, description, description);
PB_OPTIONAL(pbLocation, loc, Path, path, path, path);
// The last argument is the condition for a new value, so the setter refuses -1; the Del function
// makes the number unknown.
PB_OPTIONAL(pbLocation, loc, Line, line, line, line > 0);
PB_OPTIONAL(pbLocation, loc, Column, column, column, column > 0);

New<PbLocation> pbLocationCreate() { return pb::make<PbLocation>(); }

New<PbLocation> pbLocationCreateWithDescription(PbString* description) {
    Ref<PbLocation> loc = pbLocationCreate();
    pbLocationSetDescription(&loc, description);
    return loc;
}

New<PbLocation> pbLocationCreateWithPath(PbPath* path) {
    Ref<PbLocation> loc = pbLocationCreate();
    pbLocationSetPath(&loc, path);
    return loc;
}

New<PbLocation> pbLocationCreateWithLineOffsetAndColumn(PbLocation* optionalBase, int64_t lineOffset,
                                                        int64_t optionalColumn) {
    PB_CHECK( lineOffset >= 0 );
    PB_CHECK( optionalColumn == -1 || optionalColumn > 0 );
    Ref<PbLocation> loc = optionalBase ? pbLocationCreateFrom(optionalBase) : pbLocationCreate();
    if (loc->line == -1) loc->line = 1;
    PB_CHECK( PB_INT_ADD_OK( loc->line, lineOffset ) );
    loc->line += lineOffset;
    loc->column = optionalColumn;
    return loc;
}

New<PbLocation> pbLocationCreateFrom(PbLocation* source) {
    PB_CHECK( source );
    return pb::make<PbLocation>(*source);
}

static bool increase(Ref<PbLocation>* loc, int64_t PbLocation::*field, int64_t increment) {
    PB_CHECK( loc );
    PB_CHECK( *loc );
    PB_CHECK( increment >= 0 );
    // Leaves before PB_EDIT, so an unknown number causes no copy of a shared location.
    if ((*loc)->*field == -1) return false;
    int64_t& value = PB_EDIT( loc ).*field;
    value = PB_INT_ADD_OK(value, increment) ? value + increment : -1;
    return value != -1;
}

int pbLocationIncrementLine(Ref<PbLocation>* loc, int64_t increment) {
    return increase(loc, &PbLocation::line, increment);
}

int pbLocationIncrementColumn(Ref<PbLocation>* loc, int64_t increment) {
    return increase(loc, &PbLocation::column, increment);
}
