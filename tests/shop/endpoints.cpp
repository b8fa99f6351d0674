#include "tests/shop/endpoints.h"

#include "tests/shop/secrets.h"

namespace zeq::shop {

namespace {

/// The parts that stand in place of "*"; none: another path.
std::optional<QStringList> match(const QString& form, const QString& path) {
    QStringList wanted = form.split(u'/');
    QStringList given = path.split(u'/');
    if (wanted.size() != given.size()) return {};
    QStringList parts;
    for (qsizetype i = 0; i < wanted.size(); ++i) {
        if (wanted[i] == u"*"_s)
            parts += given[i];
        else if (wanted[i] != given[i])
            return {};
    }
    return parts;
}

using Record = std::function<const Json*(const QString& kind, const QString& id)>;

/// Whether it holds for the records as they are, or as they were at one of the moments that count.
bool heldOnce(const Ask& ask, const std::function<bool(const Record& record)>& holds) {
    const Book& book = ask.book();
    return holds([&](const QString& kind, const QString& id) { return book.find(kind, id); }) ||
           std::ranges::any_of(ask.rightsOf, [&](Instant moment) {
               return holds(
                   [&](const QString& kind, const QString& id) { return book.findAt(kind, id, moment); });
           });
}

bool works(const Ask& ask, const Record& record) {
    const Json* person = record(u"staff"_s, ask.staffId());
    return person && textOf(*person, "status") == u"active"_s;
}

bool lists(const Json& role, std::string_view right) {
    return std::ranges::any_of(role.at("permissions"),
                               [&](const Json& each) { return each.get_ref<const std::string&>() == right; });
}

/// The ready-made ones that sell do so alone in the shop from the first day on: until an owner has edited
/// such a role, the business's day is a part of it.
bool holdsByItself(const Json& role, std::string_view right) {
    static constexpr std::string_view ofTheDay[] = {"shifts.read", "shifts.manage", "orders.read",
                                                    "orders.void"};
    const bool isEdited = std::ranges::any_of(role.at("permissions"), [](const Json& each) {
        return each.get_ref<const std::string&>().starts_with("menu.");
    });
    return role.value("is_system", false) && !isEdited && lists(role, "orders.create") &&
           std::ranges::find(ofTheDay, right) != std::end(ofTheDay);
}

bool grants(const Json& role, std::string_view right) {
    if (textOf(role, "code") == u"owner"_s) return true;
    return right != ownersOnly && (lists(role, right) || holdsByItself(role, right));
}

/// A person's write that waited on the till.
Json callApi(Ask& ask) {
    if (ask.staff.is_null()) throw Refused{403, u"sync.actor_unknown"_s};
    if (!heldOnce(ask, [&](const Record& record) { return works(ask, record); }))
        throw Refused{403, u"sync.actor_inactive"_s};
    Json request = ask.body;
    ask.body = request.value("body", Json::object());
    ask.ifMatch = textOf(request, "if_match");
    return answerEndpoint(textOf(request, "method"), textOf(request, "path"), ask);
}

/// Kept with the other operations; nothing follows from them. A voided ticket among them asks for no right: a
/// till prints one also for whoever clears what the kitchen never got, or what was paid elsewhere.
Json takeNote(Ask&) {
    return Json::object();
}

Json closeDay(Ask& ask) {
    if (!hasPermission(ask, "settings.write")) needPermission(ask, "shifts.manage");
    return takeNote(ask);
}

constexpr Operation generalOperations[] = {
    {"api.call", callApi},        {"app_error", takeNote},     {"drawer.close", closeDay},
    {"kitchen.ticket", takeNote}, {"pay_steps.log", takeNote},
};

}  // namespace

bool hasPermission(const Ask& ask, const char* permission) {
    if (!*permission || ask.staff.is_null()) return true;
    return heldOnce(ask, [&](const Record& record) {
        const Json* person = record(u"staff"_s, ask.staffId());
        return person && std::ranges::any_of(person->at("role_ids"), [&](const Json& id) {
                   const Json* role = record(u"roles"_s, id.get<QString>());
                   return role && grants(*role, permission);
               });
    });
}

void needPermission(const Ask& ask, const char* permission) {
    if (!hasPermission(ask, permission))
        throw Refused{403, u"authz.permission_denied"_s, QLatin1StringView(permission)};
}

Json answerEndpoint(const QString& method, const QString& path, Ask& ask) {
    for (auto endpoints :
         {catalogEndpoints(), placeEndpoints(), staffEndpoints(), memberEndpoints(), stockEndpoints(),
          countEndpoints(), orderEndpoints(), fiscalEndpoints(), reportEndpoints(), auditEndpoints()}) {
        for (const Endpoint& endpoint : endpoints) {
            if (method != QLatin1StringView(endpoint.method)) continue;
            auto parts = match(QLatin1StringView(endpoint.path), path);
            if (!parts) continue;
            needPermission(ask, endpoint.permission);
            ask.parts = *parts;
            return endpoint.answer(ask, endpoint.kind);
        }
    }
    if (auto found = lookUp(method, path, ask.query, ask.body)) return *found;
    throw Refused{404, u"http.not_found"_s, u"%1 %2"_s.arg(method, path)};
}

Json applyOperation(const QString& type, Ask& ask) {
    for (auto operations : {std::span<const Operation>(generalOperations), orderOperations(),
                            memberOperations(), stockOperations(), tableOperations(), bookingOperations()})
        for (const Operation& operation : operations)
            if (type == QLatin1StringView(operation.type)) {
                needPermission(ask, operation.permission);
                return operation.apply(ask);
            }
    throw Refused{400, u"sync.unknown_operation"_s, type};
}

}  // namespace zeq::shop
