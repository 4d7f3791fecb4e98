#include "pb/file/pb_header.h"
#include <algorithm>
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/base/text/pb_name.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_buffer.h"
#include "pb/base/value/pb_vector.h"
#include "pb/charset/pb_charset.h"
#include "pb/file/pb_header_decode_error.h"
#include "pb/file/pb_header_decode_result.h"
#include "pb/file/pb_header_type.h"
#include "pb/file/pb_store_decode_result.h"
#include "pb/file/pb_store_encoding.h"
#include "pb/file/pb_store_text.h"
#include "pb/io/pb_location.h"
#include "pb/io/pb_nlf_flags.h"

struct PbHeader : pb::Object<PbHeader, pb___sort_PB_HEADER> {
    Ref<PbString> type;
    Ref<PbModuleVersion> moduleVersion;
    Ref<PbStore> store = pbStoreCreate();

    explicit PbHeader(PbString* type) : type(type) {}
};

PB_DEFINE_TYPE(PbHeader, pbHeader, pb, PB_HEADER);

New<PbHeader> pbHeaderCreate(PbString* type) {
    PB_CHECK( pbNameOk( type, PB_TRUE ) );
    return pb::make<PbHeader>(type);
}

New<PbHeader> pbHeaderCreateFrom(PbHeader* source) {
    PB_CHECK( source );
    return pb::make<PbHeader>(*source);
}

New<PbHeader> pbHeaderCreateFromSort(PbSort* sort, int withModuleVersion) {
    Ref<PbHeader> hdr = pbHeaderCreate(Ref(pbSortName(sort)));
    if (withModuleVersion) pbHeaderUpdateModuleVersionFromSort(&hdr, sort);
    return hdr;
}

void pbHeaderSetTypeFromSort(Ref<PbHeader>* hdr, PbSort* sort, int withModuleVersion) {
    pbHeaderSetType(hdr, Ref(pbSortName(sort)));
    if (withModuleVersion) pbHeaderUpdateModuleVersionFromSort(hdr, sort);
}

int pbHeaderIsType(PbHeader* hdr, PbString* type) {
    PB_CHECK( hdr );
    return pbStringEquals(hdr->type, type);
}

int pbHeaderIsTypeSort(PbHeader* hdr, PbSort* sort) { return pbHeaderIsType(hdr, Ref(pbSortName(sort))); }

void pbHeaderUpdateModuleVersionFromSort(Ref<PbHeader>* hdr, PbSort* sort) {
    PB_EDIT( hdr ).moduleVersion = pb::moduleVersionOf(sort);
}

PB_FIELD(pbHeader, hdr, Type, type, type, pbNameOk( type, PB_TRUE ));
PB_OPTIONAL(pbHeader, hdr, ModuleVersion, moduleVersion, ver, ver);
PB_FIELD(pbHeader, hdr, Store, store, st, st);

New<PbBuffer> pbHeaderEncode(PbHeader* hdr) {
    PB_CHECK( hdr );
    constexpr size_t separatorLength = 72;
    std::string separator = std::string(separatorLength, '=') + '\n';
    std::string indicator = pb::text(hdr->type);
    if (hdr->moduleVersion) indicator += ' ' + pb::text(Ref(pbModuleVersionToString(hdr->moduleVersion)));
    Ref<PbBuffer> buf = pb::buffer(separator + indicator + '\n');
    pb::writeStoreText(hdr->store, &buf, pb::LineSeparators::escaped);
    pb::append(&buf, separator);
    return buf;
}

namespace {
// What is left to read of the data, and the line where it begins.
struct Lines {
    std::string_view rest;
    PbLocation* base;
    int64_t line = 0;

    New<PbLocation> location() const { return pbLocationCreateWithLineOffsetAndColumn(base, line, -1); }

    std::string_view take(int64_t length) {
        std::string_view taken = rest.substr(0, size_t(length));
        rest.remove_prefix(taken.size());
        return taken;
    }

    void skipBlanks() { rest.remove_prefix(std::min(rest.find_first_not_of(" \t"), rest.size())); }

    // Skips three or more "=" and the blanks around them. Returns false if they are not there.
    bool skipSeparator() {
        skipBlanks();
        if (!rest.starts_with("===")) return false;
        rest.remove_prefix(std::min(rest.find_first_not_of('='), rest.size()));
        skipBlanks();
        return true;
    }

    std::string_view takeToNewline() {
        auto* bytes = reinterpret_cast<const uint8_t*>(rest.data());
        return take(pb___NlfFlagsSkipUtf8BytesNonNlf(bytes, int64_t(rest.size()), PB_NLF_FLAGS_ALL));
    }

