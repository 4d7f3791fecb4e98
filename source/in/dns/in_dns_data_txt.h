// The data of a TXT record: a list of byte strings. A value: any thread may read it, and a setter copies it first when
// others hold it too. Indexes are those of a vector. A string of more than 255 bytes ends the process.
#pragma once
#include "pb/base/value/pb_buffer.h"
#include "pb/base/value/pb_vector.h"

extern "C" {
PB_TYPE(InDnsDataTxt, inDnsDataTxt, in, IN_DNS_DATA_TXT);
New<InDnsDataTxt> inDnsDataTxtCreate();
New<InDnsDataTxt> inDnsDataTxtCreateFrom(InDnsDataTxt* source);

int64_t inDnsDataTxtBuffersLength(InDnsDataTxt* txt);
New<PbVector> inDnsDataTxtBuffersVector(InDnsDataTxt* txt);
New<PbBuffer> inDnsDataTxtBufferAt(InDnsDataTxt* txt, int64_t idx);
void inDnsDataTxtSetBuffersVector(Ref<InDnsDataTxt>* txt, PbVector* vec);
void inDnsDataTxtSetBufferAt(Ref<InDnsDataTxt>* txt, int64_t idx, PbBuffer* buf);
void inDnsDataTxtInsertBuffer(Ref<InDnsDataTxt>* txt, int64_t idx, PbBuffer* buf);
void inDnsDataTxtPrependBuffer(Ref<InDnsDataTxt>* txt, PbBuffer* buf);
void inDnsDataTxtAppendBuffer(Ref<InDnsDataTxt>* txt, PbBuffer* buf);
void inDnsDataTxtDelBufferAt(Ref<InDnsDataTxt>* txt, int64_t idx);
}
