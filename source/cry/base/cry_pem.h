// One PEM block (RFC 7468): a label and bytes. Keys, certificates and signatures are stored and exchanged in this form.
// It is a value: any thread may read it, and setters copy a shared block first. Blocks are ordered by label, then by
// data. A null argument ends the process.
#pragma once
#include <openssl/types.h>
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/base/value/pb_vector.h"

extern "C" {
PB_TYPE(CryPem, cryPem, cry, CRY_PEM);
New<CryPem> cryPemCreate();  // label and data are empty
New<CryPem> cryPemCreateFrom(CryPem* source);

// A label is printable ASCII, in which a space or "-" stands only between two other characters. It may be empty.
int cryPemLabelOk(PbString* label);
New<PbString> cryPemLabel(CryPem* pem);
void cryPemSetLabel(Ref<CryPem>* pem, PbString* label);  // an invalid label ends the process
New<PbBuffer> cryPemData(CryPem* pem);
void cryPemSetData(Ref<CryPem>* pem, PbBuffer* data);

// The text has lines of 64 digits, each ended by CR LF. The vector and the store, an array, hold the lines without
// ends.
New<PbBuffer> cryPemEncode(CryPem* pem);
New<PbVector> cryPemEncodeToStringVector(CryPem* pem);
New<PbStore> cryPemStore(CryPem* pem);

// These return null unless there is exactly one block. Blank lines and lines that begin with "#" may stand anywhere;
// nothing else may. Bytes must be ASCII.
New<CryPem> cryPemTryDecode(PbBuffer* buffer);
New<CryPem> cryPemTryDecodeFromStringVector(PbVector* vec);
New<CryPem> cryPemTryRestore(PbStore* store);

// The same for any number of blocks, in a vector of CryPem. A text without blocks gives an empty vector.
New<PbBuffer> cryPemVectorEncode(PbVector* pv);
New<PbVector> cryPemVectorEncodeToStringVector(PbVector* pv);
New<PbVector> cryPemVectorTryDecode(PbBuffer* buffer);
New<PbVector> cryPemVectorTryDecodeFromStringVector(PbVector* vec);

// These try again for as long as the BIO asks for it, so it should be one that blocks, or memory with an end.
int cry___PemEncodeToBio(CryPem* pem, BIO* bio);  // whether all was written
New<CryPem> cry___PemTryDecodeFromBio(BIO* bio);  // reads to the end
}

namespace cry {
New<CryPem> createPem(std::string_view label, PbBuffer* data);  // for a label that is known to be valid
}
