#include "in/interface_stack/in_nw_stack_state.h"
#include "pb/object/pb_record.h"

struct InNwStackState : pb::Object<InNwStackState, in___sort_IN_NW_STACK_STATE> {
    Ref<InNwInterface> interface;
};

PB_DEFINE_TYPE(InNwStackState, inNwStackState, in, IN_NW_STACK_STATE);

New<InNwStackState> inNwStackStateCreate() { return pb::make<InNwStackState>(); }

New<InNwStackState> inNwStackStateCreateFrom(InNwStackState* source) {
    PB_CHECK( source );
    return pb::make<InNwStackState>(*source);
}

PB_OPTIONAL(inNwStackState, state, Interface, interface, nwi, nwi);
