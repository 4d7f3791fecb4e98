// The standard text form of stores: a line for each member, with nested stores between braces and lists between
// brackets.
#pragma once
#include <string_view>
#include "pb/base/pb_buffer.h"
#include "pb/base/pb_store.h"
#include "pb/base/pb_store_decode_result.h"
#include "pb/io/pb_location.h"

namespace pb {
// In the store of a header, separators of lines are escaped in texts, lest what follows one should end the header.
enum class InHeader : bool { no, yes };
void writeStoreText(PbStore* store, PbBuffer** buffer, InHeader inHeader = InHeader::no);
New<PbStoreDecodeResult> readStoreText(PbBuffer* buf, PbLocation* baseLocation);

inline std::string_view bytesOf(PbBuffer* buf) {
    return {reinterpret_cast<const char*>(pbBufferBacking(buf)), size_t(pbBufferLength(buf))};
}

// In UTF-8 a control character is one byte or, from U+0080 on, C2 and another one.
inline bool isControl(const char* p) {
    auto byte = uint8_t(*p);
    return byte < 0x20 || byte == 0x7F || (byte == 0xC2 && uint8_t(p[1]) < 0xA0);
}
}  // namespace pb
