// The definition of a tag, as a value: the tag, and optionally a comment and a colour. As with every value (see
// pb_object.h), any thread may read it, and a function that changes it first replaces the caller's reference by a copy
// if others hold it too. A null argument, a tag that fails pbTagOk and an unknown colour end the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbStore;

extern "C" {
PB_TYPE(PbTagDefinition, pbTagDefinition, pb, PB_TAG_DEFINITION);
New<PbTagDefinition> pbTagDefinitionCreate(PbString* tag);
New<PbTagDefinition> pbTagDefinitionCreateFrom(PbTagDefinition* source);

// The store has the members "tag", "comment" and "color". TryRestore returns null if it has no valid tag, and ignores
// an unknown colour.
New<PbStore> pbTagDefinitionStore(PbTagDefinition* def);
New<PbTagDefinition> pbTagDefinitionTryRestore(PbStore* store);

New<PbString> pbTagDefinitionTag(PbTagDefinition* def);
void pbTagDefinitionSetTag(Ref<PbTagDefinition>* def, PbString* tag);
New<PbString> pbTagDefinitionComment(PbTagDefinition* def);  // null when it has none
int pbTagDefinitionHasComment(PbTagDefinition* def);
void pbTagDefinitionSetComment(Ref<PbTagDefinition>* def, PbString* comment);
void pbTagDefinitionDelComment(Ref<PbTagDefinition>* def);
int64_t pbTagDefinitionColor(PbTagDefinition* def);  // -1 when it has none
int pbTagDefinitionHasColor(PbTagDefinition* def);
void pbTagDefinitionSetColor(Ref<PbTagDefinition>* def, int64_t color);
void pbTagDefinitionDelColor(Ref<PbTagDefinition>* def);
}
