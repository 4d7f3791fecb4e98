/*
 * Defines the conversions between mapping results and their names, from the range check and the
 * five names given to the macro.
 */
#include "in/map_static/in_map_static_map_result.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(in, MapStaticMapResult, mr, IN_MAP_STATIC_MAP_RESULT_OK( mr ), PB_NAME(IN_MAP_STATIC_MAP_RESULT_MAPPED),
               PB_NAME(IN_MAP_STATIC_MAP_RESULT_ERROR_HOST), PB_NAME(IN_MAP_STATIC_MAP_RESULT_ERROR_DNS),
               PB_NAME(IN_MAP_STATIC_MAP_RESULT_ERROR_IN_ADDRESS_VERSION),
               PB_NAME(IN_MAP_STATIC_MAP_RESULT_ERROR_PORT));
