#pragma once

#include <QString>
#include <QStringList>
#include <any>
#include <functional>
#include <map>
#include <optional>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "app/core/module_routes.h"
#include "app/core/task.h"

class QWidget;

namespace zeq {

/// A question to another feature, answered at once. `Type` is what comes back: a value, or a state to watch.
/// Those whose names end in "State" hand out what whoever asks may change, too.
template <class Type>
struct HostQuery {
    using Answer = Type;
};

/// Work for another feature, which may take its time.
template <class Type = void>
struct HostCommand {
    using Result = Type;
};

/// Rows that another feature writes at once, in the caller's transaction: they stand or fall with it.
template <class Type = void>
struct HostChange {
    using Result = Type;
};

/// A fact that any feature may hear of.
struct HostEvent {};

/// A handler for one type of message; made by `answers`, `carriesOut`, `writes` and `hears`.
struct HostHandler {
    enum Kind { query, command, change, event };
    Kind kind;
    std::type_index message;
    std::any function;
};

template <class Query>
HostHandler answers(std::function<typename Query::Answer(const Query&)> function) {
    return {HostHandler::query, typeid(Query), std::move(function)};
}
template <class Command>
HostHandler carriesOut(std::function<Task<typename Command::Result>(Command)> function) {
    return {HostHandler::command, typeid(Command), std::move(function)};
}
template <class Change>
HostHandler writes(std::function<typename Change::Result(const Change&)> function) {
    return {HostHandler::change, typeid(Change), std::move(function)};
}
template <class Event>
HostHandler hears(std::function<Task<>(Event)> function) {
    std::function<Task<>(const std::any&)> listener = [function =
                                                           std::move(function)](const std::any& event) {
        return function(std::any_cast<const Event&>(event));
    };
    return {HostHandler::event, typeid(Event), std::move(listener)};
}

/// A page that a feature makes. What the menu says of it stands in the shell's own table, under this id; one
/// that isn't there is a part of another page, which finds it with `Host::page`.
struct ModulePage {
    QString id;
    std::function<QWidget*(QWidget* parent)> make;
};

/// A feature as the host knows it, or a part of one: parts of the same id are joined.
struct TillModule {
    QString id;
    QStringList needs;
    /// API paths that it may call. Given by no part: "/v1/" and the id.
    std::optional<QStringList> roots;
    std::vector<HostHandler> handlers;
    std::vector<ModulePage> pages;
};

/// Brings features together: each is asked and told things through it, and none knows another. `main` makes
/// it.
class Host {
  public:
    /// Refuses a wrong set of modules. Those that need an absent one don't start.
    void start(std::vector<TillModule> parts);

    template <class Query>
    typename Query::Answer answer(const Query& query) const {
        return handler<std::function<typename Query::Answer(const Query&)>>(HostHandler::query,
                                                                            typeid(Query))(query);
    }
    template <class Command>
    Task<typename Command::Result> carryOut(Command command) const {
        return handler<std::function<Task<typename Command::Result>(Command)>>(
            HostHandler::command, typeid(Command))(std::move(command));
    }
    template <class Change>
    typename Change::Result write(const Change& change) const {
        return handler<std::function<typename Change::Result(const Change&)>>(HostHandler::change,
                                                                              typeid(Change))(change);
    }
    /// Tells every listener. One that fails is asked three times, then reported; the publisher never hears of
    /// it.
    template <class Event>
    void publish(const Event& event) {
        deliver(typeid(Event), event);
    }

    const std::vector<TillModule>& modules() const { return modules_; }
    const ModuleRoutes& routes() const { return apiRoutes_; }
    /// The pages of the started modules.
    std::vector<const ModulePage*> pages() const;
    /// The page of this id; none: no started module makes it.
    const ModulePage* page(const QString& id) const;

  private:
    struct Route {
        QString module;
        const HostHandler* handler;
    };
    using Listener = std::function<Task<>(const std::any&)>;

    template <class Function>
    const Function& handler(HostHandler::Kind kind, std::type_index message) const {
        return *std::any_cast<Function>(&find(kind, message).function);
    }
    const HostHandler& find(HostHandler::Kind kind, std::type_index message) const;
    void route(const TillModule& module);
    void deliver(std::type_index type, std::any event);

    std::vector<TillModule> modules_;
    std::vector<bool> started_;
    std::unordered_map<std::type_index, Route> routes_;
    ModuleRoutes apiRoutes_;
    Flows deliveries_;
};

}  // namespace zeq
