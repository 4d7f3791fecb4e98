/*
 * Flattens a store into lines that each spell out the whole path to a value or an empty store, and
 * rebuilds the nesting from such lines. Encoding walks the members recursively and hands each
 * finished line to a callback, which appends it to a vector or writes it to a line sink. Decoding
 * splits the first address off each line, groups the remainders by that address and decodes each
 * group as a store of its own. The buffer functions only put charset and line end conversion
 * around this.
 */
#include "pb/deprecated/pb_store_legacy_text.h"
#include <algorithm>
#include <map>
#include <optional>
#include <vector>
#include "pb/base/store/pb_store_members.h"
#include "pb/base/text/pb_format.h"
#include "pb/base/value/pb_vector.h"
#include "pb/charset/pb_charset.h"
#include "pb/file/pb_store_text.h"
#include "pb/io/pb_buffer_byte_sink.h"
#include "pb/io/pb_buffer_byte_source.h"
#include "pb/io/pb_nlf_flags.h"
#include "pb/io/pb_nlf_line_sink.h"
#include "pb/io/pb_nlf_line_source.h"
#include "pb/unicode/pb_unicode_properties.h"

using pb::LineSeparators;
using Line = std::span<const uint32_t>;
constexpr int64_t maxDepth = 100;

static std::string escapeAddress(std::string_view address) {
    std::string result;
    for (char ch : address) {
        if (ch == '.') result += '\\';
        result += ch;
    }
    return result;
}

static std::string escapeValue(std::string_view value, LineSeparators separators) {
    std::string result;
    pb::appendEscaped(result, value, {'%', '%', "%06x"}, separators);
    return result;
}

// A "%" that begins no escape stands for itself.
static New<PbString> unescapeValue(Line value) {
    std::vector<uint32_t> result;
    // "%%" gives one percent sign, and "%00000a" gives the single character 10. "%110000" is above
    // the last Unicode code point, 0x10FFFF, so its seven characters stay as they are.
    for (size_t i = 0; i < value.size(); ++i) {
        result.push_back(value[i]);
        if (value[i] != '%') continue;
        int64_t ch = 0;
        int64_t count = 0;
        if (i + 1 < value.size() && value[i + 1] == '%') {
            ++i;
        } else if (i + 6 < value.size() && pbFormatTryDecodeIntChars(&value[i + 1], 6, 16, &ch, &count) && count == 6 &&
                   ch >= 0 && ch <= 0x10FFFF) {
            result.back() = uint32_t(ch);
            // Skips the six digits; the loop's own step then passes the "%".
            i += 6;
        }
    }
    return pbStringCreateFromCharsCopy(result.data(), int64_t(result.size()));
}

New<PbString> pb___StoreAddressEscape(PbString* address) { return pb::string(escapeAddress(pb::text(address))); }

New<PbString> pb___StoreAddressUnescape(PbString* address) {
    std::string text = pb::text(address);
    // Each search starts behind the dot just handled, so one dot loses one backslash at most: two
    // backslashes and a dot become one backslash and a dot.
    for (size_t at = 0; (at = text.find("\\.", at)) != text.npos; ++at) text.erase(at, 1);
    return pb::string(text);
}

New<PbString> pb___StoreValueEscape(PbString* value) {
    return pb::string(escapeValue(pb::text(value), LineSeparators::plain));
}

New<PbString> pb___StoreValueUnescape(PbString* value) { return unescapeValue(pb::chars(value)); }

// The prefix goes in front as it is, without escaping, so a caller that wants a nested path must
// end it with a dot. A store with members gets no line of its own, because their paths imply it.
// With an empty prefix, a store "a" that holds b=1 and an empty store "c" give "a.b=1" and "c.".
static void encode(PbStore* store, const std::string& prefix, LineSeparators separators, auto write) {
    for (const auto& member : pb::members(store)) {
        std::string path = prefix + escapeAddress(pb::text(member.address));
        if (!member.store) write(path + '=' + escapeValue(pb::text(member.value), separators));
        else if (pbStoreLength(member.store)) encode(member.store, path + '.', separators, write);
        else write(path + '.');
    }
}

