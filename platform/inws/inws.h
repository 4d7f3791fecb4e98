// Module inws: WebSocket connections.
#pragma once
#include "inws/inws_module.h"
