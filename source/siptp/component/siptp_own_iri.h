// Works out the IRI and the address by which peers reach a component: it waits until the ports are mapped, chooses one,
// and looks up the name of its address. The component's monitor guards it.
#pragma once
#include "siptp/component/siptp_ports.h"
#include "siptp/location/siptp_own_name.h"

struct InwsStackState;

namespace siptp {
class OwnIri {
public:
    struct Result {  // both are null when the component can't be reached
        Ref<PbString> iri;
        Ref<InAddress> address;
    };

    struct Inputs {
        const Configuration& configuration;
        const Ports& ports;
        InwsStackState* optionalInwsState;
        OwnNames& flowNames;  // gets what is looked up here, so that no flow waits for it again
    };

    // Both are lent. The signalable is told when a look-up has ended.
    OwnIri(TrStream* trace, PbSignalable* signalable) : trace(trace), signalable(signalable) {}

    // To be called whenever an input has changed. The options need no call: changesOwnIri tells when they count.
    void restart();

    // Goes on as far as it can. There is one result after each restart.
    std::optional<Result> advance(const Inputs& inputs);

private:
    struct Choice {
        OwnName name;
        int64_t port;       // -1 to leave it out
        int64_t transport;  // likewise
    };

    TrStream* const trace;
    PbSignalable* const signalable;
    bool isDone = false;
    std::optional<Choice> choice;
    std::optional<OwnNameLookup> lookup;

    void choose(const Inputs& inputs);
    static std::optional<Choice> chooseSocket(const Inputs& inputs);
    static std::optional<Choice> chooseWebSocket(const Inputs& inputs);
    static Result describe(const Choice& chosen, SiptpOptions* opt);
};

// Whether the two differ in anything that shapes the IRI.
bool changesOwnIri(SiptpOptions* before, SiptpOptions* after);
}  // namespace siptp
