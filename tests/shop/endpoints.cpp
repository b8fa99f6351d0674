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

/// A person's write that waited on the till.
Json callApi(Ask& ask) {
    if (ask.staff.is_null()) throw Refused{403, u"sync.actor_unknown"_s};
    if (textOf(ask.staff, "status") != u"active"_s) throw Refused{403, u"sync.actor_inactive"_s};
    Json request = ask.body;
    ask.body = request.value("body", Json::object());
    ask.ifMatch = textOf(request, "if_match");
    return answerEndpoint(textOf(request, "method"), textOf(request, "path"), ask);
}

/// Kept with the other operations; nothing follows from them. They tell what has happened and ask for no
/// right: days are closed by ready-made cashiers, too, whose role doesn't list it, and a till prints voided
/// tickets also for whoever cleared what the kitchen never got.
Json takeNote(Ask&) {
    return Json::object();
}

constexpr Operation generalOperations[] = {
    {"api.call", callApi},        {"app_error", takeNote},     {"drawer.close", takeNote},
    {"kitchen.ticket", takeNote}, {"pay_steps.log", takeNote},
};

}  // namespace

bool hasPermission(const Ask& ask, const char* permission) {
    if (!*permission || ask.staff.is_null()) return true;
    if (permission == ownersOnly) return isOwner(ask.business, ask.staff);
    for (const Json& id : ask.staff.at("role_ids")) {
        const Json* role = ask.book().find(u"roles"_s, id.get<QString>());
        if (!role) continue;
        const Json& granted = role->at("permissions");
        if (textOf(*role, "code") == u"owner"_s || std::ranges::find(granted, permission) != granted.end())
            return true;
    }
    return false;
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
