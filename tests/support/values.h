// Strings and stores as tests write and compare them.
#pragma once
#include <algorithm>
#include <string>
#include "pb/pb.h"

inline Ref<PbString> text(std::string_view text) { return pb::string(text); }

template <class T> bool isNull(New<T> obj) { return !Ref(obj); }

// A store from its text, in which a semicolon may end a line.
inline Ref<PbStore> store(std::string text) {
    std::replace(text.begin(), text.end(), ';', '\n');
    Ref<PbStoreDecodeResult> result =
        pbStoreDecodeHeaderless(Ref(pb::buffer(text)), nullptr, PB_STORE_ENCODING_HEADERLESS_STANDARD);
    return pbStoreDecodeResultStore(result);
}

inline std::string shown(PbStore* store) {
    return std::string(pb::bytes(Ref(pbStoreEncodeHeaderless(store, PB_STORE_ENCODING_HEADERLESS_STANDARD))));
}

// The text of any object, or "(null)": EXPECT_EQ(printed(inAddressToString(address)), "192.0.2.1")
template <class T> std::string printed(const Ref<T>& obj) {
    if (!obj) return "(null)";
    return pb::text(Ref(pbObjToString(reinterpret_cast<PbObj*>(static_cast<T*>(obj)))));
}

template <class T> std::string printed(New<T> obj) { return printed(Ref(obj)); }
