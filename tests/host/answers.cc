#include "host.h"

TEST_F(Host, AnswersByTheFirstRuleThatFits) {
    const std::string good = optionsRequest("UDP");
    auto withMethod = [&](const std::string& method) {
        return replaced(replaced(good, "1 OPTIONS", "1 " + method), "OPTIONS sip", method + " sip");
    };

    const struct {
        std::string request, status, line;
    } cases[] = {
        {good, "200", "Allow: OPTIONS\r\n"},
        {replaced(good, "sip:service@127.0.0.1", "tel:+4711"), "200", ""},
        {replaced(good, "SIP/2.0\r\n", "SIP/7.0\r\n"), "505", ""},
        {replaced(good, "Call-ID: 4711\r\n", ""), "400", ""},
        {replaced(good, "<sip:a@example.test>", "\"open"), "400", ""},
        {replaced(good, "To: <sip:service@example.test>\r\n", ""), "400", ""},
        {replaced(good, "1 OPTIONS", "1 INVITE"), "400", ""},
        {withMethod("options"), "501", ""},
        {withMethod("INVITE"), "405", "Allow: OPTIONS\r\n"},
        {replaced(good, "sip:service@127.0.0.1", "mailto:a@b"), "416", ""},
        {replaced(good, "CSeq", "Require: timer\r\nCSeq"), "420", "Unsupported: timer\r\n"},
        {replaced(good, "service@example.test>", "service@example.test>;tag=x"), "200", "test>;tag=x\r\n"},
    };

    start();
    for (const auto& c : cases) {
        std::string answer = askOverUdp(c.request);
        EXPECT_EQ(answer.substr(std::min<size_t>(answer.size(), 8), 3), c.status) << c.request << answer;
        EXPECT_NE(answer.find(c.line), answer.npos) << answer;
    }

    Socket client = Socket::udp();
    client.sendTo(withMethod("ACK"), 5060);
    client.sendTo(withMethod("CANCEL"), 5060);
    client.sendTo(replaced(good, "OPTIONS sip:service@127.0.0.1 SIP/2.0", "SIP/2.0 200 OK"), 5060);
    client.sendTo(good, 5060);
    client.sendTo(good, 5060);
    std::string first = client.receiveFrom().bytes;
    EXPECT_TRUE(first.starts_with("SIP/2.0 200 OK")) << "the three before it get no answer\n" << first;
    EXPECT_EQ(countOf(first, "To: <sip:service@example.test>;tag="), 1) << first;
    EXPECT_EQ(client.receiveFrom().bytes, first) << "a repeated request gets the same tag";
}

TEST_F(Host, AnswersClientsOfOtherMakers) {
    start();
    auto scenario = directory / "options.xml";
    writeFile(scenario, R"(<?xml version="1.0"?>
<scenario name="options">
<send><![CDATA[
OPTIONS sip:service@[remote_ip] SIP/2.0
Via: SIP/2.0/[transport] [local_ip]:[local_port];branch=[branch]
From: <sip:a@example.test>;tag=[call_number]
To: <sip:service@example.test>
Call-ID: [call_id]
CSeq: 1 OPTIONS
Content-Length: 0

]]></send>
<recv response="200"/>
</scenario>
)");
    for (const char* transport : {"u1", "t1"})
        outputOf("sipp 127.0.0.1:5060 -i 127.0.0.1 -p 5070 -m 50 -r 500 -nostdin -timeout 15 -timeout_error -sf " +
                 shellWord(scenario) + " -t " + transport);

    Program tls("exec openssl s_client -quiet -connect 127.0.0.1:5061");
    tls.write(optionsRequest("TLS"));
    EXPECT_TRUE(tls.waitForOutput("SIP/2.0 200 OK")) << tls.output();

    auto script = directory / "client.py";
    writeFile(script, R"(
import asyncio, ssl, sys, websockets
async def ask(url):
    context = ssl._create_unverified_context() if url.startswith("wss") else None
    async with websockets.connect(url, subprotocols=["sip"], ssl=context) as connection:
        await connection.send(sys.stdin.buffer.read().decode())
        print(await connection.recv())
asyncio.run(ask(sys.argv[1]))
)");
    for (auto [transport, url] : {std::pair("WS", "ws://127.0.0.1:5062"), std::pair("WSS", "wss://127.0.0.1:5063")}) {
        Program client("exec /usr/bin/python3 " + shellWord(script) + ' ' + url);
        client.write(optionsRequest(transport));
        client.closeInput();
        EXPECT_TRUE(client.waitForOutput("SIP/2.0 200 OK")) << client.output();
    }
    EXPECT_EQ(stop(), 0);
}
