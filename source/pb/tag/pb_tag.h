// Tags are names that callers attach to things in order to filter by them. A tag is a plain string, and its definition
// may give it a colour. Any thread may call. A null string ends the process.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {
    PB_TAG_COLOR_RED,
    PB_TAG_COLOR_ORANGE,
    PB_TAG_COLOR_YELLOW,
    PB_TAG_COLOR_GREEN,
    PB_TAG_COLOR_BLUE,
    PB_TAG_COLOR_INDIGO,
    PB_TAG_COLOR_VIOLET,
    PB_TAG_COLOR_WHITE,
    PB_TAG_COLOR_GREY,
    PB_TAG_COLOR_BLACK
};

constexpr bool PB_TAG_COLOR_OK(int64_t color) { return color >= 0 && color <= PB_TAG_COLOR_BLACK; }

extern "C" {
int pbTagOk(PbString* tag);                   // whether it is a camelCase name (pb_name.h); private ones are allowed
int64_t pbTagColorFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> pbTagColorToString(int64_t color);  // an unknown colour ends the process
void pb___TagColorStartup();
void pb___TagColorShutdown();
}
