#include "app/sale/scale.h"

#include "app/core/clock.h"

namespace zeq {

namespace {

constexpr auto retryAfter = 3s;
constexpr auto patience = 4s;

}  // namespace

/// The open port and what it said. Bytes come from the port's own thread: they find it by a weak pointer.
struct Scale::Link : std::enable_shared_from_this<Link> {
    const Observable<QString>& port;
    PortOpener open;
    Scale* scale = nullptr;
    bool wanted = false;
    ScaleFrames frames;
    qint64 opened = 0;
    std::unique_ptr<SerialPort> line;
    Alarm retry, silence;

    Link(const Observable<QString>& port, PortOpener open) : port(port), open(std::move(open)) {}

    void connect() {
        close();
        if (!wanted || port->isEmpty()) return;
        frames = {};
        const auto take = [link = weak_from_this(), turn = ++opened](const QByteArray& bytes) {
            postToMain([link, turn, bytes] {
                const auto self = link.lock();
                // What an earlier opening still had to say is old.
                if (self && self->line && self->opened == turn) self->hear(bytes);
            });
        };
        line = open(*port, take);
        if (!line) tryLater();
    }
    void close() {
        retry.cancel();
        silence.cancel();
        line.reset();
        tell({});
    }
    void tryLater() {
        retry.set(retryAfter, [this] { connect(); });
    }
    void hear(const QByteArray& bytes) {
        if (bytes.isEmpty()) {
            close();
            tryLater();
            return;
        }
        // Where a cable is pulled some ports say nothing at all, and the last weight isn't that of the next
        // goods. Such a port may be dead: it is opened anew.
        silence.set(patience, [this] { connect(); });
        for (const ScaleReading& reading : frames.take(bytes))
            tell(reading);
    }
    void tell(std::optional<ScaleReading> reading) {
        if (scale) scale->set({reading, scale->value().frames + (reading ? 1 : 0)});
    }
};

Scale::Scale(const Observable<QString>& port, PortOpener open)
    : link_(std::make_shared<Link>(port, std::move(open))),
      portWatch_(port.watch([this] { link_->connect(); })) {
    link_->scale = this;
}

Scale::~Scale() {
    link_->scale = nullptr;
    link_->wanted = false;
    link_->close();
}

bool Scale::isSetUp() const {
    return !link_->port->isEmpty();
}

void Scale::firstWatcherCame() const {
    link_->wanted = true;
    link_->connect();
}

void Scale::lastWatcherLeft() const {
    link_->wanted = false;
    link_->close();
}

Task<bool> Scale::answers() {
    const Pending<bool> answer;
    const qint64 before = value().frames;
    const Watch watching = watch([this, answer, before] {
        if (value().frames > before) answer.give(true);
    });
    Alarm limit;
    limit.set(patience, [answer] { answer.give(false); });
    co_return co_await answer;
}

}  // namespace zeq
