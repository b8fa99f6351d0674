#pragma once

#include <QString>

namespace zeq {

/// A person's text for "LIKE ? ESCAPE '\'": its "%", "_" and backslashes stand for themselves.
QString escapeLikePattern(QString text);

}  // namespace zeq
