// Module ipc: functions of this process that another process of the same user may call, and the commands that call
// them.
#pragma once
#include "ipc/ipc_client_request.h"
#include "ipc/ipc_client_session.h"
#include "ipc/ipc_execute.h"
#include "ipc/ipc_function.h"
#include "ipc/ipc_module.h"
#include "ipc/ipc_server_request.h"
