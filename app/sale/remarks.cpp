/*
 * Turns a kitchen note into a list of remarks with piece counts, changes the list and writes it
 * back as text. The note doesn't say how many pieces it is about, so callers pass that number
 * along: the same text means something else for two pieces than for five. Notes of what was sent
 * lie in the line's sends; the line's own note is about the unsent pieces, or about all of them
 * once none wait. The functions that take whole lines choose between the two by `unsentPieces`.
 */
#include "app/sale/remarks.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/sale/order_line.h"

namespace zeq {

namespace {

/// More than the guests of a table have as a rule: buuz, of which twenty are made alike.
constexpr qint64 many = 7;
constexpr qint64 mostSingled = 3;

struct Remark {
    QString text;
    qint64 pieces;
};

// For 3 pieces "Хурдан, 1 × Сонгиногүй" gives the counts 3 and 1. A number above `pieces` is cut
// down to it, and empty parts are skipped.
std::vector<Remark> remarksOf(const QString& note, qint64 pieces) {
    static const QRegularExpression counted(u"([0-9]{1,3}) × (.+)"_s);
    std::vector<Remark> remarks;
    for (const QString& part : note.split(u", "_s)) {
        const QString text = part.trimmed();
        if (text.isEmpty()) continue;
        const auto match = matchesWhole(counted, text) ? counted.match(text) : QRegularExpressionMatch();
        if (match.hasMatch())
            remarks.push_back({match.captured(2), std::min(match.captured(1).toLongLong(), pieces)});
        else
            remarks.push_back({text, pieces});
    }
    return remarks;
}

// The reverse of `remarksOf`: a remark that holds for all pieces loses its number, one that holds
// for none is left out.
QString textOf(const std::vector<Remark>& remarks, qint64 pieces) {
    QStringList parts;
    for (const Remark& remark : remarks) {
        if (remark.pieces <= 0) continue;
        parts << (remark.pieces < pieces ? u"%1 × "_s.arg(remark.pieces) + remark.text : remark.text);
    }
    return limitTo500Chars(parts.join(u", "_s));
}

void add(std::vector<Remark>& remarks, const Remark& more) {
    const auto same = std::ranges::find(remarks, more.text, &Remark::text);
    if (same == remarks.end())
        remarks.push_back(more);
    else
        same->pieces += more.pieces;
}

/// A note for so many pieces.
struct Told {
    QString note;
    qint64 pieces = 0;
};
// Sendings are joined one after another, each with its own pieces: 2 with "A" and then 1 without a
// note become "2 × A" for 3.
Told toldOf(const OrderLine& line, std::optional<Instant> at) {
    Told told;
    for (const KitchenSend& send : line.sends) {
        if (at && send.at != *at) continue;
        const qint64 more = remarkedPieces(line.product, send.quantity);
        told = {joinedNotes(told.note, told.pieces, send.note, more), told.pieces + more};
    }
    return told;
}

}  // namespace

// Pieces are told apart only in whole numbers: 3000 thousandths are 3, but 1500 are 1, as is any
// weight above zero.
qint64 remarkedPieces(const Product& product, Thousandths quantity) {
    if (quantity <= Thousandths()) return 0;
    const bool isCounted = product.unit == ItemUnit::piece && quantity.value % 1000 == 0;
    return isCounted ? quantity.value / 1000 : 1;
}

qint64 unsentPieces(const OrderLine& line) {
    return remarkedPieces(line.product, line.quantity - line.sentQuantity);
}

qint64 piecesWith(const QString& note, const QString& remark, qint64 pieces) {
    const auto remarks = remarksOf(note, pieces);
    const auto found = std::ranges::find(remarks, remark, &Remark::text);
    return found == remarks.end() ? 0 : found->pieces;
}

QStringList remarksOfSome(const QString& note, qint64 pieces) {
    QStringList some;
    for (const Remark& remark : remarksOf(note, pieces))
        if (remark.pieces < pieces) some << remark.text;
    return some;
}

// Of 20 pieces the count goes 1, 2, 3, 20, none; of 5 it takes every step up to 5 before the
// remark goes.
QString withNextRemark(const QString& note, const QString& remark, qint64 pieces) {
    auto remarks = remarksOf(note, pieces);
    const auto found = std::ranges::find(remarks, remark, &Remark::text);
    if (found == remarks.end())
        remarks.push_back({remark, 1});
    else if (found->pieces < pieces)
        found->pieces = pieces >= many && found->pieces >= mostSingled ? pieces : found->pieces + 1;
    else
        remarks.erase(found);
    return textOf(remarks, pieces);
}

// When pieces are added a remark keeps its count: "A" for 2 becomes "2 × A" for 3. With fewer
// pieces the count is cut to what there is, so "1 × A" of a single piece is just "A".
QString noteForPieces(const QString& note, qint64 before, qint64 now) {
    auto remarks = remarksOf(note, before);
    for (Remark& remark : remarks)
        remark.pieces = std::min(remark.pieces, now);
    return textOf(remarks, now);
}

QString joinedNotes(const QString& note, qint64 pieces, const QString& other, qint64 others) {
    std::vector<Remark> all = remarksOf(note, pieces);
    for (const Remark& remark : remarksOf(other, others))
        add(all, remark);
    return textOf(all, pieces + others);
}

QString noteWithout(const QString& note, qint64 pieces, const QString& gone, qint64 gonePieces) {
    auto remarks = remarksOf(note, pieces);
    const qint64 left = pieces - gonePieces;
    for (const Remark& taken : remarksOf(gone, gonePieces)) {
        const auto found = std::ranges::find(remarks, taken.text, &Remark::text);
        if (found != remarks.end()) found->pieces -= taken.pieces;
    }
    // A remark that the gone pieces didn't have can now count too many: "A" for 3, after one went
    // without it, still says 3 where 2 are left.
    for (Remark& remark : remarks)
        remark.pieces = std::min(remark.pieces, left);
    return textOf(remarks, left);
}

QString sentNote(const OrderLine& line, Thousandths quantity, std::optional<Instant> at) {
    // With no sendings the line's own note is all there is, and it is about sent pieces only when
    // none wait.
    if (line.sends.empty()) return unsentPieces(line) == 0 ? line.note : QString();
    const Told told = toldOf(line, at);
    if (remarkedPieces(line.product, quantity) >= told.pieces) return told.note;
    auto remarks = remarksOf(told.note, told.pieces);
    std::erase_if(remarks, [&](const Remark& remark) { return remark.pieces < told.pieces; });
    return textOf(remarks, told.pieces);
}

QString wholeNote(const OrderLine& line) {
    const qint64 unsent = unsentPieces(line);
    if (line.sends.empty() || unsent == 0) return line.note;
    const Told told = toldOf(line, {});
    return joinedNotes(told.note, told.pieces, line.note, unsent);
}

OrderLine withNoteAfter(const OrderLine& before, OrderLine now) {
    const qint64 had = unsentPieces(before), has = unsentPieces(now);
    if (has == 0) {
        if (!now.sends.empty()) now.note = toldOf(now, {}).note;
    } else if (had == 0) {
        // What went to the kitchen had its own remarks; who orders more is another guest.
        now.note.clear();
    } else {
        now.note = noteForPieces(now.note, had, has);
    }
    return now;
}

OrderLine withNotesOf(const OrderLine& a, const OrderLine& b, OrderLine sum) {
    // A part with nothing unsent adds no note below: its text tells of what was sent, and would
    // otherwise be said of the waiting pieces too.
    const qint64 own = unsentPieces(a), others = unsentPieces(b);
    if (own + others == 0 && !sum.sends.empty())
        sum.note = toldOf(sum, {}).note;
    else if (own + others > 0)
        sum.note = joinedNotes(own > 0 ? a.note : QString(), own, others > 0 ? b.note : QString(), others);
    return sum;
}

}  // namespace zeq
