/*
 * Tests a set of tags against a filter by counting the tags that both have and comparing that
 * count as the type demands. The fields are listed once, in eachField, for both storing and
 * restoring.
 */
#include "pb/tag/pb_tag_match.h"
#include "pb/base/store/pb_store_fields.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(pb, TagMatchType, type, PB_TAG_MATCH_TYPE_OK( type ), PB_NAME(PB_TAG_MATCH_TYPE_OR),
               PB_NAME(PB_TAG_MATCH_TYPE_XOR), PB_NAME(PB_TAG_MATCH_TYPE_AND), PB_NAME(PB_TAG_MATCH_TYPE_NOT));

struct PbTagMatch : pb::Object<PbTagMatch, pb___sort_PB_TAG_MATCH> {
    int64_t matchType = PB_TAG_MATCH_TYPE_OR;
    Ref<PbTagSet> tagSet = pbTagSetCreate();

    void eachField(auto with) {
        with("type", matchType, pbTagMatchTypeToString, pbTagMatchTypeFromString);
        with("tagSet", tagSet, pbTagSetEncode, pbTagSetDecode);
    }

    auto operator<=>(const PbTagMatch&) const = default;
};

PB_DEFINE_TYPE(PbTagMatch, pbTagMatch, pb, PB_TAG_MATCH);
PB_FIELD(pbTagMatch, match, Type, matchType, type, PB_TAG_MATCH_TYPE_OK( type ));
PB_FIELD(pbTagMatch, match, TagSet, tagSet, tagSet, tagSet);

New<PbTagMatch> pbTagMatchCreate() { return pb::make<PbTagMatch>(); }

New<PbTagMatch> pbTagMatchCreateFrom(PbTagMatch* source) {
    PB_CHECK( source );
    return pb::make<PbTagMatch>(*source);
}

int pbTagMatchTryMatch(PbTagMatch* match, PbTagSet* tagSet) {
    PB_CHECK( match );
    PB_CHECK( tagSet );
    int64_t length = pbTagSetTagsLength(match->tagSet);
    // Without this, OR and XOR would reject every set when the match has no tags, since the count
    // would be 0.
    if (length == 0) return true;
    // A second reference to the match's own tags, so the intersection edits a copy and the match
    // stays as it is.
    Ref<PbTagSet> common = match->tagSet;
    pbTagSetIntersect(&common, tagSet);
    int64_t count = pbTagSetTagsLength(common);
    // With a, b, c in the match and b, c, d in the set, count is 2 and length is 3: OR passes,
    // while XOR, AND and NOT fail.
    switch (match->matchType) {
        case PB_TAG_MATCH_TYPE_OR: return count > 0;
        case PB_TAG_MATCH_TYPE_XOR: return count == 1;
        case PB_TAG_MATCH_TYPE_AND: return count == length;
        default: return count == 0;
    }
}

New<PbStore> pbTagMatchStore(PbTagMatch* match) {
    PB_CHECK( match );
    return pb::storeFields(match);
}

New<PbTagMatch> pbTagMatchRestore(PbStore* store) { return pb::restoreFields<PbTagMatch>(store); }
