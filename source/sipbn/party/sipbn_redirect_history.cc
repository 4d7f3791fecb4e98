#include "sipbn/party/sipbn_redirect_history.h"
#include <map>
#include <vector>
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_vector.h"
#include "sipbn/party/sipbn_address_header.h"
#include "sipsn/sipsn.h"

struct SipbnRedirectHistory : pb::Object<SipbnRedirectHistory, sipbn___sort_SIPBN_REDIRECT_HISTORY> {
    Ref<PbVector> infos = pbVectorCreate();
};

PB_DEFINE_TYPE(SipbnRedirectHistory, sipbnRedirectHistory, sipbn, SIPBN_REDIRECT_HISTORY);

New<SipbnRedirectHistory> sipbnRedirectHistoryCreate() { return pb::make<SipbnRedirectHistory>(); }

New<SipbnRedirectHistory> sipbnRedirectHistoryCreateFrom(SipbnRedirectHistory* source) {
    PB_CHECK( source );
    return pb::make<SipbnRedirectHistory>(*source);
}

New<PbStore> sipbnRedirectHistoryStore(SipbnRedirectHistory* history) {
    PB_CHECK( history );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "infos", Ref(pb::storeEach(history->infos, sipbnRedirectInfoStore)));
    return store;
}

New<SipbnRedirectHistory> sipbnRedirectHistoryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<SipbnRedirectHistory> history = sipbnRedirectHistoryCreate();
    history->infos = pb::restoreEach(store, "infos", sipbnRedirectInfoRestore);
    return history;
}

// The list

int64_t sipbnRedirectHistoryInfosLength(SipbnRedirectHistory* history) {
    PB_CHECK( history );
    return pbVectorLength(history->infos);
}

New<SipbnRedirectInfo> sipbnRedirectHistoryInfoAt(SipbnRedirectHistory* history, int64_t index) {
    PB_CHECK( history );
    return pb::from<SipbnRedirectInfo>(pbVectorObjAt(history->infos, index));
}

void sipbnRedirectHistorySetInfoAt(Ref<SipbnRedirectHistory>* history, int64_t index, SipbnRedirectInfo* info) {
    PB_CHECK( info );
    pbVectorSetObjAt(&PB_EDIT( history ).infos, index, sipbnRedirectInfoObj(info));
}

void sipbnRedirectHistoryDelInfoAt(Ref<SipbnRedirectHistory>* history, int64_t index) {
    pbVectorDelAt(&PB_EDIT( history ).infos, index);
}

void sipbnRedirectHistoryPrependInfo(Ref<SipbnRedirectHistory>* history, SipbnRedirectInfo* info) {
    sipbnRedirectHistoryInsertInfo(history, 0, info);
}

void sipbnRedirectHistoryAppendInfo(Ref<SipbnRedirectHistory>* history, SipbnRedirectInfo* info) {
    PB_CHECK( info );
    pbVectorAppendObj(&PB_EDIT( history ).infos, sipbnRedirectInfoObj(info));
}

void sipbnRedirectHistoryInsertInfo(Ref<SipbnRedirectHistory>* history, int64_t index, SipbnRedirectInfo* info) {
    PB_CHECK( info );
    pbVectorInsertObj(&PB_EDIT( history ).infos, index, sipbnRedirectInfoObj(info));
}

void sibpnRedirectHistoryClearInfos(Ref<SipbnRedirectHistory>* history) { pbVectorClear(&PB_EDIT( history ).infos); }

PB_FIELD(sipbnRedirectHistory, history, InfosVector, infos, vec, pbVectorContainsOnly( vec, sipbnRedirectInfoSort() ));

// Headers

static void appendAddress(Ref<SipbnRedirectHistory>* history, SipbnAddress* address) {
    Ref<SipbnRedirectInfo> info = sipbnRedirectInfoCreate();
    sipbnRedirectInfoSetAddress(&info, address);
    sipbnRedirectHistoryAppendInfo(history, info);
}

