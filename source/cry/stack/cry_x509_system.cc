// The monitor guards the list, the change signal and isHalted; inside it only the locks of the signal and the process
// are taken. The file is read outside of it.
#include "cry/stack/cry_x509_system.h"
#include <algorithm>
#include "pb/base/sync/pb_signal.h"
#include "pb/exec/pb_process.h"
#include "pb/exec/pb_timer.h"
#include "pb/file/pb_path_file.h"

static constexpr int64_t reloadMilliseconds = 12 * 60 * 60 * 1000;

static PbMonitor* monitor;
static CryX509Certificates* certificates;  // null once halted
static PbSignal* changeSignal;
static bool isHalted;
static PbProcess* process;
static PbTimer* timer;

// Null when it can't be read.
static Ref<PbBuffer> readBundle() {
    for (const char* name : {"/etc/ssl/certs/ca-bundle.crt", "/etc/ssl/certs/ca-certificates.crt"}) {
        Ref<PbPath> path = pbPathTryDecodeCstr(name, -1);
        PB_CHECK( path );
        if (pbPathFileExists(path)) return pbPathFileReadBuffer(path, -1);
    }
    return nullptr;
}

// Some distributions put the name of each authority into a comment, in UTF-8, which the PEM decoder would refuse.
static Ref<PbBuffer> asAscii(PbBuffer* bundle) {
    std::string text(pb::bytes(bundle));
    std::ranges::replace_if(
        text, [](char ch) { return uint8_t(ch) > 0x7F; }, '?');
    return pb::buffer(text);
}

New<CryX509Certificates> cry___X509SystemPlatformTrustedCertificatesLoad() {
    Ref<CryX509Certificates> loaded = cryX509CertificatesCreate();
    Ref<PbBuffer> bundle = readBundle();
    Ref<PbVector> blocks = bundle ? cryPemVectorTryDecode(asAscii(bundle)) : nullptr;
    if (!blocks) return loaded;

    for (CryPem* pem : pb::elements<CryPem>(blocks)) {
        Ref<CryX509Certificate> cert = cryX509CertificateTryCreateFromPem(pem);
        if (cert) cryX509CertificatesAppendCertificate(&loaded, cert);
    }
    return loaded;
}

void cry___X509SystemTrustedCertificatesReload() {
    Ref<CryX509Certificates> loaded = cry___X509SystemPlatformTrustedCertificatesLoad();
    pb::Guard guard(monitor);
    if (isHalted || cryX509CertificatesEquals(certificates, loaded)) return;
    pb::replace(certificates, loaded);
    pb::renew(changeSignal);
}

static void run(PbObj*) {
    cry___X509SystemTrustedCertificatesReload();
    pbTimerSchedule(timer, reloadMilliseconds);
}

void cry___X509SystemStartup() {
    monitor = pbMonitorCreate().obj;
    certificates = cryX509CertificatesCreate().obj;
    changeSignal = pbSignalCreate().obj;
    isHalted = false;
    process = pb___ProcessCreate(PB_PROCESS_PRIORITY_LOW, run, nullptr, "cry___X509SystemProcessFunc").obj;
    timer = pbTimerCreateWithProcess(process).obj;
    run(nullptr);
}

void cry___X509SystemHalt() {
    pb::Guard guard(monitor);
    PB_CHECK_AS("!cry___X509SystemHalted", !isHalted);
    isHalted = true;
    pb::replace(certificates, nullptr);
    pbProcessHalt(process);
}

void cry___X509SystemShutdown() {
    PB_CHECK_AS("pbProcessHalted( cry___X509SystemProcess )", pbProcessHalted(process));
    pb___ProcessEndWait(process);
    pb::drop(timer);
    pb::drop(process);
    pb::drop(changeSignal);
    pb::drop(certificates);
    pb::drop(monitor);
}

New<CryX509Certificates> cryX509SystemTrustedCertificates() {
    pb::Guard guard(monitor);
    return certificates ? cryX509CertificatesRetain(certificates) : cryX509CertificatesCreate();
}

void cryX509SystemTrustedCertificatesAddSignalable(PbSignalable* signalable) {
    pb::Guard guard(monitor);
    pbSignalAddSignalable(changeSignal, signalable);
}

void cryX509SystemTrustedCertificatesDelSignalable(PbSignalable* signalable) {
    pb::Guard guard(monitor);
    pbSignalDelSignalable(changeSignal, signalable);
}
