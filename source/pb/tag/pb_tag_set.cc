/*
 * Holds tags as the keys of a dictionary, which rules out duplicates and gives them their order.
 * Functions that take a single tag check it before they touch the dictionary. New sets start as
 * one shared empty set, so pb___TagSetStartup must run before pbTagSetCreate and before whatever
 * uses it, such as a new PbTagMatch.
 */
#include "pb/tag/pb_tag_set.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_dict.h"
#include "pb/base/value/pb_vector.h"
#include "pb/tag/pb_tag.h"

struct PbTagSet : pb::Object<PbTagSet, pb___sort_PB_TAG_SET> {
    Ref<PbDict> tags = pbDictCreate();  // maps each tag to itself

    auto operator<=>(const PbTagSet&) const = default;

    New<PbString> toString() const {
        Ref<PbString> pbs = pbStringCreate();
        for (int64_t i = 0; i < pbDictLength(tags); ++i)
            pbStringDelimitedAppendCharDelimiter(&pbs, pbStringFrom(Ref(pbDictKeyAt(tags, i))), ' ');
        return pbs;
    }
};

PB_DEFINE_TYPE(PbTagSet, pbTagSet, pb, PB_TAG_SET);

static PbTagSet* emptySet;

void pb___TagSetStartup() {
    // The static is initialised once, so a startup after a shutdown finds the same set again.
    static PbTagSet* const immortal = pb::makeImmortal(pb::make<PbTagSet>());
    emptySet = immortal;
}

void pb___TagSetShutdown() { pb::drop(emptySet); }

// Makes no new set. The first change through PB_EDIT gives the caller a copy, so the shared set
// stays empty.
New<PbTagSet> pbTagSetCreate() { return New(emptySet); }

New<PbTagSet> pbTagSetCreateFrom(PbTagSet* source) {
    PB_CHECK( source );
    return pb::make<PbTagSet>(*source);
}

New<PbString> pbTagSetEncode(PbTagSet* ts) {
    PB_CHECK( ts );
    return ts->toString();
}

New<PbTagSet> pbTagSetDecode(PbString* pbs) {
    Ref<PbTagSet> ts = pbTagSetCreate();
    for (PbString* word : pb::elements<PbString>(pbStringSplitChar(pbs, ' ', -1))) {
        // The test keeps pbTagSetSetTag from ending the process on a bad word. Repeated words
        // collapse: red blue red gives two tags, which encode as blue red.
        if (pbTagOk(word)) pbTagSetSetTag(&ts, word);
    }
    return ts;
}

int64_t pbTagSetTagsLength(PbTagSet* ts) {
    PB_CHECK( ts );
    return pbDictLength(ts->tags);
}

New<PbString> pbTagSetTagAt(PbTagSet* ts, int64_t idx) {
    PB_CHECK( ts );
    return pb::from<PbString>(pbDictKeyAt(ts->tags, idx));
}

New<PbVector> pbTagSetTagsVector(PbTagSet* ts) {
    PB_CHECK( ts );
    return pbDictKeysVector(ts->tags);
}

int pbTagSetHasTag(PbTagSet* ts, PbString* tag) {
    PB_CHECK( ts );
    PB_CHECK( pbTagOk( tag ) );
    return pbDictHasStringKey(ts->tags, tag);
}

void pbTagSetSetTag(Ref<PbTagSet>* ts, PbString* tag) {
    PB_CHECK( pbTagOk( tag ) );
    pbDictSetStringKey(&PB_EDIT( ts ).tags, tag, pbStringObj(tag));
}

void pbTagSetDelTag(Ref<PbTagSet>* ts, PbString* tag) {
    PB_CHECK( pbTagOk( tag ) );
    pbDictDelStringKey(&PB_EDIT( ts ).tags, tag);
}

void pbTagSetDelTagAt(Ref<PbTagSet>* ts, int64_t idx) { pbDictDelAt(&PB_EDIT( ts ).tags, idx); }

void pbTagSetClearTags(Ref<PbTagSet>* ts) { pbDictClear(&PB_EDIT( ts ).tags); }

void pbTagSetSetTagsVector(Ref<PbTagSet>* ts, PbVector* vec) {
    // Only the sort is checked before the clearing. A string that is no valid tag ends the process
    // in the loop.
    PB_CHECK( pbVectorContainsOnly( vec, pbStringSort() ) );
    pbTagSetClearTags(ts);
    for (PbString* tag : pb::elements<PbString>(vec)) pbTagSetSetTag(ts, tag);
}

// With a, b in ts and b, c in src, this gives a, b, c, while Exclude leaves a and Intersect leaves
// b.
void pbTagSetInclude(Ref<PbTagSet>* ts, PbTagSet* src) {
    PB_CHECK( src );
    pbDictInclude(&PB_EDIT( ts ).tags, src->tags, PB_FALSE);
}

void pbTagSetExclude(Ref<PbTagSet>* ts, PbTagSet* src) {
    PB_CHECK( src );
    pbDictExclude(&PB_EDIT( ts ).tags, src->tags);
}

void pbTagSetIntersect(Ref<PbTagSet>* ts, PbTagSet* src) {
    PB_CHECK( src );
    pbDictIntersect(&PB_EDIT( ts ).tags, src->tags, PB_FALSE);
}

int pbTagSetDisjoint(PbTagSet* tsA, PbTagSet* tsB) {
    PB_CHECK( tsA );
    PB_CHECK( tsB );
    return pbDictDisjoint(tsA->tags, tsB->tags);
}
