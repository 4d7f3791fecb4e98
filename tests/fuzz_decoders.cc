// Gives damaged data to the decoders, which must end in a value or an error, and soon. What they accept must come back
// when it is written and read again.
//     fuzz-decoders [seconds [seed]]
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <random>
#include "pb/pb.h"

using Clock = std::chrono::steady_clock;

// Where "[" is worth more than "x".
static const std::string tokens[] = {"{",
                                     "}",
                                     "[",
                                     "]",
                                     "\"",
                                     "\\",
                                     ":",
                                     ",",
                                     "=",
                                     ".",
                                     "#",
                                     "%",
                                     "\n",
                                     "\r\n",
                                     " ",
                                     "===\n",
                                     "a",
                                     "1",
                                     "-",
                                     "1e9",
                                     "null",
                                     "{\n",
                                     "a {\n",
                                     "[[",
                                     "\\00000A",
                                     "\\u00E9",
                                     "%00000a",
                                     "\x7F",
                                     "\xFF",
                                     "\x01\x01",
                                     "\x80",
                                     "\xC2\x85",
                                     "\u2028",
                                     "\uFEFF",
                                     "\uD7FF",
                                     "\xED\xA0\x80",
                                     std::string(1, '\0')};

static void fail(const char* what, std::string_view data) {
    printf("%s:\n%.*s\n", what, int(std::min<size_t>(data.size(), 2000)), data.data());
    exit(1);
}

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
            fail("does not come back", pb::bytes(buf));
    }
    Ref<PbStoreHeader> sth;
    Ref(pbStoreTryDecode(buf, nullptr, &sth));
}
static void tryJson(PbBuffer* buf) {
    Ref<PbJsonOptions> opt = pbJsonOptionsCreate();
    pbJsonOptionsSetFlags(&opt, -1);
    pbJsonOptionsSetDecodeCharsetFlags(&opt, 0);
    pbJsonOptionsSetDecodeMaxDepth(&opt, PB_INT_MAX);
    auto decode = [&](PbBuffer* text) {
        return pbJsonDecodeResultValue(Ref(pbJsonDecodeWithOptions(text, opt, nullptr)));
    };
    Ref<PbJsonValue> val = decode(buf);
    if (!val) return;
    Ref<PbBuffer> text = pbJsonTryEncodeWithOptions(val, opt);
    val = decode(text);
    if (!val || !pbBufferEquals(text, Ref(pbJsonTryEncodeWithOptions(val, opt))))
        fail("does not come back", pb::bytes(buf));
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
        Ref<PbDecoder> dec = pbDecoderCreate(buf);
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

int main(int argc, char** argv) {
    pbRuntimeStartup(0, -1, nullptr, "fuzz", nullptr, nullptr);
    double seconds = argc > 1 ? atof(argv[1]) : 10;
    unsigned seed = argc > 2 ? unsigned(atoi(argv[2])) : std::random_device()();
    printf("seed %u\n", seed);
    fflush(stdout);

    // Much of the same: a decoder that goes over it again and again would take minutes, one that goes deeper crash.
    for (const char* begin : {"", "===\nA ", "===\nA\n===\n", "a \"", "a=", "[\""}) {
        for (const std::string& token : tokens) {
            std::string data = begin;
            while (data.size() < 100'000) data += token;
            auto start = Clock::now();
            tryAll(data);
            if (Clock::now() - start > std::chrono::seconds(10)) fail("takes too long", begin + token);
        }
    }

    std::vector<std::string> good;
    for (const auto& entry : std::filesystem::directory_iterator("tests/pb/data")) {
        std::ifstream file(entry.path(), std::ios::binary);
        good.emplace_back(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
        good.push_back(good.back().substr(good.back().rfind("===\n") + 4));  // without its header
    }
    std::mt19937 random(seed);
    auto below = [&](size_t end) { return random() % end; };
    int64_t count = 0;
    for (auto end = Clock::now() + std::chrono::duration<double>(seconds); Clock::now() < end; ++count) {
        std::string data = good[below(good.size())];
        for (size_t changes = 1 + below(4); changes; --changes) {
            size_t at = below(data.size() + 1), length = below(std::min<size_t>(data.size() - at, 40) + 1);
            switch (below(4)) {
                case 0: data.erase(at, length); break;
                case 1: data.insert(at, data.substr(below(data.size() + 1), length)); break;
                case 2: data.insert(at, tokens[below(std::size(tokens))]); break;
                default: data.replace(at, length, length, char(random()));
            }
        }
        tryAll(data);
    }
    printf("%lld inputs\n", static_cast<long long>(count));
    pbRuntimeShutdown();
}
