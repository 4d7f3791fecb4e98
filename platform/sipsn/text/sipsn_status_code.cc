/*
 * Maps status codes to reason phrases and to their classes. standardPhrase searches a sorted
 * constant table and falls back to a general name for the code's class, so each code that passes
 * sipsnStatusCodeOk gets a phrase. The class tests divide by 100 and need no table. Nothing here
 * changes at run time.
 */
#include "sipsn/text/sipsn_status_code.h"
#include <algorithm>

namespace {
// The text is a view of a string literal, so a phrase may be handed out without a copy. Phrases
// are not unique: 406 and 606 share one, so a phrase doesn't identify its code.
struct Phrase {
    int64_t statusCode;
    std::string_view text;
};

// In ascending order.
constexpr Phrase phrases[] = {
    {100, "Trying"},
    {180, "Ringing"},
    {181, "Call Is Being Forwarded"},
    {182, "Queued"},
    {183, "Session Progress"},
    {199, "Early Dialog Terminated"},
    {200, "OK"},
    {202, "Accepted"},
    {204, "No Notification"},
    {300, "Multiple Choices"},
    {301, "Moved Permanently"},
    {302, "Moved Temporarily"},
    {305, "Use Proxy"},
    {380, "Alternative Service"},
    {400, "Bad Request"},
    {401, "Unauthorized"},
    {402, "Payment Required"},
    {403, "Forbidden"},
    {404, "Not Found"},
    {405, "Method Not Allowed"},
    {406, "Not Acceptable"},
    {407, "Proxy Authentication Required"},
    {408, "Request Timeout"},
    {410, "Gone"},
    {412, "Conditional Request Failed"},
    {413, "Request Entity Too Large"},
    {414, "Request-URI Too Long"},
    {415, "Unsupported Media Type"},
    {416, "Unsupported URI Scheme"},
    {417, "Unknown Resource-Priority"},
    {420, "Bad Extension"},
    {421, "Extension Required"},
    {422, "Session Interval Too Small"},
    {423, "Interval Too Brief"},
    {424, "Bad Location Information"},
    {428, "Use Identity Header"},
    {429, "Provide Referrer Identity"},
    {430, "Flow Failed"},
    {433, "Anonymity Disallowed"},
    {436, "Bad Identity Info"},
    {437, "Unsupported Credential"},
    {438, "Invalid Identity Header"},
    {439, "First Hop Lacks Outbound Support"},
    {440, "Max-Breadth Exceeded"},
    {469, "Bad Info Package"},
    {470, "Consent Needed"},
    {480, "Temporarily Unavailable"},
    {481, "Call/Transaction Does Not Exist"},
    {482, "Loop Detected"},
    {483, "Too Many Hops"},
    {484, "Address Incomplete"},
    {485, "Ambiguous"},
    {486, "Busy Here"},
    {487, "Request Terminated"},
    {488, "Not Acceptable Here"},
    {489, "Bad Event"},
    {491, "Request Pending"},
    {493, "Undecipherable"},
    {494, "Security Agreement Required"},
    {500, "Server Internal Error"},
    {501, "Not Implemented"},
    {502, "Bad Gateway"},
    {503, "Service Unavailable"},
    {504, "Server Time-out"},
    {505, "Version Not Supported"},
    {513, "Message Too Large"},
    {580, "Precondition Failure"},
    {600, "Busy Everywhere"},
    {603, "Decline"},
    {604, "Does Not Exist Anywhere"},
    {606, "Not Acceptable"},
    {607, "Unwanted"},
    {608, "Rejected"},
};
}  // namespace

// The division drops the last two digits: 499 / 100 is 4, "Client Error". The default covers what
// lies outside 100 to 699.
static std::string_view nameOfClass(int64_t statusCode) {
    switch (statusCode / 100) {
        case 1: return "Provisional";
        case 2: return "Success";
        case 3: return "Redirection";
        case 4: return "Client Error";
        case 5: return "Server Error";
        case 6: return "Global Failure";
        default: return "Unknown";
    }
}

std::string_view sipsn::standardPhrase(int64_t statusCode) {
    PB_CHECK( sipsnStatusCodeOk( statusCode ) );
    // The binary search relies on the order of the table; an entry out of place could make others
    // impossible to find. It returns the first entry whose code is not lower, which need not be
    // the code asked for.
    const Phrase* phrase = std::ranges::lower_bound(phrases, statusCode, {}, &Phrase::statusCode);
    // The end must be ruled out before the entry is read: 699 is above the last code, finds the
    // end and gives "Global Failure". 499 finds the entry of 500, differs from it and gives
    // "Client Error", while 486 matches and gives "Busy Here".
    bool isKnown = phrase != std::end(phrases) && phrase->statusCode == statusCode;
    return isKnown ? phrase->text : nameOfClass(statusCode);
}

int sipsnStatusCodeOk(int64_t statusCode) { return SIPSN_STATUS_CODE_OK(statusCode); }

// This test and the next two accept numbers that are no status codes and return 0 for them, unlike
// standardPhrase, which ends the process.
int sipsnStatusCodeInformational(int64_t statusCode) { return statusCode / 100 == 1; }

int sipsnStatusCodeSuccess(int64_t statusCode) { return statusCode / 100 == 2; }

int sipsnStatusCodeRedirection(int64_t statusCode) { return statusCode / 100 == 3; }

// Makes a new string on each call; code within the module can use standardPhrase and avoid that.
New<PbString> sipsnStatusCodeReasonPhrase(int64_t statusCode) { return pb::string(sipsn::standardPhrase(statusCode)); }
