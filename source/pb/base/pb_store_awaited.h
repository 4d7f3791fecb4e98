// JSON is still to come.
#pragma once
#include "pb/json/pb_json_decode.h"
#include "pb/json/pb_json_encode.h"
#include "pb/json/pb_json_options.h"
#include "pb/json/pb_json_value.h"

extern "C" [[gnu::weak]] New<PbJsonOptions> pbJsonOptionsCreate();
