#include "sipsn/header/sipsn_top_via.h"
#include "sipsn/header/sipsn_entry_list.h"
#include "sipsn/text/sipsn_grammar.h"
#include "sipsn/text/sipsn_host.h"

// The first Via line that has an entry, or none.
static size_t topLineOf(const sipsn::HeaderLines& lines) {
    size_t index = lines.find("Via");
    while (index != lines.none && sipsn::trimmed(lines.valueAt(index)).empty()) index = lines.findNext(index);
    return index;
}

int sipsn___MessageTryScanTopVia(SipsnMessage* message, SipsnViaView* via) {
    PB_CHECK( via );
    const sipsn::HeaderLines& lines = sipsn::linesOf(message);
    size_t index = topLineOf(lines);
    if (index == lines.none) return false;
    std::string_view line = lines.valueAt(index);
    return sipsn::scanVia(sipsn::trimmed(line.substr(0, sipsn::firstEntryLength(line))), via);
}

// The line is put together anew: its beginning without the old parameters, the new ones, and the later entries.
void sipsn___MessageSpliceTopVia(Ref<SipsnMessage>* message, const SipsnViaView* via, std::span<const uint8_t> received,
                                 int64_t rport) {
    PB_CHECK( message );
    PB_CHECK( via );
    PB_CHECK( rport == SIPSN_RPORT_KEEP || rport == SIPSN_RPORT_DELETE || sipsnPortOk( rport ) );
    const sipsn::HeaderLines& lines = sipsn::linesOf(*message);
    size_t index = topLineOf(lines);
    PB_CHECK( index != lines.none );
    std::string_view line = lines.valueAt(index);
    PB_CHECK( line.begin() <= via->text.begin() && via->text.end() <= line.end() );

    // The two parts to cut out, in their order. One that is not there is an empty text at the entry's end.
    std::string_view nothing = via->text.substr(via->text.size());
    std::string_view firstCut = via->receivedParam.empty() ? nothing : via->receivedParam;
    std::string_view secondCut = via->hasRport && rport != SIPSN_RPORT_KEEP ? via->rportParam : nothing;
    if (secondCut.begin() < firstCut.begin()) std::swap(firstCut, secondCut);
    std::string_view before(line.begin(), firstCut.begin());
    std::string_view between(firstCut.end(), secondCut.begin());
    std::string_view behind(secondCut.end(), via->text.end());
    std::string_view later(via->text.end(), line.end());

    std::string address = sipsn::receivedValue(received);
    std::string rportParam = sipsnPortOk(rport) ? ";rport=" + std::to_string(rport) : "";

    // A shared message is copied, and its other holders may let go of it while its bytes are still being read here.
    Ref<SipsnMessage> lender = (*message)->retainCount > 1 ? *message : nullptr;
    sipsn::editLines(message).setValueAt(index, {before, between, behind, ";received=", address, rportParam, later});
}
