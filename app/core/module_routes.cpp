/*
 * Records which module owns which roots and refuses calls outside them. claim() fills two maps:
 * ownerOf() searches the one from root to module, while the one from module to roots only words
 * the refusal in ensureMayCall(). Claims must come before the calls that rely on them.
 */
#include "app/core/module_routes.h"

#include <QUrl>

#include "app/core/error.h"
#include "app/core/literals.h"

namespace zeq {

void ModuleRoutes::claim(const QString& module, const QStringList& roots) {
    QStringList& own = roots_[module];
    for (QString root : roots) {
        if (!root.startsWith(u"/v1/") || root.contains(u'?')) {
            throw Failure(FailureKind::host, {}, u"roots: a path under /v1/: "_s + root);
        }
        // Kept without the slash, "/v1/items/" and "/v1/items" are one root, and ownerOf() can
        // look for the slash itself.
        if (root.endsWith(u'/')) root.chop(1);
        // An existing entry stays as it is, so `taken` shows the earlier owner; the same module
        // may claim a root again.
        const auto [taken, isNew] = owners_.try_emplace(root, module);
        if (!isNew && taken->second != module) {
            throw Failure(FailureKind::host, {},
                          root + u" is claimed by both "_s + taken->second + u" and "_s + module);
        }
        own.push_back(root);
    }
}

QString ModuleRoutes::ownerOf(const QString& path) const {
    if (path.contains(u'?') || path.split(u'/').contains(u".."_s)) return {};
    QString owner;
    qsizetype longest = 0;
    for (const auto& [root, module] : owners_) {
        // "/v1/sale" covers "/v1/sale/5" but not "/v1/sales". The index is in range, as an equal
        // path has matched already.
        const bool matches = path == root || (path.startsWith(root) && path[root.size()] == u'/');
        if (!matches || root.size() <= longest) continue;
        owner = module;
        longest = root.size();
    }
    return owner;
}

void ModuleRoutes::ensureMayCall(const QString& module, const QString& path) const {
    const QString owner = ownerOf(path);
    if (owner == module) return;
    const auto own = roots_.find(module);
    throw Failure(FailureKind::host, {},
                  u"%1 may not call %2 (its paths: [%3]; owner: %4)"_s.arg(
                      module, path, own == roots_.end() ? QString() : own->second.join(u", "_s),
                      owner.isEmpty() ? u"none"_s : owner));
}

QString pathSegment(const QString& id) {
    // "." and ".." are segments with a meaning and have no other spelling: a server gets them as a text
    // instead.
    if (id == u"." || id == u"..") return QString(id).replace(u'.', u"%2E"_s);
    // A slash is encoded, too: "a/b" becomes "a%2Fb" and stays one segment.
    return QString::fromLatin1(QUrl::toPercentEncoding(id));
}

}  // namespace zeq
