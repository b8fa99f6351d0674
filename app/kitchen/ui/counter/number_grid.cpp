/*
 * Draws order numbers as tiles and finds which one a press means. When setNumbers() changes which
 * orders stand where, the old places are kept for half a second: partAt() resolves presses by
 * them, and settle() drops them once no finger is down. Numbers that are ready for the first time
 * get one pulse. NumberRoom holds the arithmetic of the tiles, so that a caller can tell
 * beforehand how many fit.
 */
#include "app/kitchen/ui/counter/number_grid.h"

#include "app/core/dots.h"
#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr double corner = 18;
constexpr int mostColumns = 3;
// The tiles are laid out with these sizes and NumberRoom::of counts with them too, so a change
// here keeps both in step.
constexpr double tileHeight = 112, gap = 10, leastWidth = 130, edges = 12;
/// Nobody sees and presses faster.
constexpr auto reaction = 500ms;
/// Whoever waits longer is waited for too long.
constexpr qint64 patience = 10;

const TextStyle labelStyle{28, TextWeight::heavy, {}, 1.2, 0, true};
const TextStyle summaryStyle{13, TextWeight::regular, {}, 1.3};
const TextStyle endStyle{16, TextWeight::heavy, {}, 1.3, 0, true};

// Built from the order's id, not its place, so a key still finds its order after the tiles have
// moved.
QString keyOfNumber(const OrderNumber& number) {
    return u"counter-number-"_s + number.id;
}

QString detailsOf(const OrderNumber& number) {
    return withDots({number.summary, number.takeAway ? u"авч явах"_s : QString()});
}

QString endOf(const OrderNumber& number) {
    return number.state == OrderNumberState::ready ? u"Олгох"_s
                                                   : QString::number(waitingMinutes(number, now())) + u'\'';
}

}  // namespace

// Only full minutes count: 10 min 59 s is 10. A creation time ahead of this clock would give a
// negative result and is shown as 0.
qint64 waitingMinutes(const OrderNumber& number, Instant now) {
    return std::max<qint64>(0, std::chrono::floor<std::chrono::minutes>(now - number.createdAt).count());
}

// The pulse starts at its end value, so nothing pulses at first. The column count is provisional
// until resizeEvent() knows the width.
NumberGrid::NumberGrid(const QString& key, std::function<void(const OrderNumber&)> take)
    : TileBoard(key), take_(std::move(take)), pulse_([this] { update(); }, 1) {
    setTiles(mostColumns, tileHeight, gap);
}

// A width of 250 holds one column, 400 holds three, and more never gives a fourth. One gap is
// added to the height because n rows have only n - 1 gaps: three rows need 3 * 112 + 2 * 10 + 12 =
// 368, and 367 gives two. A place without height gives 0 rows.
NumberRoom NumberRoom::of(QSizeF place) {
    return {std::clamp(int(place.width() / leastWidth), 1, mostColumns),
            std::max(0, int((place.height() - edges + gap) / (tileHeight + gap)))};
}

void NumberGrid::resizeEvent(QResizeEvent* event) {
    TileBoard::resizeEvent(event);
    setTiles(NumberRoom::of(box().size()).columns, tileHeight, gap);
}

// If A, B has just become C, A, B, a press on the first tile still means A and returns its present
// index, 1. Where no old tile stood, the present layout decides.
int NumberGrid::partAt(QPointF place) const {
    for (int i = 0; i < before_.size(); ++i) {
        if (tileBox(i).contains(place)) return partWithKey(before_[i]);
    }
    return TileBoard::partAt(place);
}

// A finger that is down finds what it pressed.
void NumberGrid::settle() {
    // While a part is held the old places stay and the alarm is set again; clearing them now could
    // make the release land on another order.
    if (heldPart() >= 0) return settling_.set(reaction, [this] { settle(); });
    before_.clear();
}

void NumberGrid::setUnprinted(const QStringList& labels) {
    if (std::exchange(unprinted_, labels) != labels) update();
}

