#include "in/dns/in_dns_data_txt.h"
#include "pb/object/pb_record.h"

struct InDnsDataTxt : pb::Object<InDnsDataTxt, in___sort_IN_DNS_DATA_TXT> {
    Ref<PbVector> buffers = pbVectorCreate();
};

PB_DEFINE_TYPE(InDnsDataTxt, inDnsDataTxt, in, IN_DNS_DATA_TXT);

New<InDnsDataTxt> inDnsDataTxtCreate() { return pb::make<InDnsDataTxt>(); }

New<InDnsDataTxt> inDnsDataTxtCreateFrom(InDnsDataTxt* source) {
    PB_CHECK( source );
    return pb::make<InDnsDataTxt>(*source);
}

static PbObj* checked(PbBuffer* buf) {
    PB_CHECK( pbBufferLength( buf ) <= 255 );
    return pbBufferObj(buf);
}

PB_GET(inDnsDataTxt, txt, BuffersVector, buffers);

int64_t inDnsDataTxtBuffersLength(InDnsDataTxt* txt) {
    PB_CHECK( txt );
    return pbVectorLength(txt->buffers);
}

New<PbBuffer> inDnsDataTxtBufferAt(InDnsDataTxt* txt, int64_t idx) {
    PB_CHECK( txt );
    return pb::from<PbBuffer>(pbVectorObjAt(txt->buffers, idx));
}

void inDnsDataTxtSetBuffersVector(Ref<InDnsDataTxt>* txt, PbVector* vec) {
    PB_CHECK( pbVectorContainsOnly( vec, pbBufferSort() ) );
    for (PbBuffer* buf : pb::elements<PbBuffer>(vec)) checked(buf);
    PB_EDIT( txt ).buffers = vec;
}

void inDnsDataTxtSetBufferAt(Ref<InDnsDataTxt>* txt, int64_t idx, PbBuffer* buf) {
    pbVectorSetObjAt(&PB_EDIT( txt ).buffers, idx, checked(buf));
}

void inDnsDataTxtInsertBuffer(Ref<InDnsDataTxt>* txt, int64_t idx, PbBuffer* buf) {
    pbVectorInsertObj(&PB_EDIT( txt ).buffers, idx, checked(buf));
}

void inDnsDataTxtPrependBuffer(Ref<InDnsDataTxt>* txt, PbBuffer* buf) {
    pbVectorPrependObj(&PB_EDIT( txt ).buffers, checked(buf));
}

void inDnsDataTxtAppendBuffer(Ref<InDnsDataTxt>* txt, PbBuffer* buf) {
    pbVectorAppendObj(&PB_EDIT( txt ).buffers, checked(buf));
}

void inDnsDataTxtDelBufferAt(Ref<InDnsDataTxt>* txt, int64_t idx) { pbVectorDelAt(&PB_EDIT( txt ).buffers, idx); }
