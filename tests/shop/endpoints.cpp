#include "tests/shop/endpoints.h"

namespace zeq {

namespace {

Json branches(Ask& ask) {
    Json list = Json::array();
    for (const auto& [id, branch] : ask.business.book.rows(u"branch"_s))
        list.push_back(branch);
    return {{"branches", list}};
}

constexpr Endpoint endpoints[] = {
    {"GET", "/locations/branches", branches},
};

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

Json callApi(Ask& ask) {
    Json request = ask.body;
    ask.body = request.value("body", Json::object());
    return answerEndpoint(textOf(request, "method"), textOf(request, "path"), ask);
}

constexpr Operation operations[] = {
    {"api.call", callApi},
};

}  // namespace

Json answerEndpoint(const QString& method, const QString& path, Ask& ask) {
    for (const Endpoint& endpoint : endpoints) {
        if (method != QLatin1StringView(endpoint.method)) continue;
        if (auto parts = match(QLatin1StringView(endpoint.path), path)) {
            ask.parts = *parts;
            return endpoint.answer(ask);
        }
    }
    throw Refused{404, u"http.not_found"_s, u"%1 %2"_s.arg(method, path)};
}

Json applyOperation(const QString& type, Ask& ask) {
    for (const Operation& operation : operations)
        if (type == QLatin1StringView(operation.type)) return operation.apply(ask);
    return Json::object();
}

}  // namespace zeq
