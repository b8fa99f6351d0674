/*
 * Covers a box of any size with copies from a smaller picture. Each axis is cut into pieces on its
 * own by piecesOf, and paintNineParts then draws each pairing of a row with a column, except where
 * both are hidden.
 */
#include "app/kit/look/nine_parts.h"

#include <vector>

namespace zeq {

namespace {

struct Piece {
    int to, from, length;
    bool isHidden = false;
};

std::vector<Piece> piecesOf(int length, int picture, int hiddenFrom, int hiddenTo) {
    std::vector<Piece> pieces;
    const auto add = [&](int to, int from, int length) {
        // The parts before, in and behind what is hidden.
        const int cuts[] = {to, std::clamp(hiddenFrom, to, to + length),
                            std::clamp(hiddenTo, to, to + length), to + length};
        for (int part = 0; part < 3; ++part) {
            const int start = cuts[part], taken = cuts[part + 1] - start;
            if (taken > 0) pieces.push_back({start, from + start - to, taken, part == 1});
        }
    };
    if (length == picture) {
        add(0, 0, length);
        return pieces;
    }
    // With corners of 40 in all, the picture is 104 long. A side of 200 then gets an end of 20,
    // middles of 64, 64 and 32, and an end of 20.
    const int end = (picture - middleOfNine) / 2, last = length - end;
    add(0, 0, end);
    for (int at = end; at < last; at += middleOfNine)
        add(at, end, std::min(middleOfNine, last - at));
    add(last, picture - end, end);
    return pieces;
}

}  // namespace

void paintNineParts(QPainter& painter, QPointF corner, QSize size, const QPixmap& picture, QRect hidden) {
    // QRect's right() and bottom() name the last pixel inside, hence the 1. An empty QRect() hides
    // nothing.
    const std::vector<Piece> columns =
        piecesOf(size.width(), picture.width(), hidden.left(), hidden.right() + 1);
    for (const Piece& row : piecesOf(size.height(), picture.height(), hidden.top(), hidden.bottom() + 1)) {
        for (const Piece& column : columns) {
            // A piece hidden along one axis only still lies beside the hidden box and must be
            // painted.
            if (row.isHidden && column.isHidden) continue;
            painter.drawPixmap(corner + QPointF(column.to, row.to), picture,
                               QRectF(column.from, row.from, column.length, row.length));
        }
    }
}

}  // namespace zeq
