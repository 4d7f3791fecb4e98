// A filter for sets of tags, as a value: it has tags of its own, and a type that says how many of them a set must have.
// As with every value (see pb_object.h), any thread may read it, and a function that changes it first replaces the
// caller's reference by a copy if others hold it too. A null argument and an unknown type end the process.
#pragma once
#include "pb/tag/pb_tag_set.h"

enum : int64_t {
    PB_TAG_MATCH_TYPE_OR,   // at least one
    PB_TAG_MATCH_TYPE_XOR,  // exactly one
    PB_TAG_MATCH_TYPE_AND,  // all
    PB_TAG_MATCH_TYPE_NOT   // none
};

constexpr bool PB_TAG_MATCH_TYPE_OK(int64_t type) { return type >= 0 && type <= PB_TAG_MATCH_TYPE_NOT; }

struct PbStore;

extern "C" {
int64_t pbTagMatchTypeFromString(PbString* pbs);  // -1 for an unknown name
New<PbString> pbTagMatchTypeToString(int64_t type);
void pb___TagMatchTypeStartup();
void pb___TagMatchTypeShutdown();

PB_TYPE(PbTagMatch, pbTagMatch, pb, PB_TAG_MATCH);
New<PbTagMatch> pbTagMatchCreate();  // of type OR, without tags
New<PbTagMatch> pbTagMatchCreateFrom(PbTagMatch* source);

// The store has the members "type" and "tagSet". Restore never returns null: what is absent or invalid is as after
// Create.
New<PbStore> pbTagMatchStore(PbTagMatch* match);
New<PbTagMatch> pbTagMatchRestore(PbStore* store);

int64_t pbTagMatchType(PbTagMatch* match);
void pbTagMatchSetType(Ref<PbTagMatch>* match, int64_t type);
New<PbTagSet> pbTagMatchTagSet(PbTagMatch* match);
void pbTagMatchSetTagSet(Ref<PbTagMatch>* match, PbTagSet* tagSet);

// Whether the set passes the filter. Every set passes a match that has no tags, whatever its type.
int pbTagMatchTryMatch(PbTagMatch* match, PbTagSet* tagSet);
}
