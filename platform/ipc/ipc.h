// Module ipc: functions of this process that another process may call, and the commands that call them. Only root and
// the server's own user may call.
//
// In all its headers, a pointer argument must not be null unless its name begins with "optional". A length of -1 means
// that a text ends with a zero.
#pragma once
#include "ipc/ipc_client_request.h"
#include "ipc/ipc_client_session.h"
#include "ipc/ipc_execute.h"
#include "ipc/ipc_function.h"
#include "ipc/ipc_module.h"
#include "ipc/ipc_server_request.h"
