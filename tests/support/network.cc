/*
 * Moves the test program into network and mount namespaces of its own and runs dnsmasq there. The
 * loopback interface is brought up and the resolver's files are overlaid, so that lookups reach a
 * server on 127.0.0.1. The outcome is kept in a flag for the tests and in an environment variable
 * for child processes.
 */
#include "support/network.h"
#include <net/if.h>
#include <netinet/in.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/mount.h>
#include <sys/socket.h>
#include <unistd.h>
#include "support/files.h"

static bool isInOwnNetwork;

// A user who is not root becomes root of a user namespace first.
static bool enterNamespaces() {
    if (unshare(CLONE_NEWNET | CLONE_NEWNS) == 0) return true;
    // The ids must be read before the new user namespace is entered, where they are unmapped until
    // the maps are written.
    std::string user = std::to_string(getuid());
    std::string group = std::to_string(getgid());
    if (unshare(CLONE_NEWUSER | CLONE_NEWNET | CLONE_NEWNS) != 0) return false;
    // Without this, the kernel refuses the group map of a user without privileges.
    writeFile("/proc/self/setgroups", "deny");
    writeFile("/proc/self/uid_map", "0 " + user + " 1");
    writeFile("/proc/self/gid_map", "0 " + group + " 1");
    return true;
}

static void bringLoopbackUp() {
    int descriptor = socket(AF_INET, SOCK_DGRAM, 0);
    ifreq request = {};
    strcpy(request.ifr_name, "lo");
    request.ifr_flags = IFF_UP;
    PB_CHECK( ioctl(descriptor, SIOCSIFFLAGS, &request) == 0 );
    close(descriptor);
}

// Lays a file over one of the system, for this program and its children alone.
static void overlay(const char* path, std::string_view content) {
    std::string own = testing::TempDir() + "overlay-XXXXXX";
    // mkstemp puts the final name into the string, which the calls below use.
    close(mkstemp(own.data()));
    writeFile(own, content);
    // mkstemp gives rights to the owner alone, but other users must read system files, too.
    std::filesystem::permissions(own, std::filesystem::perms(0644));
    mount(own.c_str(), path, nullptr, MS_BIND, nullptr);
    // The mount keeps the content alive after its name is gone.
    unlink(own.c_str());
}

void enterOwnNetwork() {
    // A death test starts the program again, which stays where its parent is.
    isInOwnNetwork = getenv("TEST_IN_OWN_NETWORK") != nullptr;
    if (isInOwnNetwork || !enterNamespaces()) return;
    // Keeps the mounts below from spreading to the system's own mount namespace.
    PB_CHECK( mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 );
    bringLoopbackUp();
    overlay("/etc/resolv.conf", "nameserver 127.0.0.1\nsearch search.test\noptions timeout:2 attempts:1\n");
    overlay("/etc/nsswitch.conf", "passwd: files\ngroup: files\nhosts: files dns\n");
    overlay("/etc/hosts", "127.0.0.1 localhost\n");
    setenv("TEST_IN_OWN_NETWORK", "1", true);
    isInOwnNetwork = true;
}

bool hasOwnNetwork() { return isInOwnNetwork; }

bool hasIpV6() {
    int descriptor = socket(AF_INET6, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    sockaddr_in6 loopback = {};
    loopback.sin6_family = AF_INET6;
    loopback.sin6_addr = in6addr_loopback;
    bool isThere = bind(descriptor, reinterpret_cast<sockaddr*>(&loopback), sizeof loopback) == 0;
    close(descriptor);
    return isThere;
}

NameServer::NameServer(const std::string& options)
    : program(
          "PATH=$PATH:/usr/sbin exec dnsmasq --no-daemon --conf-file=/dev/null --no-resolv --no-hosts "
          "--log-queries --log-facility=- --listen-address=127.0.0.1 --bind-interfaces --local=/#/ " +
          options) {
    // Questions asked before this line appears could go unanswered.
    EXPECT_TRUE(program.waitForOutput("started, version")) << program.output();
}

int NameServer::questions(const std::string& type, const std::string& name) const {
    std::string log = program.output();
    // The closing "from" keeps a name from matching a longer one that begins with it.
    std::string line = "query[" + type + "] " + name + " from";
    int count = 0;
    for (size_t at = log.find(line); at != log.npos; at = log.find(line, at + 1)) ++count;
    return count;
}
