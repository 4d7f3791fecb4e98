// What a tag means: a comment and a colour, if it has them.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;

extern "C" {
PB_TYPE(PbTagDefinition, pbTagDefinition, pb, PB_TAG_DEFINITION);
New<PbTagDefinition> pbTagDefinitionCreate(PbString* tag);
New<PbTagDefinition> pbTagDefinitionCreateFrom(PbTagDefinition* source);
New<PbStore> pbTagDefinitionStore(PbTagDefinition* def);
New<PbTagDefinition> pbTagDefinitionTryRestore(PbStore* store);  // null without a valid tag

New<PbString> pbTagDefinitionTag(PbTagDefinition* def);
void pbTagDefinitionSetTag(PbTagDefinition** def, PbString* tag);
New<PbString> pbTagDefinitionComment(PbTagDefinition* def);
int pbTagDefinitionHasComment(PbTagDefinition* def);
void pbTagDefinitionSetComment(PbTagDefinition** def, PbString* comment);
void pbTagDefinitionDelComment(PbTagDefinition** def);
int64_t pbTagDefinitionColor(PbTagDefinition* def);  // -1 when it has none
int pbTagDefinitionHasColor(PbTagDefinition* def);
void pbTagDefinitionSetColor(PbTagDefinition** def, int64_t color);
void pbTagDefinitionDelColor(PbTagDefinition** def);
}
