#pragma once

#include <QStringList>

namespace zeq::bench {

/// How long the till's program takes to its first frame over this user's data, beside a bare window.
void reportStart(const QString& userData, const QStringList& arguments = {});

}  // namespace zeq::bench
