// Cuts messages out of a stranger's byte stream. For one thread at a time. It holds no memory while no bytes wait, and
// its time is linear in the bytes, however they are split. A null argument ends the process.
//
// Line ends between messages are skipped. A message without Content-Length has no body.
#pragma once
#include "sipsn/message/sipsn_message.h"

extern "C" {
PB_TYPE(SipsnMessageStreamDecoder, sipsnMessageStreamDecoder, sipsn, SIPSN_MESSAGE_STREAM_DECODER);

New<SipsnMessageStreamDecoder> sipsnMessageStreamDecoderCreate();

// The bytes that wait, and how many more may be written. Together they are 2 MiB.
int64_t sipsnMessageStreamDecoderLength(SipsnMessageStreamDecoder* decoder);
int64_t sipsnMessageStreamDecoderSpace(SipsnMessageStreamDecoder* decoder);

// More bytes than there is space for are an error of the stream. After an error, bytes are dropped.
void sipsnMessageStreamDecoderWrite(SipsnMessageStreamDecoder* decoder, PbBuffer* buffer);
void sipsn___MessageStreamDecoderWriteBytes(SipsnMessageStreamDecoder* decoder, std::string_view bytes);

// The next message, or null when no whole one waits. A whole message that does not decode is skipped.
New<SipsnMessage> sipsnMessageStreamDecoderRead(SipsnMessageStreamDecoder* decoder);

// Whether the stream can no longer be cut into messages: a limit of sipsn_message.h is passed, a first line has no
// "SIP/", or Content-Length is no number or is given twice with different values. The messages before that place can
// all be read first, so ask again when reading has given nothing. Once true, it stays so.
int sipsnMessageStreamDecoderError(SipsnMessageStreamDecoder* decoder);

// Takes the next whole message without decoding it, and lends its bytes until the next call on the decoder. They are
// empty when no whole message waits; that call also frees the memory. See sipsn___MessageTryDecodeBytes.
std::string_view sipsn___MessageStreamDecoderReadBytes(SipsnMessageStreamDecoder* decoder);

// The length of the message that the bytes begin with, if all of it is there and a decoder would cut it out. Else 0,
// also for a line end before it. So a stream that comes in whole messages needs no decoder, and is not copied.
int64_t sipsn___MessageLeadingLength(std::string_view bytes);
}
