#include "sipsn/message/sipsn_message_fragment.h"
#include "pb/base/value/pb_vector.h"
#include "sipsn/message/sipsn_header_lines.h"

struct SipsnMessageFragment : pb::Object<SipsnMessageFragment, sipsn___sort_SIPSN_MESSAGE_FRAGMENT> {
    sipsn::HeaderLines lines;

    std::strong_ordering operator<=>(const SipsnMessageFragment& other) const {
        return Ref(sipsn::headersOf(lines)) <=> Ref(sipsn::headersOf(other.lines));
    }
};

PB_DEFINE_TYPE(SipsnMessageFragment, sipsnMessageFragment, sipsn, SIPSN_MESSAGE_FRAGMENT);

New<SipsnMessageFragment> sipsnMessageFragmentCreate() { return pb::make<SipsnMessageFragment>(); }

void sipsnMessageFragmentSetHeader(Ref<SipsnMessageFragment>* fragment, SipsnMessageHeader* header) {
    sipsn::setHeader(PB_EDIT( fragment ).lines, header);
}

New<PbVector> sipsnMessageFragmentHeadersVector(SipsnMessageFragment* fragment) {
    PB_CHECK( fragment );
    return sipsn::headersOf(fragment->lines);
}
