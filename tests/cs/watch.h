// What the tests of followed things need.
#pragma once
#include <algorithm>
#include "../pb/probe.h"
#include "../shown.h"
#include "cs/cs.h"

// Is told once of the next change of what it is registered with.
struct Watch {
    Ref<PbSignal> signal = pbSignalCreate();
    Ref<PbSignalable> signalable = pbSignalableCreateWithSignal(signal);
    bool isTold() const { return pbSignalAsserted(signal); }
    operator PbSignalable*() const { return signalable; }
};

inline Ref<PbString> text(std::string_view text) { return pb::string(text); }
template <class T> bool isNull(New<T> obj) { return !Ref(obj); }

// A store from its text, in which a semicolon may end a line.
inline Ref<PbStore> store(std::string text) {
    std::replace(text.begin(), text.end(), ';', '\n');
    Ref<PbStoreDecodeResult> result =
        pbStoreDecodeHeaderless(Ref(pb::buffer(text)), nullptr, PB_STORE_ENCODING_HEADERLESS_STANDARD);
    return pbStoreDecodeResultStore(result);
}
