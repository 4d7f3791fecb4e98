// Inside the mutex, module tr writes the state of its streams.
#include "trio/trio_file.h"
#include <fcntl.h>
#include <signal.h>
#include <unistd.h>
#include <cerrno>
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_format.h"
#include "pb/io/pb_path.h"
#include "pb/runtime/pb_runtime_paths.h"
#include "pb/sys/pb_small_mutex.h"
#include "tr/tr.h"
#include "trio/trio_file_options.h"

static constinit pb::SmallMutex mutex;
static TrioFile* latest PB_GUARDED_BY(mutex);  // gets the trace

struct TrioFile : pb::Object<TrioFile, trio___sort_TRIO_FILE> {
    int descriptor;
    bool isHighVolume;
    TrioFile* earlier PB_GUARDED_BY(mutex) = nullptr;  // the next in the list
    Ref<TrStream> trace = tr::stream("TRIO_FILE");

    TrioFile(int descriptor, bool isHighVolume) : descriptor(descriptor), isHighVolume(isHighVolume) {}

    ~TrioFile();
};
PB_DEFINE_TYPE(TrioFile, trioFile, trio, TRIO_FILE)

static void takeTrace(TrioFile* file) {
    std::lock_guard lock(mutex);
    file->earlier = std::exchange(latest, file);
    tr___SystemOpen(file->descriptor, file->isHighVolume);
}

static void passTraceOn(TrioFile* file) {
    std::lock_guard lock(mutex);
    TrioFile** place = &latest;
    while (*place != file) place = &(*place)->earlier;
    *place = file->earlier;

    tr___SystemClose(file->descriptor);
    bool wasLatest = place == &latest;
    if (wasLatest && latest) tr___SystemOpen(latest->descriptor, latest->isHighVolume);
}

TrioFile::~TrioFile() {
    trace = nullptr;  // its end is the file's last line
    passTraceOn(this);
    close(descriptor);
}

static New<PbString> pathOf(PbString* optionalFilename) {
    Ref<PbString> name = optionalFilename;
    if (!name) name = pb::format("trace-%i.txt", getpid());
    if (pbStringFindChar(name, 0, '/') != -1) return name;
    Ref<PbPath> path = pbRuntimePathsPath(Ref(pbRuntimePaths()), PB_RUNTIME_PATH_DATA_TRACE);
    if (!path) path = pbPathCreate();
    pbPathAppendComponentFilename(&path, name);
    return pbPathUnixTryEncode(path);
}

// Traces hold calls and credentials, so only the owner may read the file. An existing file is appended to. Neither a
// pipe whose reader is slow or gone nor a limit on the size of files may block the system or end it.
New<TrioFile> trioFileCreate(TrioFileOptions* opt, TrAnchor* optionalAnchor) {
    PB_CHECK( opt );
    constexpr int flags = O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC | O_NONBLOCK;
    Ref<PbString> path = pathOf(Ref(trioFileOptionsFilename(opt)));
    int descriptor = open(path ? pb::text(path).c_str() : "", flags, 0600);
    if (descriptor < 0) return nullptr;
    signal(SIGPIPE, SIG_IGN);
    signal(SIGXFSZ, SIG_IGN);
    if (dprintf(descriptor, "%s, process %d, times in UTC\n", program_invocation_short_name, getpid()) < 0) {
        close(descriptor);
        return nullptr;
    }

    bool isHighVolume = trioFileOptionsFlags(opt) & TRIO_FLAG_HIGH_VOLUME;
    Ref<TrioFile> file = pb::make<TrioFile>(descriptor, isHighVolume);
    trStreamSetConfiguration(file->trace, Ref(trioFileOptionsStore(opt, PB_TRUE)));
    trAnchorComplete(optionalAnchor, file->trace);
    takeTrace(file);
    return file;
}
