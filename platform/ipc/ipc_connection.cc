#include "ipc/ipc_connection.h"
#include <arpa/inet.h>
#include <fcntl.h>
#include <poll.h>
#include <unistd.h>
#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdio>
#include "pb/io/pb_path.h"
#include "pb/runtime/pb_runtime_paths.h"

namespace ipc {
static int openDataDirectory() {
    Ref<PbPath> path = pbRuntimePathsPath(Ref(pbRuntimePaths()), PB_RUNTIME_PATH_DATA);
    Ref<PbString> text = path ? pbPathUnixTryEncode(path) : nullptr;
    return text ? open(pb::text(text).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC) : -1;
}

Place::Place() : directory(openDataDirectory()) {
    snprintf(address.sun_path, sizeof address.sun_path, "/proc/self/fd/%d/ipc.sock", directory);
}

Place::~Place() {
    if (directory >= 0) close(directory);
}

int Place::connect() const {
    int descriptor = socket(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (!::connect(descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof address)) return descriptor;
    int code = errno;
    close(descriptor);
    errno = code;
    return -1;
}

Connection::~Connection() {
    if (descriptor >= 0) close(descriptor);
}

void Connection::end() const { shutdown(descriptor, SHUT_RDWR); }

bool Connection::await(short events) const {
    if (descriptor < 0) return false;  // poll would wait for good
    using namespace std::chrono;
    int64_t left = duration_cast<milliseconds>(deadline - steady_clock::now()).count();
    pollfd polled = {descriptor, events, 0};
    return TEMP_FAILURE_RETRY(poll(&polled, 1, int(std::clamp<int64_t>(left, 0, INT_MAX)))) > 0;
}

bool Connection::send(std::string_view bytes) const {
    while (!bytes.empty()) {
        ssize_t count = await(POLLOUT) ? ::send(descriptor, bytes.data(), bytes.size(), MSG_NOSIGNAL) : -1;
        if (count < 0) return false;
        bytes.remove_prefix(size_t(count));
    }
    return true;
}

bool Connection::receive(size_t length, std::string* bytes) const {
    constexpr size_t chunkSize = 1 << 16;  // memory grows with what arrives, not with the announced length
    bytes->clear();
    while (bytes->size() < length) {
        size_t had = bytes->size();
        bytes->resize(std::min(length, had + chunkSize));
        ssize_t count = await(POLLIN) ? recv(descriptor, &(*bytes)[had], bytes->size() - had, 0) : -1;
        if (count <= 0) return false;
        bytes->resize(had + size_t(count));
    }
    return true;
}

bool Connection::send(uint32_t first, uint32_t second) const {
    uint32_t numbers[] = {htonl(first), htonl(second)};
    return send({reinterpret_cast<const char*>(numbers), sizeof numbers});
}

bool Connection::receive(uint32_t* first, uint32_t* second) const {
    std::string bytes;
    if (!receive(2 * sizeof(uint32_t), &bytes)) return false;
    auto* numbers = reinterpret_cast<const uint32_t*>(bytes.data());
    *first = ntohl(numbers[0]);
    *second = ntohl(numbers[1]);
    return true;
}
}  // namespace ipc
