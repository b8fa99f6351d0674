#pragma once

#include "app/kit/marks/pill.h"
#include "app/kit/tables/list_column.h"

namespace zeq {

/// A state in a row's cell, in the tone of the badge that its own window shows.
TextCell badgeCell(const QString& text, NoticeTone tone);

}  // namespace zeq