    // Returns the PB_NLF_FLAG_* of the line end that was skipped, or 0 if there was none.
    int64_t skipNewline(int64_t flags) {
        int64_t flag = 0;
        auto* bytes = reinterpret_cast<const uint8_t*>(rest.data());
        take(pb___NlfFlagsSkipUtf8BytesNlf(bytes, int64_t(rest.size()), flags, &flag));
        if (flag) ++line;
        return flag;
    }
};
}  // namespace

New<PbHeaderDecodeResult> pbHeaderDecode(PbBuffer* buf, PbLocation* baseLocation) {
    PB_CHECK( buf );
    Lines lines{pb::bytes(buf), baseLocation};
    auto fail = [&](int64_t code) { return pb___HeaderDecodeResultCreateError(code, Ref(lines.location())); };

    if (lines.rest.starts_with(pb::utf8ByteOrderMark)) lines.take(pb::utf8ByteOrderMark.size());
    do lines.skipBlanks();
    while (lines.skipNewline(PB_NLF_FLAGS_ALL));
    int64_t newline = lines.skipSeparator() ? lines.skipNewline(PB_NLF_FLAGS_ALL) : 0;
    if (!newline) return fail(PB_HEADER_DECODE_ERROR_CODE_HEADER_START);

    // The indicator line has the type, and perhaps the module version.
    Ref<PbBuffer> indicator = pb::buffer(lines.takeToNewline());
    Ref<PbString> text = pbCharsetTryConvertBufferToStringWithFlags(PB_CHARSET_UTF_8, indicator,
                                                                    PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER);
    if (!text) return fail(PB_HEADER_DECODE_ERROR_CODE_INDICATOR);
    Ref<PbVector> parts = pbStringSplitWhitespace(text, 3);
    if (pbVectorLength(parts) > 2) return fail(PB_HEADER_DECODE_ERROR_CODE_INDICATOR);
    Ref<PbString> type = pb::stringAt(parts, 0);
    if (!pbNameOk(type, PB_TRUE)) return fail(PB_HEADER_DECODE_ERROR_CODE_TYPE);
    Ref<PbHeader> hdr = pbHeaderCreate(type);
    if (pbVectorLength(parts) == 2) {
        hdr->moduleVersion = pbModuleVersionTryCreateFromString(Ref(pb::stringAt(parts, 1)));
        if (!hdr->moduleVersion) return fail(PB_HEADER_DECODE_ERROR_CODE_MODULE_VERSION);
    }
    if (!lines.skipNewline(PB_NLF_FLAGS_ALL)) return fail(PB_HEADER_DECODE_ERROR_CODE_INDICATOR);

    // The store reaches to the next separator, whose line must end like that of the first one.
    const Lines store = lines;
    for (Lines next = lines; !next.skipSeparator(); next = lines) {
        lines.takeToNewline();
        if (!lines.skipNewline(PB_NLF_FLAGS_ALL)) return fail(PB_HEADER_DECODE_ERROR_CODE_HEADER_END);
    }
    Ref<PbBuffer> storeText = pb::buffer(store.rest.substr(0, store.rest.size() - lines.rest.size()));
    lines.skipSeparator();
    if (!lines.skipNewline(newline)) return fail(PB_HEADER_DECODE_ERROR_CODE_HEADER_END_NLF);

    Ref<PbStoreDecodeResult> res = pbStoreDecode(storeText, Ref(store.location()));
    if (pbStoreDecodeResultIsError(res))
        return pb___HeaderDecodeResultCreateErrorWithStoreDecodeError(Ref(pbStoreDecodeResultError(res)));
    hdr->store = pbStoreDecodeResultStore(res);

    // The data after the header may be large, so it shares the bytes of the buffer.
    auto* data = reinterpret_cast<const uint8_t*>(lines.rest.data());
    Ref<PbBuffer> trailing = pbBufferCreateFromBytesUseWithRef(data, int64_t(lines.rest.size()), pbBufferObj(buf));
    return pbHeaderDecodeResultCreateSuccess(hdr, trailing, Ref(lines.location()));
}

New<PbHeader> pbHeaderTryDecode(Ref<PbBuffer>* buf, Ref<PbLocation>* location) {
    PB_CHECK( buf );
    PB_CHECK( *buf );
    Ref<PbHeaderDecodeResult> res = pbHeaderDecode(*buf, location ? *location : nullptr);
    if (pbHeaderDecodeResultIsError(res)) return nullptr;
    pb::replace(*buf, pbHeaderDecodeResultTrailing(res));
    if (location) pb::replace(*location, pbHeaderDecodeResultTrailingBaseLocation(res));
    return pbHeaderDecodeResultHeader(res);
}
