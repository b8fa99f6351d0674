#include "app/core/redaction.h"

#include <QRegularExpression>

namespace zeq {

QString redacted(const QString& text) {
    static const QRegularExpression developmentToken(QStringLiteral("zeq_dev_[A-Za-z0-9_-]+"));
    static const QRegularExpression authorisation(
        QStringLiteral("(?:Bearer|Basic)\\s+[A-Za-z0-9._~+/=-]{8,}"));
    // PINs, hashes and tokens of payloads; the key stays, so that a report still tells what was sent.
    const QString key =
        QStringLiteral("(?:join_key|(?:[a-z_]+_)?(?:pin|pin_hash|password|credential|token|secret))");
    static const QRegularExpression secretMember(
        QStringLiteral("(\"%1\"\\s*:\\s*)\"(?:[^\"\\\\]|\\\\.)*\"").arg(key));
    // The same in a JSON text that is a member of another one.
    static const QRegularExpression innerMember(
        QStringLiteral("(\\\\\"%1\\\\\"\\s*:\\s*)\\\\\".*?\\\\\"").arg(key));
    static const QRegularExpression pinHash(QStringLiteral("\\$argon2id?\\$[^\\s\"]+"));
    const QString mark = QStringLiteral("[REDACTED]");
    QString result = text;
    result.replace(developmentToken, mark);
    result.replace(authorisation, mark);
    result.replace(secretMember, QStringLiteral("\\1\"") + mark + u'"');
    result.replace(innerMember, QStringLiteral("\\1\\\"") + mark + QStringLiteral("\\\""));
    result.replace(pinHash, mark);
    return result;
}

}  // namespace zeq
