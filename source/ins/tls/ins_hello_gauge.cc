#include "ins/tls/ins_hello_gauge.h"
#include <openssl/ssl3.h>

// A hello may be spread over many records, and records of another type may stand between them.
bool ins::HelloGauge::admits(std::span<const uint8_t> bytes) {
    for (uint8_t byte : bytes) {
        if (recordLeft == 0) {
            recordHeader = recordHeader << 8 | byte;  // the type, two bytes of version, two of length
            if (++recordHeaderSize < SSL3_RT_HEADER_LENGTH) continue;
            recordHeaderSize = 0;
            recordLeft = recordHeader & 0xFFFF;
            continue;
        }
        --recordLeft;
        if (uint8_t(recordHeader >> 32) != SSL3_RT_HANDSHAKE) continue;
        if (messageLeft > 0) {
            --messageLeft;
            continue;
        }
        messageHeader = messageHeader << 8 | byte;  // the type, three bytes of length
        if (++messageHeaderSize < SSL3_HM_HEADER_LENGTH) continue;
        messageHeaderSize = 0;
        messageLeft = messageHeader & 0xFFFFFF;
        if (messageLeft > maxSize) return false;
    }
    return true;
}