void pb___StoreLegacyTextEncodeToStringVector(PbStore* store, PbString* prefix, Ref<PbVector>* vec) {
    encode(store, pb::text(prefix), LineSeparators::plain,
           [vec](const std::string& line) { pbVectorAppendString(vec, Ref(pb::string(line))); });
}

void pb___StoreLegacyTextEncodeToLineSink(PbStore* store, PbString* prefix, PbLineSink* lineSink) {
    // A line separator inside a value would split the line for whoever reads the text back. In a
    // vector each string is one line whatever it holds, so there the separators may stay plain.
    encode(store, pb::text(prefix), LineSeparators::escaped,
           [lineSink](const std::string& line) { pbLineSinkWrite(lineSink, Ref(pb::string(line))); });
}

New<PbVector> pbStoreLegacyTextEncodeToStringVector(PbStore* store) {
    Ref<PbVector> vec = pbVectorCreate();
    pb___StoreLegacyTextEncodeToStringVector(store, Ref(pbStringCreate()), &vec);
    return vec;
}

int pbStoreLegacyTextTryEncodeToLineSink(PbStore* store, PbLineSink* lineSink) {
    PB_CHECK( lineSink );
    pb___StoreLegacyTextEncodeToLineSink(store, Ref(pbStringCreate()), lineSink);
    // Flushed before the error is asked for, so that a failure to write out text still held back
    // counts too.
    pbLineSinkFlush(lineSink);
    return !pbLineSinkError(lineSink);
}

New<PbBuffer> pbStoreLegacyTextTryEncodeToBuffer(PbStore* store, int64_t charset, int64_t charsetFlags,
                                                 int64_t nlfFlags) {
    Ref<PbBufferByteSink> bytes = pbBufferByteSinkCreate();
    Ref<PbCharSink> chars = pbCharsetCreateCharSink(Ref(pbBufferByteSinkByteSink(bytes)), charset, charsetFlags);
    // Lines pass through the line end conversion into the character sink, which encodes them into
    // the byte sink. The flush in the next call has to come before the buffer is taken.
    Ref<PbLineSink> lines = pbNlfLineSinkLineSink(Ref(pbNlfLineSinkCreate(chars, nlfFlags)));
    if (!pbStoreLegacyTextTryEncodeToLineSink(store, lines)) return nullptr;
    return pbBufferByteSinkBuffer(bytes);
}

// The first part of a line: an address and what ends it, "=" before a value or "." before an address in a nested store.
struct Step {
    std::string address;
    uint32_t end;
    Line rest;
};

// Splits at the first "=" or unescaped dot: "a\.b.c=1" gives the address "a.b", the end "." and
// the rest "c=1". A line with neither has no step.
static std::optional<Step> firstStep(Line line) {
    size_t end = 0;
    while (end < line.size() && line[end] != '=' && line[end] != '.') {
        if (line[end] == '\\') {  // only a dot may follow
            ++end;
            if (end == line.size() || line[end] != '.') return {};
        }
        ++end;
    }
    if (end == line.size()) return {};
    // The rest is not trimmed, unlike the address, so "a = 1" gives the address "a" and the value
    // " 1".
    Step step{{}, line[end], line.subspan(end + 1)};
    Line path = line.first(end);
    while (!path.empty() && pbUnicodeIsWhiteSpace(path.front())) path = path.subspan(1);
    while (!path.empty() && pbUnicodeIsWhiteSpace(path.back())) path = path.first(path.size() - 1);
    // The scan above let a backslash pass only before a dot, so dropping every backslash is all
    // the unescaping that is needed.
    for (uint32_t ch : path) {
        if (ch == '\\') continue;
        if (!pb::isAddressChar(ch)) return {};
        step.address += char(ch);
    }
    if (step.address.empty()) return {};
    return step;
}

