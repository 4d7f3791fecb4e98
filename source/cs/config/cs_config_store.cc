/*
 * Turns a configuration store into the text of a file and back, and keeps that text in a main file
 * and a backup. The Save functions share one encoder, which decodes its own output before anything
 * is written. Loading shares one decoder, which goes by the type in the header or, without a
 * header, takes any store that is not empty. Whether a decoded store is also whole is a second
 * question, and it decides between main file and backup. Replace stands apart: it writes the bytes
 * it is given, without encoding or decoding them.
 */
#include "cs/config/cs_config_store.h"
#include <cerrno>
#include "pb/base/store/pb_store.h"
#include "pb/base/sync/pb_monitor.h"
#include "pb/file/pb_header.h"
#include "pb/file/pb_header_decode_error.h"
#include "pb/file/pb_header_decode_result.h"
#include "pb/file/pb_path_file.h"
#include "pb/file/pb_store_decode_error.h"
#include "pb/file/pb_store_decode_result.h"
#include "pb/file/pb_store_encoding.h"
#include "pb/file/pb_store_header.h"
#include "pb/io/pb_location.h"
#include "pb/io/pb_message.h"
#include "pb/runtime/pb_runtime_paths.h"

New<PbPath> cs___ConfigStoreFilePath(int backup) {
    Ref<PbPath> path = pbRuntimePathsPath(Ref(pbRuntimePaths()), PB_RUNTIME_PATH_DATA);
    if (path) pbPathAppendComponentFilenameCstr(&path, backup ? "cs-backup.qjconfig" : "cs.qjconfig", -1);
    return path;
}

New<PbBuffer> cs___ConfigStoreTryEncode(PbStore* config) {
    PB_CHECK( config );
    Ref<PbBuffer> buf = pbStoreEncode(config, Ref(pbStoreHeaderCreate(Ref(pb::string("CS_CONFIG")))));
    // Only the success of this decoding counts; the decoded copy is dropped. Saving to both files
    // encodes and decodes once for each.
    Ref<PbStore> readBack = pbStoreTryDecode(buf, nullptr, nullptr);
    return readBack ? buf : nullptr;
}

int cs___ConfigStoreSave(PbStore* config) {
    PB_CHECK( config );
    auto save = [&](int backup) {
        Ref<PbPath> path = cs___ConfigStoreFilePath(backup);
        return path && cs___ConfigStoreSaveToFile(config, path);
    };
    // The result is kept in a variable so that a failed backup does not stop the main file from
    // being written. Joining both calls with && would skip the second.
    bool hasBackup = save(PB_TRUE);
    return save(PB_FALSE) && hasBackup;
}

constexpr int ownerOnly = 0600;

int cs___ConfigStoreReplace(int backup, PbBuffer* optionalOld, PbBuffer* content) {
    Ref<PbPath> path = cs___ConfigStoreFilePath(backup);
    // Without a path the call below is not made, and this value is what the caller finds in errno.
    errno = EINVAL;  // unless the system tells better
    return path && pb___PathFileReplaceUnchanged(path, optionalOld, content, ownerOnly);
}

int cs___ConfigStoreSaveToByteSink(PbStore* config, PbByteSink* bs) {
    Ref<PbBuffer> buf = cs___ConfigStoreTryEncode(config);
    PB_CHECK( bs );
    // Nothing has reached the sink yet, so a refused store leaves it untouched.
    if (!buf) return PB_FALSE;
    pbByteSinkWrite(bs, buf);
    pbByteSinkFlush(bs);
    // Asked after the flush, so that an error that shows only when held-back bytes go out counts
    // too.
    return !pbByteSinkError(bs);
}

int cs___ConfigStoreSaveToFile(PbStore* config, PbPath* path) {
    Ref<PbBuffer> buf = cs___ConfigStoreTryEncode(config);
    PB_CHECK( path );
    return buf && pb___PathFileWriteBufferWithMode(path, buf, ownerOnly);
}

