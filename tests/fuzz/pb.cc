// The decoders of module pb. What they accept must come back when it is written and read again.
#include "pb/pb.h"
#include "fuzz.h"
#include "support/files.h"

// Runs one buffer through five groups of decoders, which share nothing but that buffer. Stores and
// JSON make a round trip: what was decoded is encoded, decoded and encoded once more, and the two
// written forms must be the same bytes. The input itself is not compared, since it may spell the
// same value differently. The remaining groups have no result to compare and are just run to their
// end.
static void tryStores(PbBuffer* buf) {
    for (int64_t enc = PB_STORE_ENCODING_HEADERLESS_STANDARD; enc <= PB_STORE_ENCODING_HEADERLESS_LEGACY_BINARY;
         ++enc) {
        Ref<PbStoreDecodeResult> res = pbStoreDecodeHeaderless(buf, nullptr, enc);
        if (Ref<PbStoreDecodeError> err = pbStoreDecodeResultError(res)) Ref(pbStoreDecodeErrorToMessage(err));
        Ref<PbStore> store = pbStoreDecodeResultStore(res);
        if (!store) continue;
        Ref<PbBuffer> text = pbStoreEncodeHeaderless(store, enc);
        store = pbStoreDecodeResultStore(Ref(pbStoreDecodeHeaderless(text, nullptr, enc)));
        if (!store || !pbBufferEquals(text, Ref(pbStoreEncodeHeaderless(store, enc))))
            fuzz::fail("does not come back", pb::bytes(buf));
    }
    Ref<PbStoreHeader> sth;
    // This call also reads a header, so it gets its turn with the samples that still have theirs.
    Ref(pbStoreTryDecode(buf, nullptr, &sth));
}

static void tryJson(PbBuffer* buf) {
    Ref<PbJsonOptions> opt = pbJsonOptionsCreate();
    // -1 sets all the flag bits, and the same options serve for decoding and encoding.
    pbJsonOptionsSetFlags(&opt, -1);
    pbJsonOptionsSetDecodeCharsetFlags(&opt, 0);
    // Without a practical limit on depth, the 100,000 brackets made from the token "[" really test
    // how the decoder handles nesting.
    pbJsonOptionsSetDecodeMaxDepth(&opt, PB_INT_MAX);
    auto decode = [&](PbBuffer* text) {
        return pbJsonDecodeResultValue(Ref(pbJsonDecodeWithOptions(text, opt, nullptr)));
    };
    Ref<PbJsonValue> val = decode(buf);
    if (!val) return;
    Ref<PbBuffer> text = pbJsonTryEncodeWithOptions(val, opt);
    val = decode(text);
    if (!val || !pbBufferEquals(text, Ref(pbJsonTryEncodeWithOptions(val, opt))))
        fuzz::fail("does not come back", pb::bytes(buf));
}

static void tryHeader(PbBuffer* buf) {
    Ref<PbByteSource> source = pbBufferByteSourceByteSource(Ref(pbBufferByteSourceCreate(buf)));
    Ref<PbHeaderByteSource> hbs = pbHeaderByteSourceCreate(source, PB_FALSE, nullptr);
    Ref<PbBuffer> rest = pbBufferCreate();
    pbByteSourceRead(Ref(pbHeaderByteSourceByteSource(hbs)), &rest, -1);
}

static void tryDecoder(PbBuffer* buf) {
    static int (*const functions[])(PbDecoder*) = {
        [](PbDecoder* dec) { return pbDecoderTryDecodeInt(dec, nullptr); },
        [](PbDecoder* dec) { return pbDecoderTryDecodeString(dec, nullptr); },
        [](PbDecoder* dec) { return pbDecoderTryDecodeOptionalBuffer(dec, nullptr); },
        [](PbDecoder* dec) { return pbDecoderTryDecodeStringVector(dec, nullptr); },
        [](PbDecoder* dec) { return pbDecoderTryDecodeOptionalIdentifier(dec, nullptr); },
        [](PbDecoder* dec) { return pbDecoderTryDecodeStore(dec, nullptr); },
    };
    for (auto function : functions) {
        // A new decoder for each function lets it start at the first byte.
        Ref<PbDecoder> dec = pbDecoderCreate(buf);
        // Ends at the first refusal or at the end of the buffer. A success must therefore consume
        // something, or the loop would go on for good.
        while (pbDecoderRemaining(dec) && function(dec)) {
        }
    }
}

static void tryCharsets(PbBuffer* buf) {
    for (int64_t cs = PB_CHARSET_ASCII; PB_CHARSET_OK(cs); ++cs)
        Ref(pbCharsetTryConvertBufferToStringWithFlags(cs, buf, PB_CHARSET_FLAG_ABORT_ON_INVALID_CHARACTER));
}

static void tryAll(std::string_view data) {
    Ref<PbBuffer> buf = pb::buffer(data);
    tryStores(buf);
    tryJson(buf);
    tryHeader(buf);
    tryDecoder(buf);
    tryCharsets(buf);
}

static std::vector<std::string> storedFiles() {
    std::vector<std::string> files;
    // The path is relative, so the program has to be started in the directory that holds tests;
    // the iterator throws if there is no such folder.
    for (const auto& entry : std::filesystem::directory_iterator("tests/pb/data")) {
        std::string content = contentOf(entry.path());
        files.push_back(content);
        // Relies on each file having that line. The last one counts, and 4 is its length: in
        // "===\nA\n===\nb" it is found at 6, and the rest from 10 is "b".
        files.push_back(content.substr(content.rfind("===\n") + 4));  // without its header
    }
    return files;
}

static const bool isAdded = fuzz::add({
    .name = "pb",
    .samples = storedFiles,
    .tokens =
        fuzz::split("{|}|[|]|\"|\\|:|,|=|.|#|%|\n|\r\n| |===\n|a|1|-|1e9|null|{\n|a {\n|[[|\\00000A|\\u00E9|%00000a|"
                    "\x7F|\xFF|\x01\x01|\x80|\xC2\x85|\u2028|\uFEFF|\uD7FF|\xED\xA0\x80"),
    .beginnings = {"", "===\nA ", "===\nA\n===\n", "a \"", "a=", "[\""},
    .feed = tryAll,
});
