// The types and classes of DNS records. Any 16-bit number is one; named here are those whose data is understood.
#pragma once
#include <cstdint>

constexpr int64_t IN_DNS_RECORD_TYPE_A = 1;
constexpr int64_t IN_DNS_RECORD_TYPE_NS = 2;
constexpr int64_t IN_DNS_RECORD_TYPE_CNAME = 5;
constexpr int64_t IN_DNS_RECORD_TYPE_SOA = 6;
constexpr int64_t IN_DNS_RECORD_TYPE_PTR = 12;
constexpr int64_t IN_DNS_RECORD_TYPE_MX = 15;
constexpr int64_t IN_DNS_RECORD_TYPE_TXT = 16;
constexpr int64_t IN_DNS_RECORD_TYPE_AAAA = 28;
constexpr int64_t IN_DNS_RECORD_TYPE_SRV = 33;

constexpr int64_t IN_DNS_RECORD_CLASS_IN = 1;

constexpr bool IN_DNS_RECORD_TYPE_OK(int64_t type) { return type >= 0 && type <= 65535; }

constexpr bool IN_DNS_RECORD_CLASS_OK(int64_t cls) { return cls >= 0 && cls <= 65535; }
