#include "mime/mime_content_id.h"
#include <algorithm>
#include "pb/base/value/pb_identifier.h"

int mimeContentIdOk(PbString* contentId) {
    PB_CHECK( contentId );
    auto isOk = [](uint32_t ch) { return ch > ' ' && ch < 0x7F && ch != '<' && ch != '>'; };
    auto chs = pb::chars(contentId);
    return !chs.empty() && std::all_of(chs.begin(), chs.end(), isOk);
}

New<PbString> mimeContentIdGenerate() {
    return pb::string(pb::text(Ref(pbIdentifierString(Ref(pbIdentifierCreate())))) + "@anonymous.invalid");
}
