#pragma once

#include <QProcessEnvironment>
#include <QString>
#include <QStringList>
#include <optional>

#include "app/database/database.h"
#include "app/server/api_address.h"

namespace zeq {

enum class ApiUrlSource { commandLine, environment, compiled, none };

/// Where the till finds its business's server.
struct ApiUrlSetting {
    ApiUrlSource source = ApiUrlSource::none;
    /// Empty when there is a problem, or no server at all.
    QString address;
    /// As it was given, with a name and password in it masked.
    QString given;
    std::optional<ApiUrlProblem> problem;
};

/// The last "--api-url=" argument, else the environment's ZEQ_API_URL, else the build's own.
ApiUrlSetting resolveApiUrl(const QStringList& arguments, const QProcessEnvironment& environment);

/// Where the pictures of a street map come from: the environment's ZEQ_MAP_URL, else the build's own; empty:
/// nowhere.
QString resolveMapUrl(const QProcessEnvironment& environment);

/// The tax authority's hosts, which the tax service on this PC sends to, by the same rule; none: nobody
/// watches them.
QStringList resolveTaxHosts(const QProcessEnvironment& environment);

/// Why the till can't start with this address; none: it can.
std::optional<QString> apiUrlRefusal(const ApiUrlSetting& setting);

struct DatabaseRefusal {
    /// Why the till can't work with it, and what to do.
    QString text;
    /// A newer release has written it.
    bool isNewer = false;
};

/// Opens it. None: it is open.
std::optional<DatabaseRefusal> databaseRefusal(Database& database, const QString& folder);

/// Why nothing can be kept in the till's folder, or read there, and what to do.
QString folderRefusal(const QString& folder);

/// What nobody foresaw, with its reason for whoever helps.
QString failedStartText(const QString& reason);

/// Why a second till of the same data folder doesn't start.
QString secondCopyRefusal();

}  // namespace zeq
