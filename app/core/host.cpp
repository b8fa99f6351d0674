#include "app/core/host.h"

#include <QSet>

#include "app/core/error.h"
#include "app/core/text.h"

namespace zeq {

namespace {

[[noreturn]] void refuse(const QString& text) {
    throw Failure(FailureKind::host, {}, text);
}

// A need may stand behind the module in the list: walk until nothing changes any more.
std::vector<bool> whichStart(const std::vector<TillModule>& modules) {
    std::vector<bool> starts(modules.size(), true);
    const auto stands = [&](const QString& id) {
        for (size_t i = 0; i < modules.size(); ++i) {
            if (modules[i].id == id) return bool(starts[i]);
        }
        return false;
    };
    for (bool changed = true; changed;) {
        changed = false;
        for (size_t i = 0; i < modules.size(); ++i) {
            if (!starts[i] || std::all_of(modules[i].needs.begin(), modules[i].needs.end(), stands)) continue;
            starts[i] = false;
            changed = true;
        }
    }
    return starts;
}

Task<> deliverWithRetries(std::function<Task<>(const std::any&)> listener, std::any event, QString attempt) {
    constexpr int attempts = 3;
    for (int failures = 0;;) {
        std::exception_ptr error;
        try {
            co_await listener(event);
            co_return;
        } catch (...) {
            error = std::current_exception();
        }
        if (++failures == attempts) {
            reportFailure(error, attempt);
            co_return;
        }
        co_await pause(200ms * failures * failures);
    }
}

}  // namespace

void Host::start(std::vector<TillModule> modules) {
    static const QRegularExpression form(u"[a-z][a-z0-9_]*"_s);
    QSet<QString> ids;
    for (const TillModule& module : modules) {
        if (!matchesWhole(form, module.id)) refuse(u"name: one lowercase word: "_s + module.id);
        if (ids.contains(module.id)) refuse(u"modules: listed twice: "_s + module.id);
        ids.insert(module.id);
    }
    modules_ = std::move(modules);
    started_ = whichStart(modules_);
    routes_.clear();
    apiRoutes_ = {};
    for (size_t i = 0; i < modules_.size(); ++i) {
        apiRoutes_.claim(modules_[i].id, modules_[i].roots.value_or(QStringList{u"/v1/"_s + modules_[i].id}));
        if (started_[i]) route(modules_[i]);
    }
}

void Host::route(const TillModule& module) {
    for (const HostHandler& handler : module.handlers) {
        if (handler.kind == HostHandler::event) continue;
        const auto [taken, isNew] = routes_.try_emplace(handler.message, Route{module.id, &handler});
        if (isNew) continue;
        refuse(typeName(handler.message) +
               (handler.kind == HostHandler::query ? u" is answered by both "_s
                                                   : u" is carried out by both "_s) +
               taken->second.module + u" and "_s + module.id);
    }
}

const HostHandler& Host::find(HostHandler::Kind kind, std::type_index message) const {
    const auto found = routes_.find(message);
    if (found != routes_.end()) return *found->second.handler;
    refuse(
        (kind == HostHandler::query ? u"no started module answers "_s : u"no started module carries out "_s) +
        typeName(message));
}

void Host::deliver(std::type_index type, std::any event) {
    for (size_t i = 0; i < modules_.size(); ++i) {
        if (!started_[i]) continue;
        for (const HostHandler& handler : modules_[i].handlers) {
            if (handler.kind != HostHandler::event || handler.message != type) continue;
            const auto* listener = std::any_cast<Listener>(&handler.function);
            deliveries_.start(
                deliverWithRetries(*listener, event, modules_[i].id + u" after "_s + typeName(type)));
        }
    }
}

bool Host::hasStarted(const QString& id) const {
    for (size_t i = 0; i < modules_.size(); ++i) {
        if (modules_[i].id == id) return started_[i];
    }
    return false;
}

std::vector<const ModulePage*> Host::pages() const {
    std::vector<const ModulePage*> result;
    for (size_t i = 0; i < modules_.size(); ++i) {
        if (!started_[i]) continue;
        for (const ModulePage& page : modules_[i].pages)
            result.push_back(&page);
    }
    return result;
}

}  // namespace zeq
