// The four normal forms of text. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

enum : int64_t {  // bit 0: compatibility characters are replaced; bit 1: nothing is composed
    PB_UNICODE_NORMAL_FORM_C,
    PB_UNICODE_NORMAL_FORM_KC,
    PB_UNICODE_NORMAL_FORM_D,
    PB_UNICODE_NORMAL_FORM_KD,
};

constexpr bool PB_UNICODE_NORMAL_FORM_OK(int64_t nf) { return nf >= 0 && nf <= PB_UNICODE_NORMAL_FORM_KD; }

extern "C" {
// FromString returns -1 for an unknown name. ToString ends the process for an unknown number.
int64_t pbUnicodeNormalFormFromString(PbString* pbs);
New<PbString> pbUnicodeNormalFormToString(int64_t nf);
void pb___UnicodeNormalFormStartup();
void pb___UnicodeNormalFormShutdown();
}
