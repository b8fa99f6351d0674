#include "app/kitchen/ui/counter/number_grid.h"

#include "app/core/dots.h"
#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr double corner = 18;
constexpr int mostColumns = 3;
constexpr double tileHeight = 112, gap = 10, leastWidth = 130;
/// Whoever waits longer is waited for too long.
constexpr qint64 patience = 10;

const TextStyle labelStyle{28, TextWeight::heavy, {}, 1.2, 0, true};
const TextStyle summaryStyle{13, TextWeight::regular, {}, 1.3};
const TextStyle endStyle{16, TextWeight::heavy, {}, 1.3, 0, true};

QString detailsOf(const OrderNumber& number) {
    return withDots({number.summary, number.takeAway ? u"авч явах"_s : QString()});
}

QString endOf(const OrderNumber& number) {
    return number.state == OrderNumberState::ready ? u"Олгох"_s
                                                   : QString::number(waitingMinutes(number, now())) + u'\'';
}

}  // namespace

qint64 waitingMinutes(const OrderNumber& number, Instant now) {
    return std::max<qint64>(0, std::chrono::floor<std::chrono::minutes>(now - number.createdAt).count());
}

NumberGrid::NumberGrid(const QString& key, std::function<void(const OrderNumber&)> take)
    : TileBoard(key), take_(std::move(take)), pulse_([this] { update(); }, 1) {
    setTiles(mostColumns, tileHeight, gap);
}

void NumberGrid::resizeEvent(QResizeEvent* event) {
    TileBoard::resizeEvent(event);
    setTiles(std::clamp(int(box().width() / leastWidth), 1, mostColumns), tileHeight, gap);
}

void NumberGrid::setNumbers(std::vector<OrderNumber> numbers, const std::set<QString>& fresh) {
    const bool isSame = std::ranges::equal(numbers, numbers_, {}, &OrderNumber::id, &OrderNumber::id);
    numbers_ = std::move(numbers);
    std::set<QString> pulsing;
    for (const OrderNumber& number : numbers_) {
        if (fresh.contains(number.id) && seen_.insert(number.id).second) pulsing.insert(number.id);
    }
    if (!pulsing.empty()) {
        pulsing_ = std::move(pulsing);
        pulse_.set(0);
        pulse_.to(1, {700, {0.165, 0.84, 0.44, 1.0}});
    }
    isSame ? update() : renew(false);
}

QString NumberGrid::keyOf(int index) const {
    return u"counter-number-"_s + number(index).id;
}

Part NumberGrid::part(int index) const {
    const OrderNumber& number = this->number(index);
    return {.key = keyOf(index),
            .name = number.label(),
            .value = detailsOf(number) + u' ' + endOf(number),
            .box = tileBox(index),
            .tip = number.summary};
}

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
    if (!isReady)
        endInk = waitingMinutes(number, now()) > patience ? canvas.look.theme->error : colours.warningText;
    canvas.text({inside.left(), inside.top(), inside.width() - endWidth - 8, line}, number.label(),
                withColour(labelStyle, isReady ? colours.successText : theme.ink), {.fit = TextFit::shrink});
    canvas.text({inside.right() - endWidth - 1, inside.top(), endWidth + 1, line}, end,
                withColour(endStyle, endInk), {.alignment = Qt::AlignRight | Qt::AlignVCenter});
    canvas.text(inside.adjusted(0, line + 4, 0, 0), detailsOf(number),
                withColour(summaryStyle, theme.inkMuted),
                {.alignment = Qt::AlignLeft | Qt::AlignTop, .lines = 2});
}

}  // namespace zeq
