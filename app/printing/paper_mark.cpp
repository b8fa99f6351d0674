/*
 * Puts a warning line at the head of papers when the database has preview tables, and passes
 * others through unchanged.
 */
#include "app/printing/paper_mark.h"

#include "app/core/literals.h"
#include "app/database/preview_tables.h"

namespace zeq {

Paper marked(Database& database, Paper paper) {
    return hasPreviewTables(database) ? withTrialMark(std::move(paper)) : paper;
}

Paper withTrialMark(Paper paper) {
    // Its size follows the paper: 320 units of width give 16.
    const PaperText mark{.text = u"ТУРШИЛТ · ХҮЧИНГҮЙ"_s,
                         .size = paper.width / 20,
                         .weight = TextWeight::heavy,
                         .align = Qt::AlignCenter,
                         .lines = 1};
    paper.blocks.insert(paper.blocks.begin(), paperText(mark, u"preview-mark"_s));
    return paper;
}

}  // namespace zeq
