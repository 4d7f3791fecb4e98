// Numbered generations that descend from one another, "0:1:0" being the first child of the second child of the first
// root. An ancestor is older than its descendants, and a sibling that was made first is older than the next.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbGeneration, pbGeneration, pb, PB_GENERATION);
New<PbGeneration> pbGenerationCreate();
New<PbGeneration> pbGenerationCreateWithParent(PbGeneration* parentGeneration);
New<PbGeneration> pbGenerationParent(PbGeneration* generation);  // null for a root
int pbGenerationHasParent(PbGeneration* generation);
int pbGenerationIsParent(PbGeneration* generation, PbGeneration* otherGeneration);  // whether it is the other's parent
int pbGenerationIsAncestor(PbGeneration* generation, PbGeneration* otherGeneration);
int pbGenerationIsChild(PbGeneration* generation, PbGeneration* otherGeneration);
int pbGenerationIsDescendant(PbGeneration* generation, PbGeneration* otherGeneration);
int pbGenerationIsYounger(PbGeneration* genA, PbGeneration* genB);
int pbGenerationIsOlder(PbGeneration* genA, PbGeneration* genB);
void pb___GenerationStartup();
void pb___GenerationShutdown();
}
