// The bytes of DNS messages, as tests write them.
#pragma once
#include <initializer_list>
#include <string>
#include <vector>
#include "in/dns/in_dns_record_type.h"

namespace wire {
inline std::string u16(int64_t value) { return {char(value >> 8), char(value)}; }

inline std::string u32(int64_t value) { return u16(value >> 16) + u16(value); }

// Each with its length before it, and nothing behind the last.
inline std::string labels(std::initializer_list<std::string> texts) {
    std::string bytes;
    for (const std::string& label : texts) bytes += char(label.size()) + label;
    return bytes;
}

inline std::string name(std::initializer_list<std::string> texts) { return labels(texts) + '\0'; }

inline std::string pointer(int64_t offset) { return u16(0xC000 | offset); }

inline const std::string root = name({});
inline const std::string firstName = pointer(12);  // right behind the header

inline std::string header(int64_t questions, int64_t answers, int64_t authorities = 0, int64_t additionals = 0,
                          int64_t flags = 0x8180) {
    return u16(0x1234) + u16(flags) + u16(questions) + u16(answers) + u16(authorities) + u16(additionals);
}

inline std::string question(const std::string& name, int64_t type = IN_DNS_RECORD_TYPE_SRV) {
    return name + u16(type) + u16(IN_DNS_RECORD_CLASS_IN);
}

inline std::string record(const std::string& owner, int64_t type, const std::string& data,
                          int64_t cls = IN_DNS_RECORD_CLASS_IN, int64_t ttl = 60) {
    return owner + u16(type) + u16(cls) + u32(ttl) + u16(int64_t(data.size())) + data;
}

inline std::string srv(int64_t priority, int64_t weight, int64_t port, const std::string& target) {
    return record(firstName, IN_DNS_RECORD_TYPE_SRV, u16(priority) + u16(weight) + u16(port) + target);
}

// An answer with every type of data that is understood, and with compressed names.
inline std::string everything() {
    const std::string test = pointer(26);
    const std::string times = u32(1) + u32(2) + u32(3) + u32(0x7FFFFFFF);
    return header(1, 7, 2, 1, 0x9583) + question(name({"xn--bcher-kva", "Test"})) +
           record(firstName, IN_DNS_RECORD_TYPE_CNAME, labels({"alias"}) + test) +  // owner at 36, data at 48
           record(pointer(48), IN_DNS_RECORD_TYPE_A, u32(0xC0000201)) +
           record(pointer(36), IN_DNS_RECORD_TYPE_AAAA, u32(0x20010DB8) + u32(0) + u32(0) + u32(1)) +
           record(test, IN_DNS_RECORD_TYPE_MX, u16(10) + pointer(48), 3) +
           record(test, IN_DNS_RECORD_TYPE_TXT, labels({"one", ""})) +
           record(test, IN_DNS_RECORD_TYPE_PTR, name({"münchen"})) + srv(10, 5, 5060, labels({"sip"}) + pointer(31)) +
           record(test, IN_DNS_RECORD_TYPE_NS, pointer(54)) +
           record(test, IN_DNS_RECORD_TYPE_SOA, test + labels({"first.last"}) + test + u32(-1) + times) +
           record(root, 41, "opt", 4096, 0);
}
}  // namespace wire
