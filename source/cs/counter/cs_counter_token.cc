/*
 * Ties a change of a counter to the life of an object: the constructor adds the delta, and the
 * destructor adds its negative.
 */
#include "cs/counter/cs_counter_token.h"
#include "pb/object/pb_record.h"
#include "pb/sys/pb_int.h"

struct CsCounterToken : pb::Object<CsCounterToken, cs___sort_CS_COUNTER_TOKEN> {
    Ref<CsCounter> counter;
    int64_t delta;

    CsCounterToken(CsCounter* counter, int64_t delta) : counter(counter), delta(delta) {
        csCounterModifyValue(counter, delta);
    }

    // The reference to the counter is released only after this body.
    ~CsCounterToken() { csCounterModifyValue(counter, -delta); }
};

PB_DEFINE_TYPE(CsCounterToken, csCounterToken, cs, CS_COUNTER_TOKEN);

New<CsCounterToken> csCounterTokenCreate(CsCounter* cnt) { return csCounterTokenCreateWithDelta(cnt, 1); }

New<CsCounterToken> csCounterTokenCreateWithDelta(CsCounter* cnt, int64_t delta) {
    PB_CHECK( cnt );
    // The destructor negates the delta, and the smallest integer has no positive counterpart.
    // Checking here comes before anything is added.
    PB_CHECK( pbIntMulOk( delta, -1 ) );
    return pb::make<CsCounterToken>(cnt, delta);
}

PB_GET(csCounterToken, tok, Counter, counter);
PB_GET(csCounterToken, tok, Delta, delta);
