// Tags are short camelCase names that callers attach to things and filter by; a colour helps to tell them apart.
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
int pbTagOk(PbString* tag);
int64_t pbTagColorFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> pbTagColorToString(int64_t color);
void pb___TagColorStartup();
void pb___TagColorShutdown();
}
