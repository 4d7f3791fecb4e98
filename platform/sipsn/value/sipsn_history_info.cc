/*
 * Keeps an entry as a NameAddr plus its index, which is held apart from the other parameters.
 * Decoding moves the index out of the parameter text, and encoding writes it back at the end.
 * Every path that fills the parameters must therefore remove an "index" from them, or the entry
 * would be written with two.
 */
#include "sipsn/value/sipsn_history_info.h"
#include "sipsn/text/sipsn_params.h"
#include "sipsn/value/sipsn_name_addr.h"

// Each round needs at least one digit, so "1" and "1.2" pass, while "", "1." and "1..2" fail. "1a"
// leaves the loop but fails at the end test.
static bool isIndex(std::string_view text) {
    sipsn::Scanner scanner(text);
    do {
        if (scanner.take(sipsn::digitChars).empty()) return false;
    } while (scanner.accept('.'));
    return scanner.atEnd();
}

struct SipsnHistoryInfo : pb::Object<SipsnHistoryInfo, sipsn___sort_SIPSN_HISTORY_INFO> {
    sipsn::NameAddr address;
    std::string index;

    // The index counts only between equal addresses, and as text: "1.10" comes before "1.2".
    auto operator<=>(const SipsnHistoryInfo&) const = default;
};

PB_DEFINE_TYPE(SipsnHistoryInfo, sipsnHistoryInfo, sipsn, SIPSN_HISTORY_INFO);

New<SipsnHistoryInfo> sipsnHistoryInfoCreate(PbString* iri, PbString* index) {
    PB_CHECK( index );
    PB_CHECK( isIndex( pb::text( index ) ) );
    Ref<SipsnHistoryInfo> historyInfo = sipsn::createAddress<SipsnHistoryInfo>(iri);
    // The new entry has no other holder yet, so it can be changed without PB_EDIT.
    historyInfo->index = pb::text(index);
    return historyInfo;
}

New<PbString> sipsnHistoryInfoIndex(SipsnHistoryInfo* historyInfo) {
    PB_CHECK( historyInfo );
    return pb::string(historyInfo->index);
}

New<PbString> sipsnHistoryInfoIri(SipsnHistoryInfo* historyInfo) { return sipsn::addressOf(historyInfo).iri(); }

int sipsnHistoryInfoHasDisplayName(SipsnHistoryInfo* historyInfo) {
    return sipsn::addressOf(historyInfo).hasDisplayName();
}

New<PbString> sipsnHistoryInfoDisplayName(SipsnHistoryInfo* historyInfo) {
    return sipsn::addressOf(historyInfo).displayName();
}

void sipsnHistoryInfoSetDisplayName(Ref<SipsnHistoryInfo>* historyInfo, PbString* displayName) {
    PB_EDIT( historyInfo ).address.setDisplayName(displayName);
}

New<SipsnGenericParams> sipsnHistoryInfoGenericParams(SipsnHistoryInfo* historyInfo) {
    return sipsn::addressOf(historyInfo).genericParams();
}

void sipsnHistoryInfoSetGenericParams(Ref<SipsnHistoryInfo>* historyInfo, SipsnGenericParams* params) {
    PB_EDIT( historyInfo ).address.setGenericParams(params);
    // PB_EDIT has just made the entry unshared, so this direct change reaches no other holder.
    sipsn::deleteParam((*historyInfo)->address.params, "index");
}

New<SipsnHistoryInfo> sipsn::tryDecodeHistoryInfo(std::string_view text) {
    Ref<SipsnHistoryInfo> historyInfo = tryDecodeAddress<SipsnHistoryInfo>(text);
    if (!historyInfo) return nullptr;

    std::optional<Param> index = findParam(historyInfo->address.params, "index");
    // The value is tested as written, so an index in quotes is refused too.
    if (!index || !isIndex(index->value)) return nullptr;
    historyInfo->index = index->value;
    deleteParam(historyInfo->address.params, "index");
    return historyInfo;
}

std::string sipsn::encode(SipsnHistoryInfo* historyInfo) {
    std::string text = addressOf(historyInfo).encode();
    // The index moves behind the rest: "<sip:a@b>;index=1.2;x=y" is written as
    // "<sip:a@b>;x=y;index=1.2".
    return text + ";index=" + historyInfo->index;
}
