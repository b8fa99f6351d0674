/*
 * Parts a count such as "3*" from the code after it, joins the two again, and words the hint when
 * what was typed is no usable count. The sign may be a star, a multiplication sign or an x, Latin
 * or Cyrillic.
 */
#include "app/core/counted_code.h"

#include <QRegularExpression>

#include "app/core/literals.h"

namespace zeq {

CountedCode countedCode(const QString& text) {
    static const QRegularExpression form(u"\\A\\s*(?:([0-9]{1,3})\\s*[*×xXхХ])?\\s*(.*?)\\s*\\z"_s);
    const auto match = form.match(text);
    const int count = match.hasCaptured(1) ? match.captured(1).toInt() : 1;
    // "0*" counts as one.
    return {std::max(1, count), match.captured(2)};
}

QString textOf(const CountedCode& counted) {
    // Some codes begin like a count.
    const bool isClear = counted.count == 1 && countedCode(counted.code).code == counted.code;
    // The code "5*20", once, becomes "1*5*20"; bare, it would be read as five of "20".
    return isClear ? counted.code : QString::number(counted.count) + u'*' + counted.code;
}

static const QString tooMany = u"тоо 999 хүртэл. Нэгийг нэмээд, тоог нь мөрөнд нь бичнэ."_s;

QString countProblem(const QString& typed) {
    static const QRegularExpression number(u"\\A\\s*[0-9]{1,3}\\s*\\z"_s);
    if (number.match(typed).hasMatch()) return u"тоог %1* гэж бичээд уншуулна."_s.arg(typed.trimmed());
    static const QRegularExpression count(u"\\A\\s*[0-9]{4,}\\s*[*×xXхХ]\\s*\\z"_s);
    // countedCode takes three digits at most and would read "1000*" as a code.
    return count.match(typed).hasMatch() ? tooMany : QString();
}

QString countProblemBefore(const QString& name) {
    static const QRegularExpression count(u"\\A\\s*[0-9]{4,}\\s*[*×xXхХ]"_s);
    return count.match(name).hasMatch() ? tooMany : QString();
}

}  // namespace zeq
