// What tracing costs: a stream with 3 properties, and one with 4 and 3 links, made and freed while no file is open;
// and a line written.
#include <fcntl.h>
#include <cstdio>
#include "measure.h"
#include "pb/pb.h"
#include "tr/tr.h"

// Every thread has a stack stream of its own and makes n calls. If 8 threads with 500,000 calls
// each take 1 s, that is 2 us each and 4 million a second.
template <class Work> static void measure(const char* name, int n, Work work) {
    for (int count : {1, 8}) {
        double seconds = bench::secondsOnThreads(count, [=](int) {
            Ref<TrStream> stack = trStreamCreateCstr("STACK", -1);
            for (int i = 0; i < n; ++i) work(stack);
        });
        printf("%-8s %d threads: %5.2f us each, %5.2f million a second\n", name, count, seconds * 1e6 / n,
               count * n / seconds / 1e6);
    }
}

static void stream(TrStream* stack) {
    Ref<PbString> value = pb::string("SIPBN_TRANSPORT_TCP");
    Ref<TrStream> flow = trStreamCreateCstr("SIPTP_FLOW", -1);
    trStreamSetPropertyCstrString(flow, "siptpTransport", -1, value);
    trStreamSetPropertyCstrString(flow, "siptpRemoteAddress", -1, value);
    trStreamSetPropertyCstrBool(flow, "siptpIncoming", -1, true);
    trStreamSetPropertyCstrInt(flow, "siptpRemotePort", -1, 5060);
    // The anchor is only needed until it is completed. The Ref around it releases it at the end of
    // the statement, and flow goes at the end of the function, so freeing is in the figure.
    trAnchorComplete(Ref(trAnchorCreate(stack, TR_ANCHOR_CREATES)), flow);
    trAnchorComplete(Ref(trAnchorCreateWithAnnotationCstr(flow, TR_ANCHOR_ON, "siptpInStack", -1)), stack);
    trAnchorComplete(Ref(trAnchorCreateWithAnnotationCstr(flow, TR_ANCHOR_USES, "siptpInFilter", -1)), stack);
}

static void plainStream(TrStream*) {
    Ref<TrStream> flow = trStreamCreateCstr("SIPTP_FLOW", -1);
    trStreamSetPropertyCstrBool(flow, "siptpIncoming", -1, true);
    trStreamSetPropertyCstrInt(flow, "siptpLocalPort", -1, 5060);
    trStreamSetPropertyCstrInt(flow, "siptpRemotePort", -1, 5060);
}

static void line(TrStream* stack) {
    trStreamTextFormatCstr(stack, "[siptp___FlowImpStateActiveTcp()] Received %lc", -1, "OPTIONS");
}

int main() {
    pb___StringStartup();
    measure("plain", 2'000'000, plainStream);
    measure("stream", 500'000, stream);
    // Has to run before the file is opened: it is the same work as "line" below, but with nobody
    // to write for.
    measure("unheard", 5'000'000, line);
    // With O_APPEND, each write goes to the end of the file, whichever thread it comes from. The
    // runs on 1 and 8 threads write 1,800,000 lines together, hence the smaller n.
    tr___SystemOpen(open("/tmp/trace-benchmark", O_WRONLY | O_CREAT | O_TRUNC | O_APPEND, 0600), true);
    measure("line", 200'000, line);
    remove("/tmp/trace-benchmark");
}
