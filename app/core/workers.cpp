#include "app/core/workers.h"

namespace zeq {
namespace {

struct Threads {
    QThreadPool workers;
    QThreadPool devices;

    Threads();
};

Threads& threads() {
    static Threads threads;
    return threads;
}

Threads::Threads() {
    // What a thread keeps for itself is never given back: one that ended after each rest would leave more and
    // more.
    workers.setExpiryTimeout(-1);
    devices.setExpiryTimeout(-1);
    // They wait: no shop has so many devices.
    devices.setMaxThreadCount(64);
    // What runs there may still need the application.
    qAddPostRoutine([] {
        threads().workers.waitForDone();
        threads().devices.waitForDone();
    });
}

}  // namespace

QThreadPool& workers() {
    return threads().workers;
}

QThreadPool& deviceThreads() {
    return threads().devices;
}

}  // namespace zeq