// With a header, its type alone decides, so even an empty store passes, while a file of another
// type is refused though it can be read. Without a header, one entry is enough.
static New<PbStore> decode(PbBuffer* content, PbLocation* location) {
    Ref<PbStoreHeader> header;
    Ref<PbStore> config = pbStoreTryDecode(content, location, &header);
    if (!config) return nullptr;
    bool isConfig = header ? pbStoreHeaderIsType(header, Ref(pb::string("CS_CONFIG"))) : pbStoreLength(config) > 0;
    return isConfig ? config : nullptr;
}

New<PbStore> cs___ConfigStoreLoadFromFile(PbPath* path) {
    PB_CHECK( path );
    Ref<PbBuffer> content = pbPathFileReadBuffer(path, -1);
    return content ? decode(content, Ref(pbLocationCreateWithPath(path))) : nullptr;
}

// A file that was cut off may still be read. "sorts" is written last, and always; files made by hand have no "info".
static bool isWhole(PbStore* config) {
    // With "info" but no "sorts", the end is missing. Without "info", there is no such sign, and a
    // single entry makes the store whole.
    if (!pbStoreHasAddressCstr(config, "info", -1)) return pbStoreLength(config) > 0;
    return pbStoreHasStoreCstr(config, "sorts", -1);
}

New<PbStore> cs___ConfigStoreLoad() {
    Ref<PbStore> found;
    for (int backup : {PB_FALSE, PB_TRUE}) {
        Ref<PbPath> path = cs___ConfigStoreFilePath(backup);
        Ref<PbStore> config = path ? cs___ConfigStoreLoadFromFile(path) : nullptr;
        if (config && isWhole(config)) return config;
        // Set by the first file that can be read and then kept. If the main file is cut off and
        // the backup is whole, the backup is returned; if both are cut off, the main file is.
        if (!found) found = config;
    }
    return found;
}

// What is wrong with a file as the text that this module writes. The general decoder tries several forms, and its error
// can't name a line.
static New<PbMessage> decoderMessage(Ref<PbBuffer> content) {
    Ref<PbLocation> location = pbLocationCreate();
    Ref<PbHeaderDecodeResult> header = pbHeaderDecode(content, location);
    if (Ref<PbHeaderDecodeError> error = pbHeaderDecodeResultError(header)) {
        // This one code means that no header begins here, so the whole content is decoded as
        // headerless text below. Any other error lies within a header and is the answer.
        if (pbHeaderDecodeErrorCode(error) != PB_HEADER_DECODE_ERROR_CODE_HEADER_START)
            return pbHeaderDecodeErrorToMessage(error);
    } else {
        content = pbHeaderDecodeResultTrailing(header);
        // The rest after the header keeps its position in the file, so that an error there is not
        // counted from the end of the header.
        location = pbHeaderDecodeResultTrailingBaseLocation(header);
    }
    Ref<PbStoreDecodeResult> result = pbStoreDecodeHeaderless(content, location, PB_STORE_ENCODING_HEADERLESS_STANDARD);
    Ref<PbStoreDecodeError> error = pbStoreDecodeResultError(result);
    return error ? pbStoreDecodeErrorToMessage(error) : nullptr;
}

// The oldest form reads anything. What it makes of a file with a typing error has none of a configuration's parts.
static bool hasAnyPart(PbStore* config) {
    return pbStoreHasStoreCstr(config, "objects", -1) || pbStoreHasStoreCstr(config, "modules", -1);
}

// A whole store with a known part is accepted at once. Without such a part, the stricter decoder
// has the last word, and its message refuses the store. The error is written only on failure.
New<PbStore> cs___ConfigStoreTryDecode(PbBuffer* content, Ref<PbMessage>* error) {
    PB_CHECK( content );
    PB_CHECK( error );
    Ref<PbStore> config = decode(content, Ref(pbLocationCreate()));
    bool isLoaded = config && isWhole(config);
    if (isLoaded && hasAnyPart(config)) return config;

    Ref<PbMessage> message = decoderMessage(content);
    if (isLoaded && !message) return config;
    // Here the store was read but is not whole. If it was not read at all and there is no message,
    // as with a header of another type, the error stays null.
    if (config && !message) {
        const char* reason = "it has no section \"sorts\", so its end may have been cut off";
        message = pbMessageCreateCstr(PB_MESSAGE_LEVEL_ERROR, nullptr, reason, -1);
    }
    *error = message;
    return nullptr;
}
