// Name servers that answer only when the test says so, or never, and what the test says.
#pragma once
#include <gtest/gtest.h>
#include <set>
#include "in/dns_wire.h"
#include "in/in.h"
#include "support/files.h"
#include "support/socket.h"

// While this lives, the resolver asks these name servers, with the usual time-outs unless the options say otherwise.
class ResolverFile {
    const char* const path = "/etc/resolv.conf";
    const std::string usual = contentOf(path);

public:
    explicit ResolverFile(const std::vector<std::string>& nameServers, const std::string& options = "") {
        std::string content = "options " + options + '\n';
        for (const std::string& address : nameServers) content += "nameserver " + address + '\n';
        writeFile(path, content);
    }

    ResolverFile(const ResolverFile&) = delete;

    ~ResolverFile() { writeFile(path, usual); }
};

// On 127.0.0.1.
class ManualNameServer {
    Socket socket;
    std::set<std::string> seen;  // by nextNewQuestion

public:
    using Question = Socket::Datagram;

    // Waits for the lookups that earlier tests have left behind, whose questions must not come here.
    ManualNameServer() {
        for (PbSort* sort :
             {in___DnsQueryAddressesImpSort(), in___DnsQueryDomainNamesImpSort(), in___DnsQuerySrvImpSort()})
            EXPECT_TRUE(eventually([&] { return pbSortObjects(sort) == 0; }));
        socket = Socket::udp(53);
    }

    // Its port is -1 when none came in time. A lookup of addresses asks two questions, an SRV lookup one.
    Question nextQuestion(std::chrono::milliseconds limit = patience) const { return socket.receiveFrom(limit); }

    // The same, but passes over those that it has returned before: the resolver repeats them every 2 s. A test that
    // has many of them at once needs this, and a ResolverFile that is patient.
    Question nextNewQuestion(std::chrono::milliseconds limit = patience) {
        Question question = nextQuestion(limit);
        while (question.port != -1 && !seen.insert(question.bytes).second) question = nextQuestion(limit);
        return question;
    }

    // The records may name their owner by wire::firstName.
    void answer(const Question& question, const std::vector<std::string>& records = {}) const {
        std::string bytes = question.bytes.substr(0, 2) + wire::header(1, std::ssize(records)).substr(2);
        bytes += question.bytes.substr(12);
        for (const std::string& record : records) bytes += record;
        socket.sendTo(bytes, question.port, question.address);
    }

    // Says that the name can't be looked up now, as a resolver does that can't reach its name servers.
    void answerFailure(const Question& question) const {
        std::string bytes = question.bytes.substr(0, 2) + wire::header(1, 0, 0, 0, 0x8182).substr(2);
        socket.sendTo(bytes + question.bytes.substr(12), question.port, question.address);
    }

    // Has the resolver ask again over TCP.
    void answerTruncated(const Question& question) const {
        std::string bytes = question.bytes.substr(0, 2) + wire::header(1, 0, 0, 0, 0x8380).substr(2);
        socket.sendTo(bytes + question.bytes.substr(12), question.port, question.address);
    }
};
