#pragma once

#include <QString>
#include <QStringList>
#include <map>

namespace zeq {

/// Which module may call which paths of the server. Of several roots that match, the longest wins.
class ModuleRoutes {
  public:
    /// Refuses a root outside /v1/ and one that another module has.
    void claim(const QString& module, const QStringList& roots);

    /// Empty: nobody's. A path with a query or a ".." segment has no owner.
    QString ownerOf(const QString& path) const;
    /// Throws, naming the owner, when the module may not call the path.
    void ensureMayCall(const QString& module, const QString& path) const;

  private:
    std::map<QString, QString> owners_;
    std::map<QString, QStringList> roots_;
};

/// An id as one segment of a path.
QString pathSegment(const QString& id);

}  // namespace zeq
