// Definitions of tags, one for each, in the order of the tags.
#pragma once
#include "pb/tag/pb_tag_definition.h"

struct PbVector;

extern "C" {
PB_TYPE(PbTagDefinitionSet, pbTagDefinitionSet, pb, PB_TAG_DEFINITION_SET);
New<PbTagDefinitionSet> pbTagDefinitionSetCreate();
New<PbTagDefinitionSet> pbTagDefinitionSetCreateFrom(PbTagDefinitionSet* source);
New<PbStore> pbTagDefinitionSetStore(PbTagDefinitionSet* ds);
New<PbTagDefinitionSet> pbTagDefinitionSetRestore(PbStore* store);

int64_t pbTagDefinitionSetDefinitionsLength(PbTagDefinitionSet* ds);
New<PbTagDefinition> pbTagDefinitionSetDefinitionAt(PbTagDefinitionSet* ds, int64_t idx);
New<PbVector> pbTagDefinitionSetDefinitionsVector(PbTagDefinitionSet* ds);
New<PbTagDefinition> pbTagDefinitionSetDefinition(PbTagDefinitionSet* ds, PbString* tag);
int pbTagDefinitionSetHasDefinition(PbTagDefinitionSet* ds, PbString* tag);
void pbTagDefinitionSetSetDefinition(PbTagDefinitionSet** ds, PbTagDefinition* def);
void pbTagDefinitionSetDelDefinition(PbTagDefinitionSet** ds, PbString* tag);
void pbTagDefinitionSetDelDefinitionAt(PbTagDefinitionSet** ds, int64_t idx);
void pbTagDefinitionSetClearDefinitions(PbTagDefinitionSet** ds);
void pbTagDefinitionSetSetDefinitionsVector(PbTagDefinitionSet** ds, PbVector* vec);
}
