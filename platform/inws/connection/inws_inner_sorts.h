// The sorts of the objects behind the handles of this module. Reports of living objects show them.
#pragma once
#include "pb/object/pb_object.h"

extern "C" {
PB_TYPE(InwsConnection, inws___Connection, inws, INWS___CONNECTION);
PB_TYPE(InwsLobby, inws___Lobby, inws, INWS___LOBBY);
PB_TYPE(InwsStackImp, inws___StackImp, inws, INWS___STACK_IMP);
}
