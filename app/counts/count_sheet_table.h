#pragma once

#include "app/counts/count_sheet.h"
#include "app/printing/paper.h"

namespace zeq {

/// Blocks that stay on one page.
struct SheetPart {
    std::vector<PaperBlock> blocks;
    /// Stands on top of each further page that its table reaches.
    std::optional<PaperBlock> tableHead;
};

/// What stands between the head and the foot of the pages, from the top.
std::vector<SheetPart> countSheetBody(const CountSheet& sheet);

namespace sheet_colours {
inline constexpr QColor ink{0x2b, 0x2a, 0x38};
inline constexpr QColor muted{0x7d, 0x7b, 0x90};
inline constexpr QColor headFill{0xef, 0xee, 0xf4};
inline constexpr QColor accent{0x4e, 0x42, 0xa8};
inline constexpr QColor warning{0xb4, 0x23, 0x18};
inline constexpr QColor shortage{0xf3, 0xe3, 0xe2};
}  // namespace sheet_colours

/// A text of the sheet; sizes are points.
PaperText sheetText(const QString& text, double size, TextWeight weight = TextWeight::regular);

}  // namespace zeq
