// Creators that test nothing, for the decoder, which has tested all that it passes. The exported creators would test a
// name again for each pointer to it: with names that are not ASCII, that takes seconds for one message.
#pragma once
#include "in/dns/in_dns_message.h"

namespace in::unchecked {
Ref<InDnsDataInSrv> createSrv(int64_t priority, int64_t weight, int64_t port, PbString* optionalTarget);
Ref<InDnsDataMx> createMx(int64_t preference, PbString* exchange);
Ref<InDnsDataSoa> createSoa(PbString* mname, PbString* rname);  // its numbers are 0
Ref<InDnsQuestionRecord> createQuestion(PbString* optionalName, int64_t type, int64_t cls);

// The data is null, or of the sort that belongs to the type.
Ref<InDnsResourceRecord> createRecord(PbString* optionalName, int64_t type, int64_t cls, int64_t ttl, PbObj* data);
}  // namespace in::unchecked
