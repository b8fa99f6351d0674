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
    const auto entry = std::make_shared<std::function<void()>>();
    watchers_->calls.push_back(entry);
    if (watchers_->calls.size() == 1) firstWatcherCame();
    // What is read for the first watcher isn't news: a page that is being made would show everything twice.
    *entry = std::move(call);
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

std::weak_ptr<const void> Watchable::life() const {
    return watchers_;
}

void Refresh::watch(const Watchable& state) {
    // What is hidden asks for nothing, even if nothing that it shows ever changes.
    if (watched_.empty() && screen_) screen_->installEventFilter(this);
    watched_.push_back({&state, state.life()});
    if (!isAsleep_) watches_.push_back(state.watch([this] { ask(); }));
}

void Refresh::ask() {
    if (std::exchange(asked_, true)) return;
    QCoreApplication::postEvent(this, new QEvent(QEvent::UpdateRequest));
}

void Refresh::runNow() {
    if (std::exchange(asked_, false)) call_();
}

// Where no window shows there is nothing to wait for: pictures and tests.
bool Refresh::isHidden() const {
    const auto shows = [](const QObject* widget) { return widget->property("visible").toBool(); };
    if (!screen_ || shows(screen_)) return false;
    const QObject* window = screen_;
    while (window->parent())
        window = window->parent();
    return shows(window);
}

void Refresh::sleep() {
    isAsleep_ = true;
    watches_.clear();
}

void Refresh::wake() {
    isAsleep_ = false;
    std::erase_if(watched_, [](const Watched& watched) { return watched.life.expired(); });
    for (const Watched& watched : watched_)
        watches_.push_back(watched.state->watch([this] { ask(); }));
    ask();
}

bool Refresh::event(QEvent* event) {
    if (event->type() != QEvent::UpdateRequest) return QObject::event(event);
    if (!asked_) return true;
    if (isHidden()) {
        asked_ = false;
        sleep();
    } else {
        runNow();
    }
    return true;
}

bool Refresh::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::Show && isAsleep_) wake();
    if (event->type() == QEvent::Hide && !isAsleep_ && isHidden()) sleep();
    return false;
}

}  // namespace zeq
