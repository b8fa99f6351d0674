#include "app/core/observable.h"

#include <QCoreApplication>
#include <QEvent>
#include <algorithm>

namespace zeq {

struct Watchable::Watchers {
    using Call = std::shared_ptr<std::function<void()>>;
    std::vector<Call> calls;
};

Watchable::Watchable() : watchers_(std::make_shared<Watchers>()) {}
Watchable::~Watchable() = default;

Watch Watchable::watch(std::function<void()> call) const {
    const auto entry = std::make_shared<std::function<void()>>(std::move(call));
    watchers_->calls.push_back(entry);
    if (watchers_->calls.size() == 1) firstWatcherCame();
    return Watch([watchers = std::weak_ptr(watchers_), entry, this] {
        const auto alive = watchers.lock();
        *entry = nullptr;
        if (alive && std::erase(alive->calls, entry) > 0 && alive->calls.empty()) lastWatcherLeft();
    });
}

void Watchable::watch(QObject* context, std::function<void()> call) const {
    const auto kept = std::make_shared<Watch>(watch(std::move(call)));
    QObject::connect(context, &QObject::destroyed, [kept] { *kept = Watch(); });
}

bool Watchable::isWatched() const {
    return !watchers_->calls.empty();
}

void Watchable::tellChanged() const {
    // A copy: callbacks may come and go meanwhile, and may even destroy this object.
    const auto calls = watchers_->calls;
    for (const auto& call : calls) {
        if (const auto alive = *call) alive();
    }
}

void Refresh::watch(const Watchable& state) {
    watches_.push_back(state.watch([this] { ask(); }));
}

void Refresh::ask() {
    if (std::exchange(asked_, true)) return;
    QCoreApplication::postEvent(this, new QEvent(QEvent::UpdateRequest));
}

void Refresh::runNow() {
    if (std::exchange(asked_, false)) call_();
}

bool Refresh::event(QEvent* event) {
    if (event->type() != QEvent::UpdateRequest) return QObject::event(event);
    runNow();
    return true;
}

}  // namespace zeq
