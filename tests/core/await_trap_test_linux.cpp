#include <gtest/gtest.h>

#include <QDirIterator>
#include <QRegularExpression>

#include "app/core/text.h"

namespace zeq {
namespace {

/// From behind "co_await" to the end of its expression, without the bodies of lambdas: they are functions of
/// their own.
QString awaited(const QString& source, qsizetype from) {
    QString expression;
    int depth = 0, body = 0;
    QChar before;
    for (qsizetype at = from; at < source.size(); ++at) {
        const QChar sign = source[at];
        if (body > 0 || (sign == u'{' && u")]"_s.contains(before))) {
            body += sign == u'{' ? 1 : sign == u'}' ? -1 : 0;
            continue;
        }
        if (u"([{"_s.contains(sign)) ++depth;
        if (u")]}"_s.contains(sign) && --depth < 0) break;
        if (sign == u';' && depth == 0) break;
        if (!sign.isSpace()) before = sign;
        expression += sign;
    }
    return expression;
}

// GCC 12 destroys what is made with braces, and the captures of a lambda, once too often when they are made
// inside an expression that awaits: `co_await f(Message{text})` frees the text twice. Made in a line of its
// own it is sound.
TEST(CoAwait, NothingIsMadeWithBracesInsideIt) {
    static const QRegularExpression trap(
        uR"([(,]\s*\[([^\]]*,)?\s*(?!this\b)(=|\w)|\b(?!Json\b)[A-Z]\w*\{\s*[^}\s]|[(,]\s*\{\s*[^}\s])"_s);
    static const QRegularExpression comment(u"//[^\\n]*"_s);
    QStringList found;
    for (const char* folder : {"app", "platform", "runner", "launcher"}) {
        QDirIterator files(QStringLiteral(ZEQ_SOURCES "/") + QString::fromUtf8(folder), {u"*.cpp"_s},
                           QDir::Files, QDirIterator::Subdirectories);
        while (files.hasNext()) {
            QFile file(files.next());
            ASSERT_TRUE(file.open(QIODevice::ReadOnly));
            const QString source = QString::fromUtf8(file.readAll()).remove(comment);
            for (qsizetype at = 0; (at = source.indexOf(u"co_await"_s, at)) >= 0;) {
                at += 8;
                const QString expression = awaited(source, at);
                if (expression.contains(trap))
                    found << file.fileName() + u": co_await"_s + expression.left(100);
            }
        }
    }
    EXPECT_TRUE(found.isEmpty()) << qPrintable(found.join(u'\n'));
}

}  // namespace
}  // namespace zeq
