// What the tests of module inws, and of the modules above it, need of WebSockets. All of it uses fixed ports, so a test
// begins with NEEDS_OWN_NETWORK().
#pragma once
#include <vector>
#include "cs/cs.h"
#include "in/fixtures.h"
#include "ins/ins.h"
#include "inws/inws.h"
#include "support/network.h"
#include "support/socket.h"

constexpr int wsPort = 5062;
constexpr int wssPort = 5063;

// A WebSocket stack on wsPort, and with a TLS stack also on wssPort, which listens when the constructor returns. More
// of its configuration may follow, as store() reads it. It finds the other stacks by names that last as long as it
// does.
class WebSocketStack {
    std::vector<Ref<PbString>> names;

    Ref<PbString> giveName(PbObj* object) {
        Ref<CsObjectRecord> record = csObjectTableLookupRecordByObject(object);
        if (record) return csObjectRecordName(record);
        record = csObjectRecordCreateWithRandomName(object);
        csObjectTableSet(record);
        return names.emplace_back(csObjectRecordName(record));
    }

public:
    Ref<InwsStack> stack;

    explicit WebSocketStack(Ref<InStack> inStack = loopbackStack(), Ref<InsStack> insStack = {},
                            const std::string& configuration = "") {
        Ref<InwsStackOptions> options = inwsStackOptionsRestore(store(configuration));
        if (inwsStackOptionsPortDefault(options)) inwsStackOptionsSetPort(&options, wsPort);
        if (inwsStackOptionsTlsPortDefault(options)) inwsStackOptionsSetTlsPort(&options, wssPort);
        inwsStackOptionsSetInStackName(&options, giveName(inStackObj(inStack)));
        if (insStack) inwsStackOptionsSetInsStackName(&options, giveName(insStackObj(insStack)));
        stack = inwsStackCreate(options, nullptr);

        bool hasWs = inwsStackOptionsHasPort(options);
        bool hasWss = insStack && inwsStackOptionsHasTlsPort(options);
        EXPECT_TRUE(eventually([&] { return (!hasWs || wsAddress()) && (!hasWss || wssAddress()); }));
    }

    WebSocketStack(const WebSocketStack&) = delete;

    // The ports are free again afterwards.
    ~WebSocketStack() {
        for (PbString* name : names) csObjectTableDelByName(name);
        inwsStackSetOptions(stack, Ref(inwsStackOptionsCreate()));
        EXPECT_TRUE(eventually([&] { return !wsAddress() && !wssAddress(); }));
    }

    Ref<InTcpAddress> wsAddress() const { return inwsStackStateWsAddress(Ref(inwsStackState(stack))); }

    Ref<InTcpAddress> wssAddress() const { return inwsStackStateWssAddress(Ref(inwsStackState(stack))); }

    operator InwsStack*() const { return stack; }
};

// The request of a client, with the key whose answer is websocketProof. Each further header ends with CRLF.
inline std::string websocketRequest(const std::string& moreHeaders = "Sec-WebSocket-Protocol: sip\r\n") {
    return "GET / HTTP/1.1\r\nHost: localhost\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
           "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\nSec-WebSocket-Version: 13\r\n" +
           moreHeaders + "\r\n";
}

inline const std::string websocketProof = "s3pPLMBiTxaQ9kYGzzhZRbK+xOo=";

// The first byte of a frame: an opcode, and the flag of a message's last frame.
constexpr int frameContinuation = 0, frameText = 1, frameBinary = 2, frameClose = 8, framePing = 9, framePong = 10;
constexpr int frameFinal = 0x80;

// What comes before the payload in a client's frame. Its mask is zero, which leaves the payload as it is.
inline std::string clientFrameHeader(int firstByte, uint64_t length) {
    int lengthSize = length < 126 ? 0 : length <= 0xFFFF ? 2 : 8;
    std::string header = {char(firstByte), char(0x80 | (lengthSize == 0 ? length : lengthSize == 2 ? 126 : 127))};
    for (int i = lengthSize - 1; i >= 0; --i) header += char(length >> (8 * i));
    return header + std::string(4, '\0');
}

inline std::string clientFrame(std::string_view payload, int firstByte = frameFinal | frameText) {
    return clientFrameHeader(firstByte, payload.size()).append(payload);
}

struct ServerFrame {
    int firstByte = -1;  // -1 when none came
    std::string payload;

    // -1 unless this is a Close with a status code.
    int closeStatus() const {
        if (firstByte != (frameFinal | frameClose) || payload.size() < 2) return -1;
        return uint8_t(payload[0]) << 8 | uint8_t(payload[1]);
    }
};

inline ServerFrame receiveServerFrame(const Socket& socket) {
    std::string header = socket.receive(2);
    if (header.size() < 2) return {};
    size_t length = uint8_t(header[1]);
    if (length >= 126) {
        std::string digits = socket.receive(length == 126 ? 2 : 8);
        length = 0;
        for (char digit : digits) length = length << 8 | uint8_t(digit);
    }
    return {uint8_t(header[0]), socket.receive(length)};
}

// A plain socket that has done a client's handshake with a server that answers by itself.
inline Socket connectWebSocket(int port = wsPort) {
    Socket socket = Socket::connect(port);
    socket.send(websocketRequest());
    std::string answer = socket.receiveUntil("\r\n\r\n");
    EXPECT_TRUE(answer.starts_with("HTTP/1.1 101 ")) << answer;
    return socket;
}

// The command for a Program that runs a script of the websockets library as the far end. The script is the body of an
// async function, in which asyncio, ssl, and the library's client and server are imported. It must not hold a single
// quote. The "legacy" interface is the one that old and new releases of the library have.
inline std::string websocketsScript(std::string_view body) {
    std::string script = "import asyncio, ssl\nfrom websockets.legacy import client, server\nasync def main():\n ";
    for (char ch : body) script += ch == '\n' ? std::string("\n ") : std::string(1, ch);
    return "exec /usr/bin/python3 -u -c '" + script + "\nasyncio.run(main())'";
}
