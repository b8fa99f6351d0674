#pragma once

#include <QMarginsF>
#include <QString>
#include <vector>

#include "app/core/names.h"
#include "app/text/text_style.h"

namespace zeq {

enum class PaperWidth { mm58, mm80 };
template <>
std::span<const Name<PaperWidth>> namesOf<PaperWidth>();

/// The roll that a paper is drawn for. Its units are quarters of a millimetre.
struct PaperRoll {
    PaperWidth width = PaperWidth::mm80;
    /// Percent. It grows the whole paper, not only its letters.
    int textScale = 100;

    int millimetres() const { return width == PaperWidth::mm80 ? 80 : 58; }
    double units() const { return millimetres() * 4; }
    /// The printer's, across.
    int dots() const { return width == PaperWidth::mm80 ? 576 : 384; }
    double dotsPerUnit() const { return dots() / units(); }
    /// Every size of a paper is a multiple of this one.
    double base() const { return 11.0 * textScale / 100; }
    bool operator==(const PaperRoll&) const = default;
};

/// A text and its look. Sizes are units of the paper.
struct PaperText {
    QString text;
    double size = 11;
    TextWeight weight = TextWeight::regular;
    Qt::Alignment align = Qt::AlignLeft;
    /// 0: as many as it takes.
    int lines = 0;
    double lineHeight = 1.35;
    double letterSpacing = 0;
    /// Digits of one width. On a single line it shrinks where it has no room: a cut figure would be a wrong
    /// one.
    bool figures = false;
    /// Through each line; 0: none.
    double stroke = 0;
    QColor colour = Qt::black;
};

struct PaperCell {
    enum Width { share, fixed, own };

    PaperText text;
    Width kind = share;
    /// Of a share: its part of what the other cells leave.
    double width = 1;
    QMarginsF inset;
    /// Invalid: none.
    QColor fill;
};

/// One thing on a paper, below the one before it.
struct PaperBlock {
    enum Kind { cells, gap, rule, frame, qr, bars };

    Kind kind = cells;
    /// What it is, for tests.
    QString key;
    std::vector<PaperCell> content;
    /// Between cells.
    double spacing = 0;
    /// Of a gap; of cells the least.
    double height = 0;
    double above = 0;
    double below = 0;
    /// The thickness of a rule, a frame or the lines around cells; 0: none. Printers get whole dots.
    double line = 0;
    QColor lineColour = Qt::black;
    /// Takes the height that the other blocks of a paper with a fixed one leave.
    bool fills = false;
    /// Of a code.
    QString code;
    /// The widest module of bars, in dots.
    int module = 1;
    /// Of a frame.
    std::vector<PaperBlock> inner;
    QMarginsF inset;
    /// A frame that is as wide as its text.
    bool hugs = false;
};

/// A sheet of blocks, black on white. Previews and printers draw the same one.
struct Paper {
    QString key;
    double width = 320;
    double dotsPerUnit = 1.8;
    QMarginsF margins;
    std::vector<PaperBlock> blocks;
    /// 0: as long as its content.
    double height = 0;
};

PaperBlock paperText(PaperText text, QString key = {});
PaperBlock paperGap(double height);
PaperBlock paperRule(double thickness, double space);
/// The label takes the width that the value leaves.
PaperBlock paperRow(PaperText label, PaperText value, QString key = {}, double spacing = 0);

}  // namespace zeq
