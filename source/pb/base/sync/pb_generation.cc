#include "pb/base/sync/pb_generation.h"
#include <string>
#include <vector>
#include "pb/base/text/pb_string.h"
#include "pb/object/pb_record.h"
#include "pb/sys/pb_int.h"

struct PbGeneration : pb::Object<PbGeneration, pb___sort_PB_GENERATION> {
    Ref<PbGeneration> parent;
    std::atomic<int64_t> childGenerationNumber = 0;  // of the next child
    std::vector<int64_t> path;                       // the numbers from the root down

    auto operator<=>(const PbGeneration& other) const { return path <=> other.path; }

    New<PbString> toString() const {
        std::string text;
        for (int64_t number : path) text += (text.empty() ? "" : ":") + std::to_string(number);
        return pbStringCreateFromCstr(text.c_str(), -1);
    }
};

PB_DEFINE_TYPE(PbGeneration, pbGeneration, pb, PB_GENERATION);

static std::atomic<int64_t> pb___GenerationGenerationNumber;  // of the next root

void pb___GenerationStartup() { pb___GenerationGenerationNumber = 0; }

void pb___GenerationShutdown() {}

New<PbGeneration> pbGenerationCreate() {
    PB_CHECK( PB_INT_ADD_OK( pb___GenerationGenerationNumber, 1 ) );
    Ref<PbGeneration> generation = pb::make<PbGeneration>();
    generation->path = {pb___GenerationGenerationNumber++};
    return generation;
}

New<PbGeneration> pbGenerationCreateWithParent(PbGeneration* parentGeneration) {
    PB_CHECK( parentGeneration );
    PB_CHECK( PB_INT_ADD_OK( parentGeneration->childGenerationNumber, 1 ) );
    Ref<PbGeneration> generation = pb::make<PbGeneration>();
    generation->parent = parentGeneration;
    generation->path = parentGeneration->path;
    generation->path.push_back(parentGeneration->childGenerationNumber++);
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
    return pbGenerationCompare(genA, genB) > 0;
}

int pbGenerationIsOlder(PbGeneration* genA, PbGeneration* genB) {
    PB_CHECK( genA );
    PB_CHECK( genB );
    return pbGenerationCompare(genA, genB) < 0;
}
