// Decides whether a set of tags qualifies: when it has any, exactly one, all or none of the tags of the match. A match
// without tags qualifies every set.
#pragma once
#include "pb/tag/pb_tag_set.h"

enum : int64_t { PB_TAG_MATCH_TYPE_OR, PB_TAG_MATCH_TYPE_XOR, PB_TAG_MATCH_TYPE_AND, PB_TAG_MATCH_TYPE_NOT };

constexpr bool PB_TAG_MATCH_TYPE_OK(int64_t type) { return type >= 0 && type <= PB_TAG_MATCH_TYPE_NOT; }

struct PbStore;

extern "C" {
int64_t pbTagMatchTypeFromString(PbString* pbs);
New<PbString> pbTagMatchTypeToString(int64_t type);
void pb___TagMatchTypeStartup();
void pb___TagMatchTypeShutdown();

PB_TYPE(PbTagMatch, pbTagMatch, pb, PB_TAG_MATCH);
New<PbTagMatch> pbTagMatchCreate();
New<PbTagMatch> pbTagMatchCreateFrom(PbTagMatch* source);
New<PbStore> pbTagMatchStore(PbTagMatch* match);
New<PbTagMatch> pbTagMatchRestore(PbStore* store);

int64_t pbTagMatchType(PbTagMatch* match);
void pbTagMatchSetType(PbTagMatch** match, int64_t type);
New<PbTagSet> pbTagMatchTagSet(PbTagMatch* match);
void pbTagMatchSetTagSet(PbTagMatch** match, PbTagSet* tagSet);
int pbTagMatchTryMatch(PbTagMatch* match, PbTagSet* tagSet);
}
