// A set of tag definitions, at most one for each tag, indexed in the order of the tags. As with every value (see
// pb_object.h), any thread may read it, and a function that changes it first replaces the caller's reference by a copy
// if others hold it too. A null argument, a tag that fails pbTagOk and an index that no definition has end the process.
#pragma once
#include "pb/tag/pb_tag_definition.h"

struct PbVector;

extern "C" {
PB_TYPE(PbTagDefinitionSet, pbTagDefinitionSet, pb, PB_TAG_DEFINITION_SET);
New<PbTagDefinitionSet> pbTagDefinitionSetCreate();
New<PbTagDefinitionSet> pbTagDefinitionSetCreateFrom(PbTagDefinitionSet* source);

// The store has the array "definitions". Restore never returns null: it skips what is not a valid definition.
New<PbStore> pbTagDefinitionSetStore(PbTagDefinitionSet* ds);
New<PbTagDefinitionSet> pbTagDefinitionSetRestore(PbStore* store);

int64_t pbTagDefinitionSetDefinitionsLength(PbTagDefinitionSet* ds);
New<PbTagDefinition> pbTagDefinitionSetDefinitionAt(PbTagDefinitionSet* ds, int64_t idx);
New<PbVector> pbTagDefinitionSetDefinitionsVector(PbTagDefinitionSet* ds);

// The getter returns null for a tag without a definition, and deleting such a tag is no error. Set replaces an earlier
// definition of the same tag.
New<PbTagDefinition> pbTagDefinitionSetDefinition(PbTagDefinitionSet* ds, PbString* tag);
int pbTagDefinitionSetHasDefinition(PbTagDefinitionSet* ds, PbString* tag);
void pbTagDefinitionSetSetDefinition(Ref<PbTagDefinitionSet>* ds, PbTagDefinition* def);
void pbTagDefinitionSetDelDefinition(Ref<PbTagDefinitionSet>* ds, PbString* tag);
void pbTagDefinitionSetDelDefinitionAt(Ref<PbTagDefinitionSet>* ds, int64_t idx);
void pbTagDefinitionSetClearDefinitions(Ref<PbTagDefinitionSet>* ds);

// Replaces all definitions. An element of another sort ends the process.
void pbTagDefinitionSetSetDefinitionsVector(Ref<PbTagDefinitionSet>* ds, PbVector* vec);
}
