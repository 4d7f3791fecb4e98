// Module sipsn: the syntax of SIP messages (RFC 3261 and its extensions). Bytes come in, values come out, and back.
//
// These contracts hold for all typed headers and their entries:
// - They are values: any thread may read one, and a setter copies a shared one first.
// - What a getter hands out passes the test of its kind (sipsn_text.h, sipsn_host.h). What would not makes the header
//   or the entry undecodable, or the value absent. So a stranger's text may go from a getter straight to a setter.
// - A null argument, an index out of range and a text that fails the test of its kind end the process.
// - EncodeToMessage replaces the header as sipsnMessageSetHeader does. A list is written with one line for each entry,
//   but Privacy and Unsupported in one line. A list without entries only removes the old header.
#pragma once
#include "sipsn/header/sipsn_header_accept_resource_priority.h"
#include "sipsn/header/sipsn_header_contact.h"
#include "sipsn/header/sipsn_header_cseq.h"
#include "sipsn/header/sipsn_header_diversion.h"
#include "sipsn/header/sipsn_header_from.h"
#include "sipsn/header/sipsn_header_history_info.h"
#include "sipsn/header/sipsn_header_p_asserted_identity.h"
#include "sipsn/header/sipsn_header_p_called_party_id.h"
#include "sipsn/header/sipsn_header_p_preferred_identity.h"
#include "sipsn/header/sipsn_header_priority.h"
#include "sipsn/header/sipsn_header_privacy.h"
#include "sipsn/header/sipsn_header_reason.h"
#include "sipsn/header/sipsn_header_refer_to.h"
#include "sipsn/header/sipsn_header_referred_by.h"
#include "sipsn/header/sipsn_header_remote_party_id.h"
#include "sipsn/header/sipsn_header_require.h"
#include "sipsn/header/sipsn_header_resource_priority.h"
#include "sipsn/header/sipsn_header_route.h"
#include "sipsn/header/sipsn_header_supported.h"
#include "sipsn/header/sipsn_header_to.h"
#include "sipsn/header/sipsn_header_unsupported.h"
#include "sipsn/header/sipsn_header_user_to_user.h"
#include "sipsn/header/sipsn_header_via.h"
#include "sipsn/header/sipsn_top_via.h"
#include "sipsn/message/sipsn_message.h"
#include "sipsn/message/sipsn_message_fragment.h"
#include "sipsn/message/sipsn_message_header.h"
#include "sipsn/message/sipsn_message_stream_decoder.h"
#include "sipsn/sipsn_module.h"
#include "sipsn/text/sipsn_chars.h"
#include "sipsn/text/sipsn_host.h"
#include "sipsn/text/sipsn_status_code.h"
#include "sipsn/text/sipsn_text.h"
#include "sipsn/value/sipsn_contact.h"
#include "sipsn/value/sipsn_diversion.h"
#include "sipsn/value/sipsn_generic_params.h"
#include "sipsn/value/sipsn_history_info.h"
#include "sipsn/value/sipsn_identity_value.h"
#include "sipsn/value/sipsn_reason.h"
#include "sipsn/value/sipsn_route.h"
#include "sipsn/value/sipsn_uui_value.h"
#include "sipsn/value/sipsn_via.h"
#include "sipsn/value/sipsn_via_view.h"
