// A node in a family tree, which tells what descends from what and what came first. Its text is the path from the root:
// "0:1:0" is the first child of the second child of the first root. A generation holds a reference to its parent.
//
// Any thread may call. A null argument aborts the program.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(PbGeneration, pbGeneration, pb, PB_GENERATION);
New<PbGeneration> pbGenerationCreate();  // a new root
New<PbGeneration> pbGenerationCreateWithParent(PbGeneration* parentGeneration);
New<PbGeneration> pbGenerationParent(PbGeneration* generation);  // null for a root
int pbGenerationHasParent(PbGeneration* generation);

// Whether the first is the parent, an ancestor, a child or a descendant of the other. All are false for the same one.
int pbGenerationIsParent(PbGeneration* generation, PbGeneration* otherGeneration);
int pbGenerationIsAncestor(PbGeneration* generation, PbGeneration* otherGeneration);
int pbGenerationIsChild(PbGeneration* generation, PbGeneration* otherGeneration);
int pbGenerationIsDescendant(PbGeneration* generation, PbGeneration* otherGeneration);

// Whether genA is younger or older than genB. An ancestor is older than its descendants. Of two siblings or roots, the
// one that was made first is older, and so are all its descendants.
int pbGenerationIsYounger(PbGeneration* genA, PbGeneration* genB);
int pbGenerationIsOlder(PbGeneration* genA, PbGeneration* genB);

void pb___GenerationStartup();
void pb___GenerationShutdown();
}
