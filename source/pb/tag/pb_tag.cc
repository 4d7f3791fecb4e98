/*
 * Decides which strings are tags and gives each tag colour a name, with lookups both ways.
 */
#include "pb/tag/pb_tag.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/value/pb_enum.h"

int pbTagOk(PbString* tag) {
    PB_CHECK( tag );
    return pbNameCamelCaseOk(tag, PB_TRUE);
}

// PB_TAG_COLOR_OK accepts 0 (RED) to 9 (BLACK), which leaves -1 free for an unknown name.
PB_DEFINE_ENUM(pb, TagColor, color, PB_TAG_COLOR_OK( color ), PB_NAME(PB_TAG_COLOR_RED), PB_NAME(PB_TAG_COLOR_ORANGE),
               PB_NAME(PB_TAG_COLOR_YELLOW), PB_NAME(PB_TAG_COLOR_GREEN), PB_NAME(PB_TAG_COLOR_BLUE),
               PB_NAME(PB_TAG_COLOR_INDIGO), PB_NAME(PB_TAG_COLOR_VIOLET), PB_NAME(PB_TAG_COLOR_WHITE),
               PB_NAME(PB_TAG_COLOR_GREY), PB_NAME(PB_TAG_COLOR_BLACK));
