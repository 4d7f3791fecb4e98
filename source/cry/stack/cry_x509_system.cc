// Inside the monitor only the locks of the signal and the process are taken. The file is read outside of it.
#include "cry/stack/cry_x509_system.h"
#include <sstream>
#include "pb/base/sync/pb_signal.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_timer.h"
#include "pb/file/pb_path_file.h"
#include "tr/tr.h"

static constexpr int64_t reloadMilliseconds = 12 * 60 * 60 * 1000;
static constexpr int64_t retryMilliseconds = 60 * 1000;  // when the list is empty: somebody may be writing it

static void run(PbObj*) { cry___X509SystemTrustedCertificatesReload(); }

namespace {
// The members are built in the order in which they stand: the timer needs the process, so it comes
// after it. The const members never change and are read without the monitor; the other three
// belong to it.
struct TrustedList {
    const Ref<TrStream> trace = tr::stream("CRY_X509_SYSTEM");
    const Ref<PbProcess> process =
        pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, nullptr, "cry___X509SystemProcessFunc");
    const Ref<PbTimer> timer = pbTimerCreateWithProcess(process);

    const Ref<PbMonitor> monitor = pbMonitorCreate();
    Ref<CryX509Certificates> certificates PB_GUARDED_BY(monitor) = cryX509CertificatesCreate();  // null once halted
    Ref<PbSignal> changeSignal PB_GUARDED_BY(monitor) = pbSignalCreate();
    bool isHalted PB_GUARDED_BY(monitor) = false;
};
}  // namespace

static TrustedList* list;

// Null when it can't be read.
static Ref<PbBuffer> readBundle() {
    // The first path that exists decides. If its file then can't be read, the second path is not
    // tried.
    for (const char* name : {"/etc/ssl/certs/ca-bundle.crt", "/etc/ssl/certs/ca-certificates.crt"}) {
        Ref<PbPath> path = pbPathTryDecodeCstr(name, -1);
        PB_CHECK( path );
        if (pbPathFileExists(path)) return pbPathFileReadBuffer(path, -1);
    }
    return nullptr;
}

New<CryX509Certificates> cry___X509SystemPlatformTrustedCertificatesLoad() {
    Ref<CryX509Certificates> loaded = cryX509CertificatesCreate();
    Ref<PbBuffer> bundle = readBundle();
    // Without a bundle the text is empty, the loop does not run, and the caller gets an empty list
    // rather than null.
    std::istringstream lines(bundle ? std::string(pb::bytes(bundle)) : "");

    // Between the blocks may stand names and whole certificates in words. A block that is damaged spoils no other.
    std::string block;
    int64_t lineNumber = 0;
    for (std::string line; std::getline(lines, line);) {
        ++lineNumber;
        // A new beginning drops all that was gathered before it, so an unfinished block is lost
        // alone: BEGIN A, BEGIN B, END B yields B.
        if (line.starts_with("-----BEGIN ")) block.clear();
        block += line + '\n';
        if (!line.starts_with("-----END ")) continue;

        Ref<CryPem> pem = cryPemTryDecode(Ref(pb::buffer(block)));
        Ref<CryX509Certificate> cert = pem ? cryX509CertificateTryCreateFromPem(pem) : nullptr;
        if (cert) cryX509CertificatesAppendCertificate(&loaded, cert);
        else tr::fail(list->trace, "the block that ends in line %i is no certificate", lineNumber);
    }
    return loaded;
}

void cry___X509SystemTrustedCertificatesReload() {
    Ref<CryX509Certificates> loaded = cry___X509SystemPlatformTrustedCertificatesLoad();
    bool isEmpty = cryX509CertificatesCertificatesLength(loaded) == 0;
    // Scheduled before the early return below, so that an unchanged list is read again too. An
    // empty result waits 60,000 ms, any other 43,200,000.
    pbTimerSchedule(list->timer, isEmpty ? retryMilliseconds : reloadMilliseconds);

    pb::Guard guard(list->monitor);
    // The halt is tested first, because certificates is null after it. A load that was under way
    // during the halt is dropped here.
    if (list->isHalted || cryX509CertificatesEquals(list->certificates, loaded)) return;
    pb::replace(list->certificates, loaded);
    // The list and the signal change under one lock, so whoever registers and then reads either
    // gets the new list or is still to be signalled.
    pb::renew(list->changeSignal);
}

void cry___X509SystemStartup() {
    // The list must stand before the first load, which uses its trace and timer. That load runs in
    // the caller's thread, so it is done when this returns.
    list = new TrustedList;
    run(nullptr);
}

void cry___X509SystemHalt() {
    pb::Guard guard(list->monitor);
    PB_CHECK_AS("!cry___X509SystemHalted", !list->isHalted);
    list->isHalted = true;
    pb::replace(list->certificates, nullptr);
    pbProcessHalt(list->process);
}

void cry___X509SystemShutdown() {
    // Halt must come first. A reload may still be using the list, so the end of the process is
    // awaited before the list is deleted.
    PB_CHECK_AS("pbProcessHalted( cry___X509SystemProcess )", pbProcessHalted(list->process));
    pb___ProcessEndWait(list->process);
    delete std::exchange(list, nullptr);
}

New<CryX509Certificates> cryX509SystemTrustedCertificates() {
    pb::Guard guard(list->monitor);
    if (list->isHalted) return cryX509CertificatesCreate();
    return list->certificates;
}

void cryX509SystemTrustedCertificatesAddSignalable(PbSignalable* signalable) {
    pb::Guard guard(list->monitor);
    pbSignalAddSignalable(list->changeSignal, signalable);
}

void cryX509SystemTrustedCertificatesDelSignalable(PbSignalable* signalable) {
    pb::Guard guard(list->monitor);
    pbSignalDelSignalable(list->changeSignal, signalable);
}
