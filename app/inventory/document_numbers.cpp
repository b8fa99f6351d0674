/*
 * Makes the numbers people see on documents, in three ways: one past the highest reference in use,
 * from a stored counter, or from a date and an id. The first two share one format; the last needs
 * no earlier numbers.
 */
#include "app/inventory/document_numbers.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/sync.h"

namespace zeq {

namespace {

// Four digits are the least, not the limit: 12 gives "0012", 12345 stays whole.
QString numberText(const QString& prefix, qint64 number) {
    return prefix + u'-' + QString::number(number).rightJustified(4, u'0');
}

}  // namespace

QString nextDocumentNumber(const QString& prefix, const QStringList& references) {
    static const QRegularExpression digits(u"[0-9]+"_s);
    qint64 highest = 0;
    for (const QString& reference : references) {
        if (!reference.startsWith(prefix + u'-')) continue;
        const QString number = reference.mid(prefix.size() + 1);
        // Compared as numbers, since as text "10000" would sort before "9999". Tails that aren't
        // all digits are ignored, and gaps aren't filled: after 0001 and 0007 comes 0008.
        if (matchesWhole(digits, number)) highest = std::max(highest, number.toLongLong());
    }
    return numberText(prefix, highest + 1);
}

QString nextDocumentNumber(Database& database, const QByteArray& table, const QString& prefix) {
    QStringList references;
    Rows rows = database.query("SELECT reference FROM " + table + " WHERE registration = ?",
                               readRegistrationId(database));
    while (rows.next())
        references.push_back(rows.get<QString>(0));
    return nextDocumentNumber(prefix, references);
}

// Each prefix has its own stored counter, which deleting a document doesn't lower. Call it in the
// transaction that saves the document, so that number and document are kept together.
QString countedDocumentNumber(Database& database, const QString& prefix) {
    const QString name = u"document "_s + prefix;
    const auto counted = database.find<LocalSequenceRow>(name);
    const LocalSequenceRow next{name, (counted ? counted->value : 0) + 1};
    database.put(next);
    return numberText(prefix, next.value);
}

QString serverReference(const QString& prefix, Instant moment, const QString& id) {
    const QString day = isoText(moment).left(10).remove(u'-');
    // The last six characters of the id without its hyphens tell documents of the same day apart.
    return u"%1-%2-%3"_s.arg(prefix, day, QString(id).remove(u'-').right(6).toUpper());
}

}  // namespace zeq
