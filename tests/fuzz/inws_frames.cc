// The frames of a WebSocket. Bytes that come one at a time are all read by libwslay, so that is the judge of our own
// reader, which takes the frames that come whole.
#include "fuzz.h"
#include "inws/wire/inws_framing.h"

using namespace std::literals;

namespace {
struct Outcome {
    std::vector<std::string> messages;
    int64_t closeStatus = 0;  // with which the bytes are refused, if they are

    bool operator==(const Outcome&) const = default;
};
}  // namespace

static Outcome read(std::string bytes, bool isClient, size_t step) {
    bool mayHoldClose = bytes.find('\x88') != bytes.npos;
    std::string output;
    inws::Framing framing(isClient, output);
    for (size_t i = 0; i < bytes.size(); i += step)
        framing.read(std::span(bytes).subspan(i, std::min(step, bytes.size() - i)));

    Outcome outcome;
    for (PbBuffer* message : framing.messages) outcome.messages.emplace_back(pb::bytes(message));
    // The library finds a fault in the reason of a Close earlier or later, depending on how that is cut.
    if (!framing.isReading() && !mayHoldClose) outcome.closeStatus = framing.sentCloseStatus();
    return outcome;
}

static void feed(std::string_view data) {
    for (bool isClient : {false, true}) {
        Outcome expected = read(std::string(data), isClient, 1);
        for (size_t step : {data.size(), 5 + data.size() % 97})
            if (read(std::string(data), isClient, step) != expected)
                fuzz::fail("whole frames are read otherwise", data);
    }
}

static std::string frame(char firstByte, std::string payload, std::string_view optionalMask) {
    char maskBit = optionalMask.empty() ? '\0' : '\x80';
    std::string bytes = {firstByte};
    if (payload.size() <= 125) bytes += char(maskBit | payload.size());
    else bytes += {char(maskBit | 126), char(payload.size() >> 8), char(payload.size())};
    for (size_t i = 0; maskBit && i < payload.size(); ++i) payload[i] ^= optionalMask[i % 4];
    return bytes.append(optionalMask).append(payload);
}

static std::vector<std::string> samples() {
    std::vector<std::string> all;
    for (std::string_view mask : {""sv, "mask"sv}) {
        std::string plain = frame('\x81', "OPTIONS ä", mask) + frame('\x82', "\xFF", mask) + frame('\x81', "", mask);
        std::string fragments =
            frame('\x01', "a\xC3", mask) + frame('\x89', "ping", mask) + frame('\x80', "\xA4", mask);
        all.push_back(plain + frame('\x81', std::string(126, 'x'), mask) + frame('\x81', "\xC0\x8D", mask) + plain);
        all.push_back(plain + fragments + plain + frame('\x88', "\x03\xE8", mask) + plain);
        all.push_back(frame('\x01', "a", mask) + plain);
        all.push_back(frame('\x82', plain + plain + plain, mask) + plain);
    }
    return all;
}

static const bool isAdded = fuzz::add({
    .name = "inws frames",
    .samples = samples,
    .tokens = fuzz::split("\x81|\x82|\x01|\x80|\x88|\x89|\x7E|\xFE|\x7F|\xFF|\x81\x01x|\x81\x81maskx"),
    .beginnings = fuzz::split("|\x82\x7E\xFF\xFF|\x81\xFE\xFF\xFF"),
    .feed = feed,
});
