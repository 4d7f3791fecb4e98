#include <openssl/bio.h>
#include "cry/base/cry_pem.h"
#include "pb/io/pb_nlf_flags.h"
#include "rfc/rfc_base.h"
#include "rfc/rfc_base_options.h"

New<PbBuffer> cryPemEncode(CryPem* pem) {
    Ref<RfcBaseOptions> options = rfcBaseOptionsCreate();
    rfcBaseOptionsSetFlags(&options, RFC_BASE_FLAG_END_LAST_LINE);
    rfcBaseOptionsSetOutputLineLength(&options, 64);
    rfcBaseOptionsSetOutputNlf(&options, PB_NLF_FLAG_CRLF);

    std::string label = pb::text(Ref(cryPemLabel(pem)));
    Ref<PbBuffer> text = pb::buffer("-----BEGIN " + label + "-----\r\n");
    pbBufferAppend(&text, Ref(rfcBaseEncodeWithOptions(Ref(cryPemData(pem)), RFC_BASE_64, options)));
    pb::append(&text, "-----END " + label + "-----\r\n");
    return text;
}

New<PbBuffer> cryPemVectorEncode(PbVector* pv) {
    PB_CHECK( pv );
    PB_CHECK( pbVectorContainsOnly( pv, cryPemSort() ) );
    Ref<PbBuffer> text = pbBufferCreate();
    for (CryPem* pem : pb::elements<CryPem>(pv)) pbBufferAppend(&text, Ref(cryPemEncode(pem)));
    return text;
}

// Of our own text, in which every line has its CR LF.
static New<PbVector> linesOf(PbBuffer* text) {
    Ref<PbVector> lines = pbVectorCreate();
    for (std::string_view rest = pb::bytes(text); !rest.empty();) {
        size_t length = rest.find('\r');
        pbVectorAppendString(&lines, Ref(pb::string(rest.substr(0, length))));
        rest.remove_prefix(length + 2);
    }
    return lines;
}

New<PbVector> cryPemEncodeToStringVector(CryPem* pem) { return linesOf(Ref(cryPemEncode(pem))); }

New<PbVector> cryPemVectorEncodeToStringVector(PbVector* pv) { return linesOf(Ref(cryPemVectorEncode(pv))); }

New<PbStore> cryPemStore(CryPem* pem) { return pb::storeEach(cryPemEncodeToStringVector(pem), pbStringRetain); }

int cry___PemEncodeToBio(CryPem* pem, BIO* bio) {
    PB_CHECK( bio );
    Ref<PbBuffer> text = cryPemEncode(pem);
    for (std::string_view rest = pb::bytes(text); !rest.empty();) {
        int length = int(std::min<size_t>(rest.size(), 16384));
        int written = BIO_write(bio, rest.data(), length);
        PB_CHECK_AS("written <= write", written <= length);
        if (written < length && !BIO_should_retry(bio)) return PB_FALSE;
        if (written > 0) rest.remove_prefix(size_t(written));
    }
    return PB_TRUE;
}
