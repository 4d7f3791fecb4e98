// Module inws: WebSocket connections (RFC 6455) over TCP and TLS channels, as client and as server.
#pragma once
#include "inws/base/inws_channel_state.h"
#include "inws/base/inws_data_frame.h"
#include "inws/base/inws_parameters.h"
#include "inws/channel/inws_channel.h"
#include "inws/channel/inws_channel_listener.h"
#include "inws/channel/inws_channel_proposal.h"
#include "inws/connection/inws_inner_sorts.h"
#include "inws/inws_module.h"
#include "inws/stack/inws_stack.h"
#include "inws/stack/inws_stack_options.h"
#include "inws/stack/inws_stack_state.h"
#include "inws/wire/inws_handshake.h"
