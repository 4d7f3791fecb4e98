// The methods of SIP requests. Any thread may call.
#pragma once
#include "pb/object/pb_object.h"

struct SipsnMessage;

constexpr int64_t SIPBN_METHOD_ACK = 0;
constexpr int64_t SIPBN_METHOD_BYE = 1;
constexpr int64_t SIPBN_METHOD_CANCEL = 2;
constexpr int64_t SIPBN_METHOD_INFO = 3;
constexpr int64_t SIPBN_METHOD_INVITE = 4;
constexpr int64_t SIPBN_METHOD_MESSAGE = 5;
constexpr int64_t SIPBN_METHOD_NOTIFY = 6;
constexpr int64_t SIPBN_METHOD_OPTIONS = 7;
constexpr int64_t SIPBN_METHOD_PRACK = 8;
constexpr int64_t SIPBN_METHOD_PUBLISH = 9;
constexpr int64_t SIPBN_METHOD_REFER = 10;
constexpr int64_t SIPBN_METHOD_REGISTER = 11;
constexpr int64_t SIPBN_METHOD_SUBSCRIBE = 12;
constexpr int64_t SIPBN_METHOD_UPDATE = 13;

constexpr bool SIPBN_METHOD_OK(int64_t mth) { return mth >= SIPBN_METHOD_ACK && mth <= SIPBN_METHOD_UPDATE; }

extern "C" {
void sipbn___MethodStartup();
void sipbn___MethodShutdown();

// The name of the constant, for stores and traces. An unknown name gives -1; an invalid value ends the process.
int64_t sipbnMethodFromString(PbString* pbs);
New<PbString> sipbnMethodToString(int64_t mth);

// The method as SIP writes it: "INVITE". Letter case counts, and any other text gives -1. Encode hands out the same
// string object each time; an invalid value ends the process.
int64_t sipbnMethodTryDecode(PbString* pbs);
New<PbString> sipbnMethodEncode(int64_t mth);

// The method in a request's first line or in a response's CSeq header, or -1. A message of the other kind ends the
// process.
int64_t sipbnMethodTryDecodeFromRequest(SipsnMessage* request);
int64_t sipbnMethodTryDecodeFromResponse(SipsnMessage* response);
}
