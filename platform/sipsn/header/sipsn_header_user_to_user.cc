/*
 * Keeps the User-to-User header as a list of entries, apart from any message. The entries are read
 * from the message's lines, one is decoded when it is asked for by index, and a new value is
 * encoded before it joins the list. Appending changes this record alone, so a message sees the new
 * entry once the header is encoded to it.
 */
#include "sipsn/header/sipsn_header_user_to_user.h"
#include "sipsn/header/sipsn_entry_list.h"

constexpr std::string_view headerName = "User-to-User";

struct SipsnHeaderUserToUser : pb::Object<SipsnHeaderUserToUser, sipsn___sort_SIPSN_HEADER_USER_TO_USER> {
    sipsn::EntryList entries;

    auto operator<=>(const SipsnHeaderUserToUser&) const = default;
};

PB_DEFINE_TYPE(SipsnHeaderUserToUser, sipsnHeaderUserToUser, sipsn, SIPSN_HEADER_USER_TO_USER);

New<SipsnHeaderUserToUser> sipsnHeaderUserToUserCreate() { return pb::make<SipsnHeaderUserToUser>(); }

int64_t sipsnHeaderUserToUserUuiValuesLength(SipsnHeaderUserToUser* hdrUserToUser) {
    return sipsn::entriesOf(hdrUserToUser).length();
}

New<SipsnUuiValue> sipsnHeaderUserToUserTryDecodeUuiValueAt(SipsnHeaderUserToUser* hdrUserToUser, int64_t index) {
    return sipsn::tryDecodeUuiValue(sipsn::entriesOf(hdrUserToUser).at(index));
}

void sipsnHeaderUserToUserAppendUuiValue(Ref<SipsnHeaderUserToUser>* hdrUserToUser, SipsnUuiValue* uuiValue) {
    PB_EDIT( hdrUserToUser ).entries.append(sipsn::encode(uuiValue));
}

New<SipsnHeaderUserToUser> sipsnHeaderUserToUserTryDecodeFromMessage(SipsnMessage* message) {
    return sipsn::tryDecodeEntries<SipsnHeaderUserToUser>(message, headerName);
}

void sipsnHeaderUserToUserEncodeToMessage(SipsnHeaderUserToUser* hdrUserToUser, Ref<SipsnMessage>* message) {
    // A null pointer has no list to write, so the lines are removed directly.
    if (hdrUserToUser) hdrUserToUser->entries.encodeTo(message, headerName);
    else sipsn::editLines(message).remove(headerName);
}
