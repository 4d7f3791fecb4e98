/*
 * Converts sets of "q735" priorities to and from two SIP headers, Resource-Priority and
 * Accept-Resource-Priority. Both hold a list of words, so the work is done once in two templates,
 * and the public functions only pass in the calls that fit their header type. The token table
 * links each word to its flag in both directions.
 */
#include "sipbn/word/sipbn_resource_priority.h"
#include "pb/base/value/pb_flagset.h"
#include "sipsn/sipsn.h"

static constexpr pb::Name tokens[] = {
    {"q735.0", SIPBN_RESOURCE_PRIORITY_Q735_0}, {"q735.1", SIPBN_RESOURCE_PRIORITY_Q735_1},
    {"q735.2", SIPBN_RESOURCE_PRIORITY_Q735_2}, {"q735.3", SIPBN_RESOURCE_PRIORITY_Q735_3},
    {"q735.4", SIPBN_RESOURCE_PRIORITY_Q735_4},
};

PB_DEFINE_FLAGS(sipbn, ResourcePriority, PB_NAME(SIPBN_RESOURCE_PRIORITY_Q735_0),
                PB_NAME(SIPBN_RESOURCE_PRIORITY_Q735_1), PB_NAME(SIPBN_RESOURCE_PRIORITY_Q735_2),
                PB_NAME(SIPBN_RESOURCE_PRIORITY_Q735_3), PB_NAME(SIPBN_RESOURCE_PRIORITY_Q735_4));

int64_t sipbnResourcePriorityNormalize(int64_t priorities) {
    // The sum of the five flags: 37, which is 32 + 4 + 1, becomes 5.
    constexpr int64_t allFlags = 0x1F;
    return priorities & allFlags;
}

// Starts from an empty header and appends one word for each flag set, in table order whatever the
// order in which the caller set them: 5 gives "q735.0", then "q735.2". With no known flag the
// header stays empty.
template <class Header>
static New<Header> encode(int64_t priorities, New<Header> (*create)(), void (*append)(Ref<Header>*, PbString*)) {
    Ref<Header> header = create();
    for (auto [token, flag] : tokens)
        if (priorities & flag) append(&header, Ref(pb::string(token)));
    return header;
}

// Collects the flags of all words in the list. A word that is there twice sets the same bit again,
// and one that matches no row adds nothing, so a list of foreign words gives 0.
template <class Header>
static int64_t decode(Header* header, int64_t (*length)(Header*), New<PbString> (*rvalueAt)(Header*, int64_t)) {
    int64_t priorities = 0;
    for (int64_t i = 0; i < length(header); ++i) {
        Ref<PbString> rvalue = rvalueAt(header, i);
        for (auto [token, flag] : tokens)
            if (pbStringEqualsCstr(rvalue, token, -1)) priorities |= flag;
    }
    return priorities;
}

New<SipsnHeaderResourcePriority> sipbnResourcePriorityEncodeToHeaderResourcePriority(int64_t priorities) {
    return encode(priorities, sipsnHeaderResourcePriorityCreate, sipsnHeaderResourcePriorityAppendRvalue);
}

int64_t sipbnResourcePriorityDecodeFromHeaderResourcePriority(SipsnHeaderResourcePriority* hdrResourcePriority) {
    PB_CHECK( hdrResourcePriority );
    return decode(hdrResourcePriority, sipsnHeaderResourcePriorityRvaluesLength, sipsnHeaderResourcePriorityRvalueAt);
}

New<SipsnHeaderAcceptResourcePriority> sipbnResourcePriorityEncodeToHeaderAcceptResourcePriority(int64_t priorities) {
    return encode(priorities, sipsnHeaderAcceptResourcePriorityCreate, sipsnHeaderAcceptResourcePriorityAppendRvalue);
}

int64_t sipbnResourcePriorityDecodeFromHeaderAcceptResourcePriority(
    SipsnHeaderAcceptResourcePriority* hdrAcceptResourcePriority) {
    PB_CHECK( hdrAcceptResourcePriority );
    return decode(hdrAcceptResourcePriority, sipsnHeaderAcceptResourcePriorityRvaluesLength,
                  sipsnHeaderAcceptResourcePriorityRvalueAt);
}
