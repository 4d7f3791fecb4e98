#include "in/dns/in_dns_message_decode.h"
#include <map>
#include <vector>
#include "in/dns/in_dns_unchecked.h"
#include "in/name/in_dns_idna.h"
#include "pb/sys/pb_utf8_strict.h"

constexpr int64_t maxNameOctets = 255;  // with length bytes and root, pointers followed (RFC 1035, 2.3.4)
constexpr int64_t maxLabelOctets = 63;
constexpr int64_t pointerMark = 0xC0;
constexpr int64_t dname = 39;  // the type of a record that moves a whole domain (RFC 6672)

namespace {
// Reads bytes front to back and remembers a fault. From then on it gives zeros and empty texts.
class Cursor {
    std::string_view message;
    size_t position = 0;
    bool isGood = true;

public:
    explicit Cursor(std::string_view message) : message(message) {}

    size_t offset() const { return position; }

    bool ok() const { return isGood; }

    // Returns whether all is still well.
    bool require(bool condition) {
        if (!condition) isGood = false;
        return isGood;
    }

    std::string_view bytes(size_t count) {
        if (!require(count <= message.size() - position)) return {};
        position += count;
        return message.substr(position - count, count);
    }

    // Unsigned, the most significant byte first.
    int64_t number(size_t byteCount) {
        int64_t value = 0;
        for (char byte : bytes(byteCount)) value = value << 8 | uint8_t(byte);
        return value;
    }

    int64_t seconds() {
        int64_t value = number(4);
        return require(value <= INT32_MAX) ? value : 0;
    }
};

// Reads the names of one message, and remembers those that later ones may point to.
class NameReader {
    // The rest of a name from one of its labels on. All suffixes share the text of their name.
    struct Suffix {
        Ref<PbString> name;
        int64_t start;  // beyond the text for the root
        int64_t octets;
    };

    // Where a label or pointer begins: in the message, in the text of its name, and in the name's octets.
    struct Place {
        size_t offset;
        int64_t start;
        int64_t octetsBefore;
    };

    Cursor& in;
    std::map<size_t, Suffix> suffixes;  // by offset. Only complete names are entered, so pointers can't form a loop.

    // These three append to the name what there is to append, and return the number of octets that it grows by.
    int64_t readLabel(Ref<PbString>& name, int64_t length) {
        std::string_view bytes = in.bytes(size_t(length));
        if (!in.require(length <= maxLabelOctets && pb::isStrictUtf8(bytes))) return 0;
        Ref<PbString> label = pb::string(bytes);
        if (!in.require(inDnsIdnaLabelOk(label))) return 0;
        pbStringDelimitedAppendCharDelimiter(&name, Ref(inDnsIdnaLabelToUnicode(label)), '.');
        return 1 + length;
    }

    int64_t readPointer(Ref<PbString>& name, int64_t firstByte) {
        auto found = suffixes.find(size_t((firstByte - pointerMark) << 8 | in.number(1)));
        if (!in.require(found != suffixes.end())) return 0;
        const Suffix& suffix = found->second;
        if (suffix.start >= pbStringLength(suffix.name)) return readRoot(name);

        if (pbStringLength(name) > 0) pbStringAppendChar(&name, '.');
        requireValid(name);
        pbStringAppend(&name, Ref(pbStringCreateFromOuter(suffix.name, 0, suffix.start)));
        return suffix.octets;
    }

    int64_t readRoot(PbString* name) {
        requireValid(name);
        return 1;
    }

    // A label may hold full stops of its own, so good labels can still make a bad name. What a pointer leads to was
    // tested when it was read, and is not tested again.
    void requireValid(PbString* newLabels) {
        in.require(pbStringLength(newLabels) == 0 || inDnsIdnaDomainNameOk(newLabels));
    }

public:
    explicit NameReader(Cursor& in) : in(in) {}

    // A valid domain name. Null for the root, and after a fault.
    Ref<PbString> read() {
        Ref<PbString> name = pbStringCreate();
        std::vector<Place> places;
        int64_t octets = 0;
        for (bool isComplete = false; !isComplete;) {
            places.push_back({in.offset(), places.empty() ? 0 : pbStringLength(name) + 1, octets});
            int64_t firstByte = in.number(1);
            if (firstByte == 0) octets += readRoot(name);
            else if (firstByte >= pointerMark) octets += readPointer(name, firstByte);
            else octets += readLabel(name, firstByte);
            if (!in.require(octets <= maxNameOctets)) return nullptr;
            isComplete = firstByte == 0 || firstByte >= pointerMark;
        }
        for (const Place& place : places) suffixes[place.offset] = {name, place.start, octets - place.octetsBefore};
        return pbStringLength(name) > 0 ? name : nullptr;
    }

    Ref<PbString> readNotRoot() {
        Ref<PbString> name = read();
        in.require(name != nullptr);
        return name;
    }
};

// What is read after a fault may be incomplete, and is dropped with the message.
class Decoder {
    Cursor in;
    NameReader names{in};

    Ref<InAddress> readAddress(int64_t cls, size_t length) {
        std::string_view bytes = in.bytes(length);
        in.require(cls == IN_DNS_RECORD_CLASS_IN);
        return inAddressTryCreateFromBuffer(Ref(pb::buffer(bytes)));
    }

    Ref<InDnsDataMx> readMx() {
        int64_t preference = in.number(2);
        return in::unchecked::createMx(preference, names.readNotRoot());
    }

