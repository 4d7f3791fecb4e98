/*
 * Joins a level, an optional location and a text into one diagnostic. The create functions that
 * take C strings or formats first make a PbString and end in pbMessageCreate, which checks the
 * level and the text. The accessors come from macros that repeat those checks for new values, so a
 * message keeps a valid level and a text that is not null.
 */
#include "pb/io/pb_message.h"
#include "pb/base/value/pb_enum.h"
#include "pb/object/pb_record.h"

struct PbMessage : pb::Object<PbMessage, pb___sort_PB_MESSAGE> {
    int64_t level;
    Ref<PbLocation> location;
    Ref<PbString> text;

    PbMessage(int64_t level, PbLocation* location, PbString* text) : level(level), location(location), text(text) {}

    New<PbString> toString() const {
        Ref<PbString> result = location ? pbLocationToString(location) : pbStringCreate();
        // Captures result by reference, so each call extends the same string and the order of the
        // calls below is the order of the parts.
        auto add = [&result](PbString* part) { pbStringDelimitedAppendCstrDelimiter(&result, part, ": ", -1); };
        if (level == PB_MESSAGE_LEVEL_WARNING) add(Ref(pb::string("warning")));
        if (level == PB_MESSAGE_LEVEL_ERROR) add(Ref(pb::string("error")));
        // An empty text is allowed but not added, so a warning at (3,7) without text reads "(3,7):
        // warning", with no delimiter at its end. The decorative and normal levels add no word.
        if (pbStringLength(text) > 0) add(text);
        return result;
    }
};

PB_DEFINE_TYPE(PbMessage, pbMessage, pb, PB_MESSAGE);

// A new level must be listed here as well as in the header, where PB_MESSAGE_LEVEL_OK must also
// cover it.
PB_DEFINE_ENUM(pb, MessageLevel, lvl, PB_MESSAGE_LEVEL_OK( lvl ), PB_NAME(PB_MESSAGE_LEVEL_DECORATIVE),
               PB_NAME(PB_MESSAGE_LEVEL_NORMAL), PB_NAME(PB_MESSAGE_LEVEL_WARNING), PB_NAME(PB_MESSAGE_LEVEL_ERROR));

New<PbMessage> pbMessageCreate(int64_t lvl, PbLocation* optionalLoc, PbString* text) {
    PB_CHECK( PB_MESSAGE_LEVEL_OK( lvl ) );
    PB_CHECK( text );
    return pb::make<PbMessage>(lvl, optionalLoc, text);
}

New<PbMessage> pbMessageCreateCstr(int64_t lvl, PbLocation* optionalLoc, const char* text, int64_t length) {
    return pbMessageCreate(lvl, optionalLoc, Ref(pbStringCreateFromCstr(text, length)));
}

New<PbMessage> pbMessageCreateWcstr(int64_t lvl, PbLocation* optionalLoc, const wchar_t* text, int64_t length) {
    return pbMessageCreate(lvl, optionalLoc, Ref(pbStringCreateFromWcstr(text, length)));
}

New<PbMessage> pbMessageCreateFormat(int64_t lvl, PbLocation* optionalLoc, PbString* format, ...) {
    Ref<PbString> text;
    PB_WITH_ARGS(format, text = pbStringCreateFromFormatArgList(format, args));
    return pbMessageCreate(lvl, optionalLoc, text);
}

New<PbMessage> pbMessageCreateFormatCstr(int64_t lvl, PbLocation* optionalLoc, const char* format, int64_t length,
                                         ...) {
    Ref<PbString> text;
    PB_WITH_ARGS(length, text = pbStringCreateFromFormatCstrArgList(format, length, args));
    return pbMessageCreate(lvl, optionalLoc, text);
}

New<PbMessage> pbMessageCreateFormatWcstr(int64_t lvl, PbLocation* optionalLoc, const wchar_t* format, int64_t length,
                                          ...) {
    Ref<PbString> text;
    PB_WITH_ARGS(length, text = pbStringCreateFromFormatWcstrArgList(format, length, args));
    return pbMessageCreate(lvl, optionalLoc, text);
}

New<PbMessage> pbMessageCreateFrom(PbMessage* source) {
    PB_CHECK( source );
    return pb::make<PbMessage>(*source);
}

// Level and text are plain fields and cannot be removed; only the location is optional and has Has
// and Del functions.
PB_FIELD(pbMessage, msg, Level, level, lvl, PB_MESSAGE_LEVEL_OK( lvl ));
PB_OPTIONAL(pbMessage, msg, Location, location, loc, loc);
PB_FIELD(pbMessage, msg, Text, text, text, text);