// Lines that begin no member are ignored. A nested store replaces a value, wherever their lines stand.
static New<PbStore> decode(const std::vector<Line>& lines, int64_t depth) {
    Ref<PbStore> store = pbStoreCreateWithHints(0);
    // Ends the recursion: a store at depth 100 comes out empty, and its lines are not looked at.
    if (depth >= maxDepth) return store;
    // Collects the lines of a nested store even if others stand between them: "a.b=1", "c=2",
    // "a.d=3" leave "b=1" and "d=3" under "a".
    std::map<std::string, std::vector<Line>> nested;
    for (Line line : lines) {
        std::optional<Step> step = firstStep(line);
        if (!step) continue;
        if (step->end == '.') {
            // The lookup creates the group even if nothing follows the dot, and that is how "c."
            // becomes an empty store.
            std::vector<Line>& group = nested[step->address];
            if (!step->rest.empty()) group.push_back(step->rest);
        } else {
            store->members.set(step->address, pb::StoreMember(pb::textValue(Ref(unescapeValue(step->rest)))));
        }
    }
    // Runs after all lines are read, since a group must be complete before it is decoded, and a
    // store set now replaces a value set above.
    for (const auto& [address, group] : nested)
        store->members.set(address, pb::StoreMember(Ref(decode(group, depth + 1))));
    return store;
}

// Views of lines that the vector holds.
static std::vector<Line> linesOf(PbVector* vec) {
    PB_CHECK( pbVectorContainsOnly( vec, pbStringSort() ) );
    std::vector<Line> lines;
    for (PbString* line : pb::elements<PbString>(vec)) lines.push_back(pb::chars(line));
    return lines;
}

New<PbStore> pb___StoreLegacyTextDecodeFromStringVector(PbVector* vec, int64_t depth) {
    // The lines are views into the strings of vec, which must therefore stay unchanged until
    // decode returns.
    return decode(linesOf(vec), depth);
}

New<PbStore> pbStoreLegacyTextDecodeFromStringVector(PbVector* vec) {
    return pb___StoreLegacyTextDecodeFromStringVector(vec, 0);
}

New<PbStore> pbStoreLegacyTextTryDecodeFromLineSource(PbLineSource* lineSource) {
    Ref<PbVector> vec = pbLineSourceReadLines(lineSource, -1);
    // An error may come up in the middle of reading, so it is checked afterwards, and the lines
    // read until then are dropped.
    if (pbLineSourceError(lineSource)) return nullptr;
    return pbStoreLegacyTextDecodeFromStringVector(vec);
}

static New<PbLineSource> sourceOf(PbBuffer* buf, int64_t charset, int64_t charsetFlags, int64_t nlfFlags) {
    Ref<PbByteSource> bytes = pbBufferByteSourceByteSource(Ref(pbBufferByteSourceCreate(buf)));
    Ref<PbCharSource> chars = pbCharsetCreateCharSource(bytes, charset, charsetFlags);
    return pbNlfLineSourceLineSource(Ref(pbNlfLineSourceCreate(chars, nlfFlags)));
}

New<PbStore> pbStoreLegacyTextTryDecodeFromBuffer(PbBuffer* buf, int64_t charset, int64_t charsetFlags,
                                                  int64_t nlfFlags) {
    return pbStoreLegacyTextTryDecodeFromLineSource(Ref(sourceOf(buf, charset, charsetFlags, nlfFlags)));
}

// Follows the whole path, where decode would be content with its start: "a.b" fails here because
// "b" has no end, yet decode would make an empty store "a" of it.
static bool isMember(Line line) {
    std::optional<Step> step = firstStep(line);
    while (step && step->end == '.' && !step->rest.empty()) step = firstStep(step->rest);
    return step.has_value();
}

// Stops at the first line that does not fit. A buffer with nothing but blank lines passes.
bool pb::isLegacyText(PbBuffer* buf) {
    constexpr int64_t anyLineEnd = 0xFF;  // all PB_NLF_FLAG_* bits
    Ref<PbLineSource> source = sourceOf(buf, PB_CHARSET_UTF_8, 0, anyLineEnd);
    while (Ref<PbString> line = pbLineSourceRead(source))
        if (!pbStringIsBlank(line) && !isMember(pb::chars(line))) return false;
    return true;
}
