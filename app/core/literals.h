#pragma once

#include <QString>

namespace zeq {

using namespace Qt::StringLiterals;

}  // namespace zeq
