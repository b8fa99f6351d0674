#include "app/inventory/document_numbers.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/database/outbox.h"

namespace zeq {

QString nextDocumentNumber(const QString& prefix, const QStringList& references) {
    static const QRegularExpression digits(u"[0-9]+"_s);
    qint64 highest = 0;
    for (const QString& reference : references) {
        if (!reference.startsWith(prefix + u'-')) continue;
        const QString number = reference.mid(prefix.size() + 1);
        if (matchesWhole(digits, number)) highest = std::max(highest, number.toLongLong());
    }
    return prefix + u'-' + QString::number(highest + 1).rightJustified(4, u'0');
}

QString nextDocumentNumber(Database& database, const QByteArray& table, const QString& prefix) {
    QStringList references;
    Rows rows = database.query("SELECT reference FROM " + table + " WHERE registration = ?",
                               readRegistrationId(database));
    while (rows.next())
        references.push_back(rows.get<QString>(0));
    return nextDocumentNumber(prefix, references);
}

QString serverReference(const QString& prefix, Instant moment, const QString& id) {
    const QString day = isoText(moment).left(10).remove(u'-');
    return u"%1-%2-%3"_s.arg(prefix, day, QString(id).remove(u'-').right(6).toUpper());
}

}  // namespace zeq