void NumberGrid::setNumbers(std::vector<OrderNumber> numbers, const std::set<QString>& fresh) {
    // Only ids and their order are compared. A changed state or summary moves no tile, so it is
    // stored and repainted without keeping old places.
    const bool isSame = std::ranges::equal(numbers, numbers_, {}, &OrderNumber::id, &OrderNumber::id);
    if (!isSame) {
        before_.clear();
        for (const OrderNumber& number : numbers_)
            before_ << keyOfNumber(number);
        settling_.set(reaction, [this] { settle(); });
    }
    numbers_ = std::move(numbers);
    std::set<QString> pulsing;
    for (const OrderNumber& number : numbers_) {
        // An id enters seen_ only when it is fresh, and the insertion succeeds once, so later
        // calls with the same set start no second pulse in this grid.
        if (fresh.contains(number.id) && seen_.insert(number.id).second) pulsing.insert(number.id);
    }
    // With nothing new, a pulse that is under way runs on undisturbed.
    if (!pulsing.empty()) {
        pulsing_ = std::move(pulsing);
        pulse_.set(0);
        pulse_.to(1, {700, {0.165, 0.84, 0.44, 1.0}});
    }
    isSame ? update() : renew(false);
}

QString NumberGrid::keyOf(int index) const {
    return keyOfNumber(number(index));
}

Part NumberGrid::part(int index) const {
    const OrderNumber& number = this->number(index);
    return {.key = keyOf(index),
            .name = number.label(),
            .value = detailsOf(number) + u' ' + endOf(number),
            .box = tileBox(index),
            .tip = number.summary};
}

// The copy is needed because the callback writes to the host, which may lead to setNumbers()
// replacing the list while the callback still reads its number.
void NumberGrid::take(int index) {
    take_(OrderNumber(number(index)));
}

void NumberGrid::paintTile(Canvas& canvas, int index, QRectF box, double touched) const {
    const OrderNumber& number = this->number(index);
    const SurfaceTheme& theme = canvas.surface();
    const AppColors& colours = canvas.colours();
    const bool isReady = number.state == OrderNumberState::ready;
    if (isReady && touched <= 0) canvas.fill(box, corner, colours.successSoft);
    if (isReady) canvas.ring(box, corner, withOpacity(theme.successSolid, 0.5), 1.5);
    // The ring grows as it fades: halfway it stands 5 units outside the tile at an opacity of
    // 0.275, and at the end it is gone.
    if (pulse_.isMoving() && pulsing_.contains(number.id)) {
        const double grown = 10 * pulse_.value();
        canvas.ring(box.adjusted(-grown, -grown, grown, grown), corner + grown,
                    withOpacity(theme.successSolid, 0.55 * (1 - pulse_.value())), 2);
    }
    const QRectF inside = box.adjusted(12, 8, -12, -8);
    const double line = canvas.height(labelStyle);
    const QString end = endOf(number);
    const double endWidth = canvas.width(end, endStyle);
    QColor endInk = colours.successText;
    // Ten full minutes still have the warning colour; the error colour begins at eleven.
    if (!isReady)
        endInk = waitingMinutes(number, now()) > patience ? canvas.look.theme->error : colours.warningText;
    canvas.text({inside.left(), inside.top(), inside.width() - endWidth - 8, line}, number.label(),
                withColour(labelStyle, isReady ? colours.successText : theme.ink), {.fit = TextFit::shrink});
    canvas.text({inside.right() - endWidth - 1, inside.top(), endWidth + 1, line}, end,
                withColour(endStyle, endInk), {.alignment = Qt::AlignRight | Qt::AlignVCenter});
    // The notice about the missing ticket takes one line and the details then get one instead of
    // two, so the text needs the same height either way.
    QRectF details = inside.adjusted(0, line + 4, 0, 0);
    const bool isUnprinted = unprinted_.contains(number.label());
    if (isUnprinted) {
        canvas.text({details.topLeft(), QSizeF(details.width(), canvas.height(summaryStyle))},
                    u"Хэвлэгдээгүй"_s, withBoldWeight(withColour(summaryStyle, canvas.look.theme->error)));
        details.setTop(details.top() + canvas.height(summaryStyle));
    }
    canvas.text(details, detailsOf(number), withColour(summaryStyle, theme.inkMuted),
                {.alignment = Qt::AlignLeft | Qt::AlignTop, .lines = isUnprinted ? 1 : 2});
}

}  // namespace zeq
