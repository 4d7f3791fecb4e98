#include "trio/trio_file.h"
#include <fcntl.h>
#include <signal.h>
#include <unistd.h>
#include <cerrno>
#include "pb/base/store/pb_store.h"
#include "pb/base/text/pb_format.h"
#include "pb/io/pb_path.h"
#include "pb/runtime/pb_runtime_paths.h"
#include "tr/tr.h"
#include "trio/trio_file_options.h"

struct TrioFile : pb::Object<TrioFile, trio___sort_TRIO_FILE> {
    int descriptor;
    Ref<TrStream> trace = trStreamCreateCstr("TRIO_FILE", -1);

    TrioFile(int descriptor) : descriptor(descriptor) {}

    ~TrioFile() {
        trace = nullptr;  // its end is the file's last line
        tr___SystemClose(descriptor);
        close(descriptor);
    }
};
PB_DEFINE_TYPE(TrioFile, trioFile, trio, TRIO_FILE)

static New<PbString> pathOf(PbString* optionalFilename) {
    Ref<PbString> name = optionalFilename;
    if (!name) name = pb::format("trace-%i.txt", getpid());
    if (pbStringFindChar(name, 0, '/') != -1) return name;
    Ref<PbPath> path = pbRuntimePathsPath(Ref(pbRuntimePaths()), PB_RUNTIME_PATH_DATA_TRACE);
    if (!path) path = pbPathCreate();
    pbPathAppendComponentFilename(&path, name);
    return pbPathUnixTryEncode(path);
}

// Traces hold calls and credentials, so only the owner may read the file. An existing file is appended to. If the file
// is a pipe, a reader that is slow or gone must neither block the system nor end it.
New<TrioFile> trioFileCreate(TrioFileOptions* opt, TrAnchor* optionalAnchor) {
    PB_CHECK( opt );
    constexpr int flags = O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC | O_NONBLOCK;
    Ref<PbString> path = pathOf(Ref(trioFileOptionsFilename(opt)));
    int descriptor = path ? open(pb::text(path).c_str(), flags, 0600) : -1;
    if (descriptor < 0) return nullptr;
    signal(SIGPIPE, SIG_IGN);
    dprintf(descriptor, "%s, process %d, times in UTC\n", program_invocation_short_name, getpid());

    Ref<TrioFile> file = pb::make<TrioFile>(descriptor);
    trStreamSetConfiguration(file->trace, Ref(trioFileOptionsStore(opt, PB_TRUE)));
    trAnchorComplete(optionalAnchor, file->trace);
    tr___SystemOpen(descriptor, int(trioFileOptionsFlags(opt) & TRIO_FLAG_HIGH_VOLUME));
    return file;
}
