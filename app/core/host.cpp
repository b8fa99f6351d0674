/*
 * Joins the parts of modules, finds out which modules can start and files their handlers by
 * message type. Queries, commands and changes lead to a single handler through routes_, while an
 * event goes to each listener of the started modules. Routes and pages are pointers into modules_,
 * so that list must not change between two calls of start.
 */
#include "app/core/host.h"

#include <algorithm>

#include "app/core/error.h"
#include "app/core/text.h"

namespace zeq {

namespace {

// Being noreturn lets find end with a refusal instead of a return.
[[noreturn]] void refuse(const QString& text) {
    throw Failure(FailureKind::host, {}, text);
}

template <class Entry>
void append(std::vector<Entry>& list, std::vector<Entry>& more) {
    std::ranges::move(more, std::back_inserter(list));
}

// Modules keep the order in which their ids first appear. Roots stay none until some part gives
// them, so that start can tell "not given" from an empty list.
std::vector<TillModule> joined(std::vector<TillModule> parts) {
    std::vector<TillModule> modules;
    for (TillModule& part : parts) {
        const auto module = std::ranges::find(modules, part.id, &TillModule::id);
        if (module == modules.end()) {
            modules.push_back(std::move(part));
            continue;
        }
        module->needs += part.needs;
        if (part.roots) module->roots = module->roots.value_or(QStringList()) + *part.roots;
        append(module->handlers, part.handlers);
        append(module->pages, part.pages);
    }
    return modules;
}

// A need may stand behind the module in the list: walk until nothing changes any more.
std::vector<bool> whichStart(const std::vector<TillModule>& modules) {
    // All count as starting until a need fails. If a needs b and b needs an absent c, the first
    // pass stops b and the second stops a. Modules that need only each other keep standing. A
    // module never goes back to starting, so the loop ends.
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

// The parameters are taken by value: the coroutine outlives the call, and references could dangle
// after its first suspension.
Task<> deliverWithRetries(std::function<Task<>(const std::any&)> listener, std::any event, QString attempt) {
    constexpr int attempts = 3;
    for (int failures = 0;;) {
        std::exception_ptr error;
        try {
            co_await listener(event);
            co_return;
        } catch (...) {
            // co_await isn't allowed inside a handler, so the error is carried out of it before
            // the pause.
            error = std::current_exception();
        }
        if (++failures == attempts) {
            reportFailure(error, attempt);
            co_return;
        }
        // Waits 200 ms after the first failure and 800 ms after the second; the third is reported.
        co_await pause(200ms * failures * failures);
    }
}

}  // namespace

void Host::start(std::vector<TillModule> parts) {
    static const QRegularExpression form(u"[a-z][a-z0-9_]*"_s);
    for (const TillModule& part : parts) {
        // All ids are checked before anything of the host is replaced.
        if (!matchesWhole(form, part.id)) refuse(u"name: one lowercase word: "_s + part.id);
    }
    modules_ = joined(std::move(parts));
    started_ = whichStart(modules_);
    // The old routes point into the list of modules that was just replaced.
    routes_.clear();
    apiRoutes_ = {};
    for (size_t i = 0; i < modules_.size(); ++i) {
        // Modules that don't start claim their paths too, though they get no handlers. Without
        // roots, "stock" claims "/v1/stock".
        apiRoutes_.claim(modules_[i].id, modules_[i].roots.value_or(QStringList{u"/v1/"_s + modules_[i].id}));
        if (started_[i]) route(modules_[i]);
    }
}

void Host::route(const TillModule& module) {
    for (const HostHandler& handler : module.handlers) {
        // Events may have many listeners, so they get no route.
        if (handler.kind == HostHandler::event) continue;
        // The key is the message type alone. An entry already there is left as it is, which lets
        // the refusal name the module that came first.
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
            // The cast needs exactly the type that `hears` stores, or it gives null.
            const auto* listener = std::any_cast<Listener>(&handler.function);
            // Each listener gets its own copy of the event and its own retries, so one that fails
            // doesn't hold back the others.
            deliveries_.start(
                deliverWithRetries(*listener, event, modules_[i].id + u" after "_s + typeName(type)));
        }
    }
}

// The pointers hold until the next start.
std::vector<const ModulePage*> Host::pages() const {
    std::vector<const ModulePage*> result;
    for (size_t i = 0; i < modules_.size(); ++i) {
        if (!started_[i]) continue;
        for (const ModulePage& page : modules_[i].pages)
            result.push_back(&page);
    }
    return result;
}

const ModulePage* Host::page(const QString& id) const {
    const auto all = pages();
    const auto found = std::ranges::find(all, id, &ModulePage::id);
    return found == all.end() ? nullptr : *found;
}

}  // namespace zeq
