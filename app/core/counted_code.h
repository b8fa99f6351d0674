#pragma once

#include <QString>

namespace zeq {

/// "3*" before a code counts what it sells: as cashiers type it, and as it waits for the next order.
struct CountedCode {
    int count = 1;
    /// Empty: only the count stands there yet.
    QString code = {};
};
CountedCode countedCode(const QString& text);
QString textOf(const CountedCode& counted);
/// "1000*" before a code: nobody means one by it.
bool isTooMany(const QString& text);

}  // namespace zeq
