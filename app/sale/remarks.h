#pragma once

#include "app/sale/order.h"

namespace zeq {

// What the kitchen is told of a line, as one text: "Хурдан, 1 × Сонгиногүй". A remark without a number holds
// for every piece that the text is about: those that the kitchen hasn't got, or those of one sending.

/// How many pieces remarks can tell apart; what is weighed is one.
qint64 remarkedPieces(const Product& product, Thousandths quantity);

/// Of those that the kitchen hasn't got.
qint64 unsentPieces(const OrderLine& line);

/// For how many pieces the remark holds.
qint64 piecesWith(const QString& note, const QString& remark, qint64 pieces);
/// The remarks that hold for some of the pieces only.
QStringList remarksOfSome(const QString& note, qint64 pieces);
/// One piece more has the remark; after the last one, none has. Of a great many all have it behind the third.
QString withNextRemark(const QString& note, const QString& remark, qint64 pieces);

/// The note after there are `now` pieces in place of `before`: what was said of one stays said of one.
QString noteForPieces(const QString& note, qint64 before, qint64 now);
/// Of two parts of one line together.
QString joinedNotes(const QString& note, qint64 pieces, const QString& other, qint64 others);
/// What is left to say of the rest once some pieces went away with their remarks.
QString noteWithout(const QString& note, qint64 pieces, const QString& gone, qint64 gonePieces);

/// What the kitchen was told of so much of what it has: of the sending at that time, else of all. Remarks
/// that hold for some pieces only are left out where it isn't known which are meant.
QString sentNote(const OrderLine& line, Thousandths quantity, std::optional<Instant> at = {});

/// Of all pieces of the line, wherever they are.
QString wholeNote(const OrderLine& line);

/// The line with a note that fits what it has become: of what the kitchen hasn't got, else of all that it
/// got. `before`: the line that the note was written for.
OrderLine withNoteAfter(const OrderLine& before, OrderLine now);

/// `sum`, which two lines of one product have become, with what was said of each.
OrderLine withNotesOf(const OrderLine& a, const OrderLine& b, OrderLine sum);

}  // namespace zeq
