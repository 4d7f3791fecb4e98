// A set of tags, indexed in sorted order. As with every value (see pb_object.h), any thread may read it, and a function
// that changes it first replaces the caller's reference by a copy if others hold it too. No function returns null. A
// null argument, a tag that fails pbTagOk and an index that no tag has end the process.
#pragma once
#include "pb/object/pb_object.h"

struct PbVector;

extern "C" {
PB_TYPE(PbTagSet, pbTagSet, pb, PB_TAG_SET);
void pb___TagSetStartup();
void pb___TagSetShutdown();
New<PbTagSet> pbTagSetCreate();  // the empty set that everybody shares
New<PbTagSet> pbTagSetCreateFrom(PbTagSet* source);

// The text of a set is its tags with a blank between them. Decode never fails: it skips words that are not tags.
New<PbString> pbTagSetEncode(PbTagSet* ts);
New<PbTagSet> pbTagSetDecode(PbString* pbs);

int64_t pbTagSetTagsLength(PbTagSet* ts);
New<PbString> pbTagSetTagAt(PbTagSet* ts, int64_t idx);
New<PbVector> pbTagSetTagsVector(PbTagSet* ts);
int pbTagSetHasTag(PbTagSet* ts, PbString* tag);
void pbTagSetSetTag(Ref<PbTagSet>* ts, PbString* tag);
void pbTagSetDelTag(Ref<PbTagSet>* ts, PbString* tag);
void pbTagSetDelTagAt(Ref<PbTagSet>* ts, int64_t idx);
void pbTagSetClearTags(Ref<PbTagSet>* ts);
void pbTagSetSetTagsVector(Ref<PbTagSet>* ts, PbVector* vec);  // replaces all tags; the elements must be strings

// Include adds the tags of src, Exclude removes them, and Intersect removes all others. Disjoint tells whether two sets
// have no tag in common.
void pbTagSetInclude(Ref<PbTagSet>* ts, PbTagSet* src);
void pbTagSetExclude(Ref<PbTagSet>* ts, PbTagSet* src);
void pbTagSetIntersect(Ref<PbTagSet>* ts, PbTagSet* src);
int pbTagSetDisjoint(PbTagSet* tsA, PbTagSet* tsB);
}
