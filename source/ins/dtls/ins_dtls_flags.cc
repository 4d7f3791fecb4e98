/*
 * Converts session flags to and from text and drops unknown bits.
 */
#include "ins/dtls/ins_dtls_flags.h"
#include "pb/base/value/pb_flagset.h"

PB_DEFINE_FLAGS(ins, DtlsFlags, PB_NAME(INS_DTLS_FLAG_SERVER));

int64_t insDtlsFlagsNormalize(int64_t flags) { return flags & INS_DTLS_FLAG_SERVER; }
