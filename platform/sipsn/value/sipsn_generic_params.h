// The parameters behind a header's value, as in ";tag=1;lr", in their order. It is a value: any thread may read it, and
// the setter copies shared parameters first. Names are compared without case; a length of -1 reads up to the NUL.
#pragma once
#include "pb/base/text/pb_string.h"

// The forms in which a value is written.
constexpr int64_t SIPSN_GENERIC_PARAM_TOKEN = 0;
constexpr int64_t SIPSN_GENERIC_PARAM_HOST = 1;
constexpr int64_t SIPSN_GENERIC_PARAM_QUOTED_STRING = 2;  // any text without CR and LF

extern "C" {
PB_TYPE(SipsnGenericParams, sipsnGenericParams, sipsn, SIPSN_GENERIC_PARAMS);

New<SipsnGenericParams> sipsnGenericParamsCreate();

// The value with its case kept and without quotes. It is empty for a parameter without a value, and null when there is
// no parameter of that name.
New<PbString> sipsnGenericParamsParamValueNonNormalizedCstr(SipsnGenericParams* params, const char* name,
                                                            int64_t length);

// Replaces the parameter where it stands, or appends it. A name that is no token, and a value that does not have the
// form, end the process.
void sipsnGenericParamsSetParamValueCstr(Ref<SipsnGenericParams>* params, const char* name, int64_t length,
                                         PbString* value, int64_t form);
}

namespace sipsn {                                                    // for this module only
New<SipsnGenericParams> createGenericParams(std::string_view text);  // the text must pass areParams
std::string_view textOf(SipsnGenericParams* params);
}  // namespace sipsn
