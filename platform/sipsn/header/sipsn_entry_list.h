// The entries of a list header as texts, which are decoded when somebody asks, for this module only. Every such header
// is a record with one of these in its field "entries".
#pragma once
#include "sipsn/message/sipsn_message_record.h"

namespace sipsn {
// How much of a line its first entry takes: all up to a comma outside quotes and angle brackets.
size_t firstEntryLength(std::string_view line);

class EntryList {
    std::vector<std::string> texts;  // without blanks around them

public:
    // False when no line has the name. An empty line has no entries, but there is an empty one between two commas.
    bool decode(const HeaderLines& lines, std::string_view name);

    void encodeTo(Ref<SipsnMessage>* message, std::string_view name) const { editLines(message).set(name, texts); }

    int64_t length() const { return std::ssize(texts); }

    std::string_view at(int64_t index) const;
    void setAt(int64_t index, std::string text);

    void prepend(std::string text) { texts.insert(texts.begin(), std::move(text)); }

    void append(std::string text) { texts.push_back(std::move(text)); }

    auto operator<=>(const EntryList&) const = default;
};

template <class Header> const EntryList& entriesOf(Header* header) {
    PB_CHECK( header );
    return header->entries;
}

template <class Header> New<Header> tryDecodeEntries(SipsnMessage* message, std::string_view name) {
    Ref<Header> header = pb::make<Header>();
    if (!header->entries.decode(linesOf(message), name)) return nullptr;
    return header;
}
}  // namespace sipsn
