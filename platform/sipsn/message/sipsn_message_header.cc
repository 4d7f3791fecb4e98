#include "sipsn/message/sipsn_message_header.h"
#include <map>
#include "pb/base/store/pb_store.h"
#include "pb/base/value/pb_vector.h"
#include "sipsn/message/sipsn_header_lines.h"
#include "sipsn/text/sipsn_grammar.h"

struct SipsnMessageHeader : pb::Object<SipsnMessageHeader, sipsn___sort_SIPSN_MESSAGE_HEADER> {
    std::string name;  // as it is sent
    std::vector<std::string> lines;

    explicit SipsnMessageHeader(std::string_view name) : name(sipsn::fullName(name)) {}

    std::strong_ordering operator<=>(const SipsnMessageHeader& other) const {
        std::strong_ordering order = sipsn::normalName(name) <=> sipsn::normalName(other.name);
        return order != 0 ? order : lines <=> other.lines;
    }

    New<PbString> toString() const {
        std::string text = name + ":";
        for (size_t i = 0; i < lines.size(); ++i) text += (i == 0 ? " " : ", ") + lines[i];
        return pb::string(text);
    }
};

PB_DEFINE_TYPE(SipsnMessageHeader, sipsnMessageHeader, sipsn, SIPSN_MESSAGE_HEADER);

int sipsnMessageHeaderNameOk(PbString* name) { return sipsn::tokenChars.spells(pb::chars(name)); }

int sipsnMessageHeaderLineOk(PbString* line) { return sipsn::hasNoLineBreak(pb::text(line)); }

New<PbString> sipsnMessageHeaderNameNormalize(PbString* name) { return pb::string(sipsn::normalName(pb::text(name))); }

New<SipsnMessageHeader> sipsnMessageHeaderCreate(PbString* name) {
    PB_CHECK( sipsnMessageHeaderNameOk( name ) );
    return pb::make<SipsnMessageHeader>(pb::text(name));
}

New<SipsnMessageHeader> sipsnMessageHeaderCreateCstr(const char* name, int64_t length) {
    std::string_view text = sipsn::textOfCstr(name, length);
    PB_CHECK_AS("sipsnMessageHeaderNameOk( name )", sipsn::isToken(text));
    return pb::make<SipsnMessageHeader>(text);
}

New<PbString> sipsnMessageHeaderName(SipsnMessageHeader* header) {
    PB_CHECK( header );
    return pb::string(sipsn::normalName(header->name));
}

int64_t sipsnMessageHeaderLinesLength(SipsnMessageHeader* header) {
    PB_CHECK( header );
    return std::ssize(header->lines);
}

New<PbString> sipsnMessageHeaderLineAt(SipsnMessageHeader* header, int64_t index) {
    PB_CHECK( index >= 0 );
    PB_CHECK( index < sipsnMessageHeaderLinesLength( header ) );
    return pb::string(header->lines[size_t(index)]);
}

void sipsnMessageHeaderAppendLine(Ref<SipsnMessageHeader>* header, PbString* line) {
    PB_CHECK( sipsnMessageHeaderLineOk( line ) );
    PB_EDIT( header ).lines.push_back(pb::text(line));
}

New<PbStore> sipsnMessageHeaderStore(SipsnMessageHeader* header) {
    PB_CHECK( header );
    Ref<PbStore> lines = pbStoreCreateArray();
    for (const std::string& line : header->lines) pbStoreAppendValue(&lines, Ref(pb::string(line)));

    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "name", Ref(pb::string(header->name)));
    pb::put(&store, "lines", lines);
    return store;
}

New<SipsnMessageHeader> sipsnMessageHeaderTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbString> name = pbStoreValueCstr(store, "name", -1);
    if (!name || !sipsnMessageHeaderNameOk(name)) return nullptr;

    Ref<SipsnMessageHeader> header = sipsnMessageHeaderCreate(name);
    Ref<PbStore> lines = pbStoreStoreCstr(store, "lines", -1);
    if (!lines) return header;
    for (const auto& member : pb::members(lines)) {
        if (!member.value || !sipsnMessageHeaderLineOk(member.value)) return nullptr;
        header->lines.push_back(pb::text(member.value));
    }
    return header;
}

New<SipsnMessageHeader> sipsn::headerOf(const HeaderLines& lines, std::string_view name) {
    size_t first = lines.find(name);
    if (first == lines.none) return nullptr;
    Ref<SipsnMessageHeader> header = pb::make<SipsnMessageHeader>(lines.nameAt(first));
    for (size_t i = first; i != lines.none; i = lines.findNext(i)) header->lines.emplace_back(lines.valueAt(i));
    return header;
}

New<PbVector> sipsn::headersOf(const HeaderLines& lines) {
    Ref<PbVector> headers = pbVectorCreate();
    std::map<std::string, Ref<SipsnMessageHeader>> byName;
    for (size_t i = 0; i < lines.size(); ++i) {
        Ref<SipsnMessageHeader>& header = byName[lowerCase(lines.nameAt(i))];
        if (!header) {
            header = pb::make<SipsnMessageHeader>(lines.nameAt(i));
            pbVectorAppendObj(&headers, header);
        }
        header->lines.emplace_back(lines.valueAt(i));
    }
    return headers;
}

void sipsn::setHeader(HeaderLines& lines, SipsnMessageHeader* header) {
    PB_CHECK( header );
    lines.set(header->name, header->lines);
}