    Ref<InDnsDataSoa> readSoa() {
        Ref<PbString> mname = names.readNotRoot();
        Ref<PbString> rname = names.readNotRoot();
        Ref<InDnsDataSoa> soa = in::unchecked::createSoa(mname, rname);
        inDnsDataSoaSetSerial(&soa, int32_t(in.number(4)));
        inDnsDataSoaSetRefresh(&soa, in.seconds());
        inDnsDataSoaSetRetry(&soa, in.seconds());
        inDnsDataSoaSetExpire(&soa, in.seconds());
        inDnsDataSoaSetMinimum(&soa, in.seconds());
        return soa;
    }

    Ref<InDnsDataTxt> readTxt(size_t end) {
        Ref<InDnsDataTxt> txt = inDnsDataTxtCreate();
        while (in.ok() && in.offset() < end) {
            auto length = size_t(in.number(1));
            inDnsDataTxtAppendBuffer(&txt, Ref(pb::buffer(in.bytes(length))));
        }
        return txt;
    }

    Ref<InDnsDataInSrv> readSrv(int64_t cls) {
        in.require(cls == IN_DNS_RECORD_CLASS_IN);
        int64_t priority = in.number(2);
        int64_t weight = in.number(2);
        int64_t port = in.number(2);
        return in::unchecked::createSrv(priority, weight, port, names.read());
    }

    // Null for a type whose data is not understood. A DNAME is read all the same, as later names may point into it.
    Ref<PbObj> readData(int64_t type, int64_t cls, size_t end) {
        switch (type) {
            case IN_DNS_RECORD_TYPE_A: return inAddressObj(readAddress(cls, 4));
            case IN_DNS_RECORD_TYPE_AAAA: return inAddressObj(readAddress(cls, 16));
            case IN_DNS_RECORD_TYPE_NS:
            case IN_DNS_RECORD_TYPE_CNAME:
            case IN_DNS_RECORD_TYPE_PTR: return pbStringObj(names.readNotRoot());
            case IN_DNS_RECORD_TYPE_MX: return inDnsDataMxObj(readMx());
            case IN_DNS_RECORD_TYPE_SOA: return inDnsDataSoaObj(readSoa());
            case IN_DNS_RECORD_TYPE_TXT: return inDnsDataTxtObj(readTxt(end));
            case IN_DNS_RECORD_TYPE_SRV: return inDnsDataInSrvObj(readSrv(cls));
            case dname: names.read(); return nullptr;
        }
        in.bytes(end - in.offset());
        return nullptr;
    }

    Ref<InDnsResourceRecord> readRecord() {
        Ref<PbString> owner = names.read();
        int64_t type = in.number(2);
        int64_t cls = in.number(2);
        int64_t ttl = in.seconds();
        auto dataLength = size_t(in.number(2));
        size_t end = in.offset() + dataLength;
        Ref<PbObj> data = readData(type, cls, end);
        in.require(in.offset() == end);
        return in::unchecked::createRecord(owner, type, cls, ttl, data);
    }

    Ref<PbVector> readRecords(int64_t count) {
        Ref<PbVector> records = pbVectorCreate();
        for (int64_t i = 0; i < count && in.ok(); ++i)
            pbVectorAppendObj(&records, inDnsResourceRecordObj(readRecord()));
        return records;
    }

    Ref<PbVector> readQuestions(int64_t count) {
        Ref<PbVector> questions = pbVectorCreate();
        for (int64_t i = 0; i < count && in.ok(); ++i) {
            Ref<PbString> name = names.read();
            int64_t type = in.number(2);
            int64_t cls = in.number(2);
            pbVectorAppendObj(&questions, inDnsQuestionRecordObj(in::unchecked::createQuestion(name, type, cls)));
        }
        return questions;
    }

    void readFlags(Ref<InDnsMessage>* msg) {
        int64_t flags = in.number(2);
        inDnsMessageSetQuery(msg, !(flags >> 15));
        inDnsMessageSetOperation(msg, flags >> 11 & 0xF);
        inDnsMessageSetAuthoritativeAnswer(msg, flags >> 10 & 1);
        inDnsMessageSetTruncation(msg, flags >> 9 & 1);
        inDnsMessageSetRecursionDesired(msg, flags >> 8 & 1);
        inDnsMessageSetRecursionAvailable(msg, flags >> 7 & 1);
        inDnsMessageSetResponse(msg, flags & 0xF);
    }

public:
    explicit Decoder(std::string_view message) : in(message) {}

    Ref<InDnsMessage> readMessage() {
        Ref<InDnsMessage> msg = inDnsMessageCreate();
        inDnsMessageSetId(&msg, in.number(2));
        readFlags(&msg);
        int64_t questionCount = in.number(2);
        int64_t answerCount = in.number(2);
        int64_t authorityCount = in.number(2);
        int64_t additionalCount = in.number(2);
        inDnsMessageSetQuestionVector(&msg, readQuestions(questionCount));
        inDnsMessageSetAnswerVector(&msg, readRecords(answerCount));
        inDnsMessageSetAuthorityVector(&msg, readRecords(authorityCount));
        inDnsMessageSetAdditionalVector(&msg, readRecords(additionalCount));
        return in.ok() ? msg : nullptr;
    }
};
}  // namespace

New<InDnsMessage> inDnsMessageTryDecode(PbBuffer* buf) {
    PB_CHECK( buf );
    return Decoder(pb::bytes(buf)).readMessage();
}

void inDnsMessageEncode(InDnsMessage* msg) {
    PB_CHECK( msg );
    pb___Abort("inDnsMessageEncode() not implemented", __FILE__, __LINE__, nullptr);
}