namespace {
// The index of a History-Info entry, ordered by the numbers between its dots: 1.2 comes before 1.10. A number may be
// too long for any integer, so it is held as the count of its digits and the digits, both without leading zeros.
struct Index {
    std::vector<std::pair<size_t, std::string>> numbers;
    std::string text;  // tells "01" from "1"

    explicit Index(PbString* index) : text(pb::text(index)) {
        for (PbString* level : pb::elements<PbString>(pbStringSplitChar(index, '.', -1))) {
            std::string digits = pb::text(level);
            digits.erase(0, digits.find_first_not_of('0'));
            numbers.emplace_back(digits.size(), digits);
        }
    }

    auto operator<=>(const Index&) const = default;
};
}  // namespace

New<SipbnRedirectHistory> sipbnRedirectHistoryTryDecodeFromHeaderHistoryInfo(SipsnHeaderHistoryInfo* hdr) {
    PB_CHECK( hdr );
    std::map<Index, Ref<SipbnAddress>> addresses;
    for (int64_t i = 0; i < sipsnHeaderHistoryInfoHistoryInfosLength(hdr); ++i) {
        Ref<SipsnHistoryInfo> entry = sipsnHeaderHistoryInfoTryDecodeHistoryInfoAt(hdr, i);
        if (!entry) return nullptr;
        addresses[Index(Ref(sipsnHistoryInfoIndex(entry)))] = sipbnAddressDecodeFromHistoryInfo(entry);
    }

    Ref<SipbnRedirectHistory> history = sipbnRedirectHistoryCreate();
    for (const auto& [index, address] : addresses) appendAddress(&history, address);
    return history;
}

New<SipbnRedirectHistory> sipbnRedirectHistoryTryDecodeFromHeaderDiversion(SipsnHeaderDiversion* hdr) {
    PB_CHECK( hdr );
    Ref<SipbnRedirectHistory> history = sipbnRedirectHistoryCreate();
    for (int64_t i = 0; i < sipsnHeaderDiversionDiversionsLength(hdr); ++i) {
        Ref<SipsnDiversion> entry = sipsnHeaderDiversionTryDecodeDiversionAt(hdr, i);
        if (!entry) return nullptr;
        appendAddress(&history, Ref(sipbnAddressDecodeFromDiversion(entry)));
    }
    return history;
}

New<SipsnHeaderHistoryInfo> sipbnRedirectHistoryEncodeToHeaderHistoryInfo(SipbnRedirectHistory* history) {
    if (sipbnRedirectHistoryInfosLength(history) == 0) return nullptr;
    Ref<SipsnHeaderHistoryInfo> header = sipsnHeaderHistoryInfoCreate();
    int64_t position = 0;
    for (SipbnRedirectInfo* info : pb::elements<SipbnRedirectInfo>(history->infos)) {
        ++position;
        Ref<SipbnAddress> address = sipbnRedirectInfoAddress(info);
        if (!address) continue;
        Ref<PbString> index = pbStringCreateFromFormatCstr("%i", -1, position);
        sipsnHeaderHistoryInfoAppendHistoryInfo(&header, Ref(sipbnAddressEncodeToHistoryInfo(address, index)));
    }
    return header;
}

New<SipsnHeaderDiversion> sipbnRedirectHistoryEncodeToHeaderDiversion(SipbnRedirectHistory* history) {
    if (sipbnRedirectHistoryInfosLength(history) == 0) return nullptr;
    Ref<SipsnHeaderDiversion> header = sipsnHeaderDiversionCreate();
    for (SipbnRedirectInfo* info : pb::elements<SipbnRedirectInfo>(history->infos)) {
        Ref<SipbnAddress> address = sipbnRedirectInfoAddress(info);
        if (address) sipsnHeaderDiversionAppendDiversion(&header, Ref(sipbnAddressEncodeToDiversion(address)));
    }
    return header;
}
