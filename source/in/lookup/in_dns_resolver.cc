// The C library keeps a resolver for each thread, and follows a changed /etc/resolv.conf by itself.
#include "in/lookup/in_dns_resolver.h"
#include <netdb.h>
#include <resolv.h>
#include <memory>
#include <optional>
#include "in/address/in_address_sockaddr.h"
#include "in/dns/in_dns_message_decode.h"
#include "in/name/in_dns_idna.h"
#include "pb/base/value/pb_dict.h"
#include "tr/tr_stream.h"
#include "unix/unix_error.h"

constexpr int maxHostBytes = 2048, maxQueryBytes = 4096, maxAnswerBytes = 65536;

// The name as the resolver is to get it. The closing dot keeps search domains out, and keeps "127.1" from being read as
// an address. A name with U+0000 has no such form: the resolver would look up what stands before it.
static std::optional<std::string> absoluteName(PbString* name, const char* role, TrStream* trace) {
    Ref<PbString> ascii = inDnsIdnaDomainNameToAscii(name);
    trStreamTextFormatCstr(trace, "%lc: %s", -1, role, name);
    trStreamTextFormatCstr(trace, "%lcAscii: %s", -1, role, static_cast<PbString*>(ascii));
    if (pbStringFindChar(ascii, 0, 0) == -1) return pb::text(ascii) + '.';
    tr::fail(trace, "the name holds U+0000");
    return std::nullopt;
}

// Null in place of an empty vector.
static Ref<PbVector> conclude(Ref<PbVector> result, TrStream* trace) {
    if (pbVectorLength(result) == 0) {
        tr::fail(trace, "result: null");
        return nullptr;
    }
    trStreamTextFormatCstr(trace, "result: %o", -1, pbVectorObj(result));
    return result;
}

Ref<PbVector> in::resolveAddresses(PbString* domainName, TrStream* trace) {
    std::optional<std::string> name = absoluteName(domainName, "domainName", trace);
    if (!name) return nullptr;

    // Only without any hints does the library leave out IPv6 addresses on a machine that has no IPv6.
    addrinfo* first = nullptr;
    if (int error = getaddrinfo(name->c_str(), nullptr, nullptr, &first)) {
        tr::fail(trace, "getaddrinfo(): %~s", unixErrorGetaddrinfoToString(error).obj);
        return nullptr;
    }
    std::unique_ptr<addrinfo, void (*)(addrinfo*)> list(first, freeaddrinfo);

    Ref<PbDict> distinct = pbDictCreate();
    for (addrinfo* entry = first; entry; entry = entry->ai_next) {
        Ref<InAddress> address;
        if (entry->ai_addr && in___AddressTryConvertFromSockaddr(&address, entry->ai_addr, entry->ai_addrlen, nullptr))
            pbDictSetObjKey(&distinct, inAddressObj(address), inAddressObj(address));
    }
    return conclude(pbDictKeysVector(distinct), trace);
}

Ref<PbVector> in::resolveDomainNames(InAddress* address, TrStream* trace) {
    trStreamTextFormatCstr(trace, "address: %o", -1, inAddressObj(address));
    sockaddr_storage storage;
    int64_t length;
    in___AddressConvertToSockaddr(address, &storage, &length, 0);

    char host[maxHostBytes];
    auto* socketAddress = reinterpret_cast<sockaddr*>(&storage);
    if (int error = getnameinfo(socketAddress, socklen_t(length), host, sizeof host, nullptr, 0, 0)) {
        tr::fail(trace, "getnameinfo(): %~s", unixErrorGetaddrinfoToString(error).obj);
        return nullptr;
    }
    Ref<PbString> name = pbStringCreateFromCstr(host, -1);
    if (!inDnsIdnaDomainNameOk(name)) {
        tr::fail(trace, "inDnsIdnaDomainNameOk(): false");
        return nullptr;
    }
    return conclude(pbVectorCreateFromObj(pbStringObj(Ref(inDnsIdnaDomainNameToUnicode(name)))), trace);
}

static Ref<InDnsMessage> askForSrv(const std::string& name, TrStream* trace) {
    uint8_t query[maxQueryBytes];
    int queryLength =
        res_mkquery(ns_o_query, name.c_str(), ns_c_in, ns_t_srv, nullptr, 0, nullptr, query, sizeof query);
    if (queryLength < 0) {
        tr::fail(trace, "res_mkquery(): %~s", unixErrorErrnoToString().obj);
        return nullptr;
    }

    auto answer = std::make_unique_for_overwrite<uint8_t[]>(maxAnswerBytes);
    int answerLength = res_send(query, queryLength, answer.get(), maxAnswerBytes);
    if (answerLength < 0) {
        tr::fail(trace, "res_send(): %~s", unixErrorErrnoToString().obj);
        return nullptr;
    }

    Ref<InDnsMessage> message = inDnsMessageTryDecode(Ref(pbBufferCreateFromBytesCopy(answer.get(), answerLength)));
    if (!message) tr::fail(trace, "inDnsMessageTryDecode(): null");
    return message;
}

// Only the SRV data of the answer section counts: not the response code, and not the owner names, which differ from the
// service name behind an alias.
Ref<PbVector> in::resolveSrv(PbString* service, TrStream* trace) {
    std::optional<std::string> name = absoluteName(service, "service", trace);
    Ref<InDnsMessage> message = name ? askForSrv(*name, trace) : nullptr;
    if (!message) return nullptr;

    Ref<PbDict> distinct = pbDictCreate();
    for (InDnsResourceRecord* rr : pb::elements<InDnsResourceRecord>(inDnsMessageAnswerVector(message)))
        if (Ref<InDnsDataInSrv> srv = inDnsResourceRecordInSrv(rr))
            pbDictSetObjKey(&distinct, inDnsDataInSrvObj(srv), inDnsDataInSrvObj(srv));
    return conclude(inDnsDataInSrvVectorOrder(Ref(pbDictKeysVector(distinct))), trace);
}
