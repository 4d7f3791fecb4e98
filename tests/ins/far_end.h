// The far end of the tests of TLS and DTLS: OpenSSL, called directly, on a socket that does not block.
#pragma once
#include <fcntl.h>
#include <openssl/err.h>
#include <openssl/ssl.h>
#include <csignal>
#include "ins/fixtures.h"
#include "support/socket.h"

class FarEnd {
    std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> context;
    std::unique_ptr<SSL, decltype(&SSL_free)> connection;

public:
    Socket socket;
    std::string received;
    bool hasGotCloseNotify = false;
    bool hasFailed = false;

    // The method gives the protocol and the role. The connection may be configured until attach.
    explicit FarEnd(const SSL_METHOD* method)
        : context(SSL_CTX_new(method), SSL_CTX_free), connection(SSL_new(context.get()), SSL_free) {
        signal(SIGPIPE, SIG_IGN);
        if (SSL_is_server(ssl())) SSL_set_accept_state(ssl());
        else SSL_set_connect_state(ssl());
    }

    SSL* ssl() const { return connection.get(); }

    void present(const Credentials& credentials) {
        EXPECT_EQ(SSL_use_certificate_file(ssl(), credentials.certificateFile.c_str(), SSL_FILETYPE_PEM), 1);
        EXPECT_EQ(SSL_use_PrivateKey_file(ssl(), credentials.keyFile.c_str(), SSL_FILETYPE_PEM), 1);
    }

    void attach(Socket connected) {
        socket = std::move(connected);
        fcntl(socket.descriptor(), F_SETFL, O_NONBLOCK);
        SSL_set_fd(ssl(), socket.descriptor());
    }

    // Makes a call again until it does not wait for the socket. Tells whether it has succeeded.
    bool complete(auto call) {
        int error = SSL_ERROR_NONE;
        auto isDone = [&] {
            ERR_clear_error();
            error = SSL_get_error(ssl(), call());
            return error != SSL_ERROR_WANT_READ && error != SSL_ERROR_WANT_WRITE;
        };
        return eventually(isDone) && error == SSL_ERROR_NONE;
    }

    bool shakeHands() {
        return complete([&] { return SSL_do_handshake(ssl()); });
    }

    bool send(std::string_view bytes) {
        return complete([&] { return SSL_write(ssl(), bytes.data(), int(bytes.size())); });
    }

    // Reads all that is there, which also answers a handshake.
    const std::string& poll() {
        char bytes[16384];
        int count;
        ERR_clear_error();
        while ((count = SSL_read(ssl(), bytes, sizeof bytes)) > 0) received.append(bytes, size_t(count));
        int error = SSL_get_error(ssl(), count);
        if (error == SSL_ERROR_ZERO_RETURN) hasGotCloseNotify = true;
        else if (error != SSL_ERROR_WANT_READ) hasFailed = true;
        return received;
    }

    std::string receive(size_t count) {
        eventually([&] { return poll().size() >= count || hasGotCloseNotify || hasFailed; });
        return std::exchange(received, "");
    }

    bool waitForCloseNotify() {
        eventually([&] {
            poll();
            return hasGotCloseNotify || hasFailed;
        });
        return hasGotCloseNotify;
    }
};

// An authority, and who it has vouched for.
struct Certified : testing::Test {
    CertificateAuthority authority;
    Credentials ours = authority.issue("ours", "DNS:ours.test");
    Credentials theirs = authority.issue("theirs", "DNS:theirs.test");
    Ref<InStack> network = loopbackStack();

    Ref<InsStack> stack(const std::string& configuration = "") { return tlsStack(ours, authority, configuration); }
};

// The configuration of certificate flags, which are given without their prefix.
inline std::string certificateFlag(const std::string& name) {
    return name.empty() ? "" : "certificateFlags INS_STACK_CERTIFICATE_FLAG_" + name;
}

// Bytes in which every misplaced piece shows.
inline std::string pattern(size_t count) {
    std::string bytes;
    for (int i = 0; bytes.size() < count; ++i) bytes += std::to_string(i) + ' ';
    bytes.resize(count);
    return bytes;
}
