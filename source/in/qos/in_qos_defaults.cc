/*
 * Defines the conversions between the QoS profiles and their names.
 */
#include "in/qos/in_qos_defaults.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(in, QosDefaults, dflt, IN_QOS_DEFAULTS_OK( dflt ), PB_NAME(IN_QOS_DEFAULTS_NONE),
               PB_NAME(IN_QOS_DEFAULTS_IPC), PB_NAME(IN_QOS_DEFAULTS_VOICE), PB_NAME(IN_QOS_DEFAULTS_SIGNALING));
