// What a message consists of, for this module only.
#pragma once
#include "sipsn/message/sipsn_header_lines.h"
#include "sipsn/message/sipsn_message.h"

namespace sipsn {
// The encoded form of a message, once somebody has asked for it. Threads that share the message may race to store it.
// A copy begins without one.
class EncodedForm {
    mutable std::atomic<PbBuffer*> buffer = nullptr;

public:
    EncodedForm() = default;

    EncodedForm(const EncodedForm&) {}

    ~EncodedForm() { clear(); }

    PbBuffer* get() const { return buffer.load(std::memory_order_acquire); }

    // Returns the buffer that is kept, which is another thread's if that came first.
    PbBuffer* keep(New<PbBuffer> made) const {
        PbBuffer* earlier = nullptr;
        if (buffer.compare_exchange_strong(earlier, made.obj)) return made.obj;
        pb::release(made.obj);
        return earlier;
    }

    // Only for the message's one holder.
    void clear() {
        pb::release(get());
        buffer.store(nullptr, std::memory_order_relaxed);
    }
};
}  // namespace sipsn

struct SipsnMessage : pb::Object<SipsnMessage, sipsn___sort_SIPSN_MESSAGE> {
    std::string version;
    std::string method;  // empty in a response
    std::string iri;
    int64_t statusCode = -1;   // -1 in a request
    std::string reasonPhrase;  // as the status line has it, with escapes
    sipsn::HeaderLines lines;
    Ref<PbBuffer> body;
    sipsn::EncodedForm encoded;

    std::strong_ordering operator<=>(const SipsnMessage& other) const;
    New<PbString> toString() const;  // the start line

    std::string startLine() const;  // without its CRLF
};

namespace sipsn {
// Every change of a message goes through here.
inline SipsnMessage& edit(Ref<SipsnMessage>* message) {
    SipsnMessage& own = PB_EDIT( message );
    own.encoded.clear();
    return own;
}

inline HeaderLines& editLines(Ref<SipsnMessage>* message) { return edit(message).lines; }

inline const HeaderLines& linesOf(SipsnMessage* message) {
    PB_CHECK( message );
    return message->lines;
}
}  // namespace sipsn
