#include "app/core/counted_code.h"

#include <QRegularExpression>

#include "app/core/literals.h"

namespace zeq {

CountedCode countedCode(const QString& text) {
    static const QRegularExpression form(u"\\A\\s*(?:([0-9]{1,3})\\s*[*×xXхХ])?\\s*(.*?)\\s*\\z"_s);
    const auto match = form.match(text);
    const int count = match.hasCaptured(1) ? match.captured(1).toInt() : 1;
    return {std::max(1, count), match.captured(2)};
}

QString textOf(const CountedCode& counted) {
    // Some codes begin like a count.
    const bool isClear = counted.count == 1 && countedCode(counted.code).code == counted.code;
    return isClear ? counted.code : QString::number(counted.count) + u'*' + counted.code;
}

bool isTooMany(const QString& text) {
    static const QRegularExpression form(u"\\A\\s*[0-9]{4,}\\s*[*×xXхХ]\\s*\\z"_s);
    return form.match(text).hasMatch();
}

}  // namespace zeq
