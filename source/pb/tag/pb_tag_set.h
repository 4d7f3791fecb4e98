// A set of tags, in their order. Its text has a space between two of them.
#pragma once
#include "pb/object/pb_object.h"

struct PbVector;

extern "C" {
PB_TYPE(PbTagSet, pbTagSet, pb, PB_TAG_SET);
void pb___TagSetStartup();
void pb___TagSetShutdown();
New<PbTagSet> pbTagSetCreate();
New<PbTagSet> pbTagSetCreateFrom(PbTagSet* source);
New<PbString> pbTagSetEncode(PbTagSet* ts);
New<PbTagSet> pbTagSetDecode(PbString* pbs);  // leaves out what is no tag

int64_t pbTagSetTagsLength(PbTagSet* ts);
New<PbString> pbTagSetTagAt(PbTagSet* ts, int64_t idx);
New<PbVector> pbTagSetTagsVector(PbTagSet* ts);
int pbTagSetHasTag(PbTagSet* ts, PbString* tag);
void pbTagSetSetTag(PbTagSet** ts, PbString* tag);
void pbTagSetDelTag(PbTagSet** ts, PbString* tag);
void pbTagSetDelTagAt(PbTagSet** ts, int64_t idx);
void pbTagSetClearTags(PbTagSet** ts);
void pbTagSetSetTagsVector(PbTagSet** ts, PbVector* vec);

void pbTagSetInclude(PbTagSet** ts, PbTagSet* src);
void pbTagSetExclude(PbTagSet** ts, PbTagSet* src);
void pbTagSetIntersect(PbTagSet** ts, PbTagSet* src);
int pbTagSetDisjoint(PbTagSet* tsA, PbTagSet* tsB);
}
