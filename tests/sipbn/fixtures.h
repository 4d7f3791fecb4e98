// SIP messages as the tests of module sipbn write and compare them: as text, with "\n" at the end of a line.
#pragma once
#include <gtest/gtest.h>
#include "sipbn/sipbn.h"
#include "sipsn/sipsn.h"
#include "support/values.h"

inline Ref<SipsnMessage> message(const std::string& head, const std::string& body = "") {
    std::string bytes;
    for (char ch : head + '\n') {
        if (ch == '\n') bytes += '\r';
        bytes += ch;
    }
    bytes += body;
    Ref<SipsnMessage> result = sipsnMessageTryDecode(Ref(pb::buffer(bytes)));
    EXPECT_TRUE(result) << head;
    return result;
}

inline Ref<SipsnMessage> request(const std::string& headers = "", const std::string& method = "INVITE") {
    return message(method + " sip:bob@biloxi.example SIP/2.0\n" + headers);
}

// The first line and the headers, without the Content-Length that every message has.
inline std::string headOf(SipsnMessage* message) {
    std::string bytes(pb::bytes(Ref(sipsnMessageEncode(message))));
    std::string head = bytes.substr(0, bytes.find("\r\n\r\n") + 2);
    std::erase(head, '\r');
    size_t begin = head.find("Content-Length: ");
    return head.erase(begin, head.find('\n', begin) + 1 - begin);
}

inline std::string headersOf(SipsnMessage* message) {
    std::string head = headOf(message);
    return head.substr(head.find('\n') + 1);
}

// The lines that a typed header puts into a message.
template <class Header> std::string written(New<Header> header, void (*encodeToMessage)(Header*, Ref<SipsnMessage>*)) {
    Ref<SipsnMessage> result = request();
    encodeToMessage(Ref(header), &result);
    return headersOf(result);
}

inline Ref<SipbnAddress> address(const std::string& iri, const std::string& displayName = "") {
    Ref<SipbnAddress> result = sipbnAddressCreate(text(iri));
    if (!displayName.empty()) sipbnAddressSetDisplayName(&result, text(displayName));
    return result;
}
