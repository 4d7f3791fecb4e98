/*
 * One macro defines the conversions between normal forms and their names, from a range check and
 * the constants.
 */
#include "pb/unicode/pb_unicode_normal_form.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(pb, UnicodeNormalForm, nf, PB_UNICODE_NORMAL_FORM_OK( nf ),
               PB_NAME(PB_UNICODE_NORMAL_FORM_C), PB_NAME(PB_UNICODE_NORMAL_FORM_KC),
               PB_NAME(PB_UNICODE_NORMAL_FORM_D), PB_NAME(PB_UNICODE_NORMAL_FORM_KD));
