/*
 * Each generation keeps its parent and a path of numbers, fixed when it is created. Roots draw
 * their number from a global counter, children from a counter in their parent. Kinship is found by
 * following the parent references and comparing pointers, while age is found by comparing paths.
 */
#include "pb/base/sync/pb_generation.h"
#include <string>
#include <vector>
#include "pb/base/text/pb_string.h"
#include "pb/object/pb_record.h"
#include "pb/sys/pb_int.h"

struct PbGeneration : pb::Object<PbGeneration, pb___sort_PB_GENERATION> {
    Ref<PbGeneration> parent;
    std::atomic<int64_t> nextChildNumber = 0;
    std::vector<int64_t> path;  // the numbers from the root down

    // Compares number by number, and a path that is the beginning of another comes first: {0} <
    // {0,1} < {0,1,0} < {1}. That puts ancestors before descendants, and a whole family before the
    // next root.
    auto operator<=>(const PbGeneration& other) const { return path <=> other.path; }

    New<PbString> toString() const {
        std::string text;
        for (int64_t number : path) text += (text.empty() ? "" : ":") + std::to_string(number);
        return pbStringCreateFromCstr(text.c_str(), -1);
    }
};

PB_DEFINE_TYPE(PbGeneration, pbGeneration, pb, PB_GENERATION);

static std::atomic<int64_t> nextRootNumber;

// Root numbers start at 0 again, so a generation kept across a second call can have the same path
// as a new one.
void pb___GenerationStartup() { nextRootNumber = 0; }

void pb___GenerationShutdown() {}

New<PbGeneration> pbGenerationCreate() {
    PB_CHECK_AS("PB_INT_ADD_OK( pb___GenerationGenerationNumber, 1 )", PB_INT_ADD_OK(nextRootNumber, 1));
    Ref<PbGeneration> generation = pb::make<PbGeneration>();
    generation->path = {nextRootNumber++};
    return generation;
}

New<PbGeneration> pbGenerationCreateWithParent(PbGeneration* parentGeneration) {
    PB_CHECK( parentGeneration );
    PB_CHECK_AS("PB_INT_ADD_OK( parentGeneration->childGenerationNumber, 1 )",
                PB_INT_ADD_OK(parentGeneration->nextChildNumber, 1));
    Ref<PbGeneration> generation = pb::make<PbGeneration>();
    generation->parent = parentGeneration;
    generation->path = parentGeneration->path;
    // The third child of {0,1} gets {0,1,2}.
    generation->path.push_back(parentGeneration->nextChildNumber++);
    return generation;
}

PB_GET(pbGeneration, generation, Parent, parent);
PB_HAS(pbGeneration, generation, Parent, parent);

int pbGenerationIsParent(PbGeneration* generation, PbGeneration* otherGeneration) {
    PB_CHECK( generation );
    PB_CHECK( otherGeneration );
    return otherGeneration->parent == generation;
}

int pbGenerationIsAncestor(PbGeneration* generation, PbGeneration* otherGeneration) {
    PB_CHECK( generation );
    PB_CHECK( otherGeneration );
    // Starting at the parent keeps a generation from being its own ancestor. Plain pointers are
    // enough, since each generation holds the next one up.
    PbGeneration* ancestor = otherGeneration->parent;
    while (ancestor && ancestor != generation) ancestor = ancestor->parent;
    return ancestor != nullptr;
}

int pbGenerationIsChild(PbGeneration* generation, PbGeneration* otherGeneration) {
    return pbGenerationIsParent(otherGeneration, generation);
}

int pbGenerationIsDescendant(PbGeneration* generation, PbGeneration* otherGeneration) {
    return pbGenerationIsAncestor(otherGeneration, generation);
}

int pbGenerationIsYounger(PbGeneration* genA, PbGeneration* genB) {
    PB_CHECK( genA );
    PB_CHECK( genB );
    // The later path is the younger one, whatever the time of creation: {1} is younger than {0,5},
    // even if {0,5} was made after it.
    return pbGenerationCompare(genA, genB) > 0;
}

int pbGenerationIsOlder(PbGeneration* genA, PbGeneration* genB) {
    PB_CHECK( genA );
    PB_CHECK( genB );
    return pbGenerationCompare(genA, genB) < 0;
}
