#pragma once

#include <QString>
#include <ostream>

/// Lets failed comparisons show texts as texts.
inline void PrintTo(const QString& text, std::ostream* stream) {
    *stream << '"' << text.toStdString() << '"';
}
