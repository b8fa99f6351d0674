#pragma once

#include <QByteArray>
#include <QStringList>
#include <optional>
#include <vector>

/// The tax authority's receipt service on this PC: where it is installed and who can reach it.
namespace zeq::posapi {

constexpr const char* defaultPort = "7080";
extern const QString ruleName;

/// A line of an ini file and the line end that followed it, so that the file can be written back byte for
/// byte.
struct Line {
    QByteArray text;
    QByteArray eol;
};
std::vector<Line> splitLines(const QByteArray& bytes);
/// The name in lower case, when the line is a section's header.
std::optional<QByteArray> sectionName(const QByteArray& line);
/// The key in lower case, and its value.
std::optional<std::pair<QByteArray, QByteArray>> keyValue(const QByteArray& line);

/// The address that the service listens on. An empty host is every address of the PC.
struct Bind {
    QString host;
    QString port;
    bool isLocal() const;
};
Bind readBind(const QByteArray& ini);

QStringList defaultDirs();
/// The first folder that holds posapi.ini, or empty.
QString find(const QStringList& folders);

struct State {
    QString dir;
    Bind bind;
    /// As Windows names it: "RUNNING"; empty: unknown.
    QString service;
    bool answering = false;
    bool blocked = false;

    bool isInstalled() const { return !dir.isEmpty(); }
    QString summary() const;
};
/// Asks Windows and the service itself; takes up to some seconds.
State inspect(const QStringList& folders);

}  // namespace zeq::posapi
