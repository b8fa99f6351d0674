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
/// Why what was typed before a code doesn't count it, with the way on; empty: nothing speaks against it.
/// Nobody means one by "1000*", nor by "3": many tills count so, but here an article's number may begin with
/// it.
QString countProblem(const QString& typed);
/// The same for what was typed together with a name: "1200*coffee".
QString countProblemBefore(const QString& name);

}  // namespace zeq
