/*
 * Paints one card from a View: shadows and body first, then the mark's tile, the two texts, the
 * switch or the bar, and the buttons, so later parts lie on top of earlier ones. drawCard takes
 * the places from layoutZones and hands them to the helpers, which keep nothing between calls and
 * draw through the Canvas alone. Their numbers are logical pixels; the scale goes no further than
 * the Canvas.
 */
#include "launcher/card/card_painter.h"

#include <QPainterPath>
#include <algorithm>

#include "app/core/literals.h"
#include "app/kit/brand/brand_art.h"
#include "launcher/card/card_canvas.h"

namespace zeq::cardwin {

namespace {

// Runs from accentLight at the left, or the top left, to accentDeep. On the tile of 76 by 76 the
// side is 76, so the diagonal ends in the far corner; a box of 100 by 20 would get 60 and keep its
// bands at 45 degrees.
QLinearGradient violet(const QRectF& box, bool diagonal) {
    // The corners' diagonal of a box that isn't square would tilt the bands of colour.
    const qreal side = (box.width() + box.height()) / 2;
    QLinearGradient gradient(box.topLeft(), diagonal ? box.topLeft() + QPointF(side, side) : box.topRight());
    gradient.setColorAt(0, accentLight);
    gradient.setColorAt(1, accentDeep);
    return gradient;
}

void sign(Canvas& canvas, const QRectF& box) {
    const qreal scale = box.height() / brandSymbolHeight;
    QTransform place = QTransform::fromTranslate(box.center().x(), box.center().y());
    // The last call works first: the symbol's centre goes to the origin, is scaled there, and only
    // then moves to the middle of the box. Scaling before centring would shift the symbol by a
    // part of its offset.
    place.scale(scale, scale).translate(-brandSymbolCentre.x(), -brandSymbolCentre.y());
    canvas.fill(place.map(brandSymbolHalfA()), Qt::white);
    canvas.fill(place.map(brandSymbolHalfB()), Qt::white);
}

void tile(Canvas& canvas, const QRectF& box, Mark mark) {
    constexpr qreal radius = 22;
    const bool isViolet = mark == Mark::logo || mark == Mark::success;
    const QColor colour = mark == Mark::error ? danger : QColor(0xf4b04a);
    canvas.shadow(isViolet              ? accentDeep
                  : mark == Mark::error ? danger
                                        : QColor(0xe9a23b),
                  box, radius, 6, 22, 0.22);
    canvas.round(box, radius, isViolet ? QBrush(violet(box, true)) : QBrush(colour));

    if (mark == Mark::logo) return sign(canvas, box.adjusted(15, 15, -15, -15));
    // The points below lie in a field of 44 by 44 whose middle, 22 and 22, is the middle of the
    // tile.
    const QPointF icon = box.center() - QPointF(22, 22);
    if (mark == Mark::success) {
        return canvas.stroke(QPolygonF{{11, 23}, {19, 31}, {34, 14}}.translated(icon), Qt::white, 5);
    }
    const QColor signal = mark == Mark::error ? QColor(Qt::white) : ink;
    canvas.stroke(QPolygonF{{22, 10}, {22, 25}}.translated(icon), signal, 5.5);
    // The dot begins at 33.5 − 3.4 = 30.1, so a gap remains below the line, which ends by 27.75
    // even with a round cap.
    canvas.stroke(QPolygonF{{22, 33.5}}.translated(icon), signal, 6.8);
}

void bin(Canvas& canvas, QPointF corner, qreal size) {
    // The points stand on a grid of 20 by 20. The pen is scaled along with them, so the lines keep
    // their proportion: at size 19 a unit is 0.95 and the pen about 1.8.
    const qreal unit = size / 20;
    const std::initializer_list<QPolygonF> lines = {
        {{3.5, 5.5}, {16.5, 5.5}},
        {{8, 5.5}, {8, 3.6}, {12, 3.6}, {12, 5.5}},
        {{5.2, 5.5},
         {5.9, 15.7},
         {6.3, 16.6},
         {7.2, 17},
         {12.8, 17},
         {13.7, 16.6},
         {14.1, 15.7},
         {14.8, 5.5}},
        {{8.4, 9}, {8.4, 14}},
        {{11.6, 9}, {11.6, 14}},
    };
    const QTransform place = QTransform::fromTranslate(corner.x(), corner.y()).scale(unit, unit);
    for (const QPolygonF& line : lines)
        canvas.stroke(place.map(line), danger, 1.9 * unit);
}

void switchRow(Canvas& canvas, const QRectF& band, const Check& check) {
    const QColor shade(0x281e6b);
    canvas.shadow(shade, band, 18, 3, 10, 0.07);
    canvas.round(band, 18, QColor(0xfaf9fd));
    const QRectF track(band.right() - 16 - 46, band.center().y() - 14, 46, 28);
    canvas.round(track, 14, QColor(check.on ? 0x7b6bf4 : 0xd6d2e6));
    // The knob is 22 wide and stays 3 from the track's end on either side, hence 25 from the
    // right. With the band from 60 to 384 the track runs from 322 to 368, and the knob from 343
    // when on, from 325 when off.
    const QRectF knob(check.on ? track.right() - 25 : track.left() + 3, track.top() + 3, 22, 22);
    canvas.shadow(shade, knob, 11, 2, 5, 0.2);
    canvas.round(knob, 11, Qt::white);
    canvas.text(QRectF(QPointF(band.left() + 18, band.top()), QPointF(track.left() - 8, band.bottom())),
                check.label, {15, 700}, ink, Qt::AlignLeft);
}

void bar(Canvas& canvas, const QRectF& band, const View& view) {
    // Both the fill and the figure use the clamped value, so neither leaves the track nor shows
    // more than 100%.
    const int percent = std::clamp(view.percent, 0, 100);
    const QRectF track(band.left(), band.bottom() - 20, band.width(), 14);
    canvas.round(track, 7, QColor(0xe9e6f3));
    if (percent > 0) {
        QRectF done = track;
        // Below 14, the track's height, the two round ends of radius 7 would not fit. On a track
        // of 324, 4% would be 12.96 and becomes 14, while 5% is 16.2 and stays; 0% draws no fill.
        done.setWidth(std::max(percent * track.width() / 100, 14.0));
        canvas.round(done, 7, view.barFailed ? QBrush(danger) : QBrush(violet(done, false)));
    }
    const QRectF texts(track.left(), track.top() - 30, track.width(), 20);
    const QString figure = u"%1%"_s.arg(percent);
    // The figure is measured in the font it is drawn in, and the label gets the rest less 8, so a
    // long label is shortened before it runs into the figure.
    canvas.text(texts.adjusted(0, 0, -canvas.measure(figure, {14.5, 800}) - 8, 0), view.barLabel, {14.5, 700},
                inkMuted, Qt::AlignLeft);
    canvas.text(texts, figure, {14.5, 800}, ink, Qt::AlignRight);
}

void button(Canvas& canvas, const QRectF& box, const Button& button) {
    struct Look {
        QColor fill, ink, hintInk;
        int weight;
        QString hint;
    };
    // Indexed by Kind, so the rows must keep the order of the enum. The hints follow the kind
    // alone, while the window lets Enter press the last button; a primary button therefore belongs
    // at the end of the list. The last row has no hint because Enter doesn't press a danger
    // button.
    static const Look looks[] = {{0xe9e6f3, ink, 0x878496, 700, u"Esc"_s},
                                 {accentDeep, Qt::white, 0xb6b0e7, 800, u"Enter"_s},
                                 {0xfbe3e5, 0xc0323c, {}, 800, {}}};
    constexpr Canvas::Font hintFont{11, 700};
    const Look& look = looks[int(button.kind)];
    const Canvas::Font font{16, look.weight};
    const bool isPrimary = button.kind == Kind::primary;
    if (isPrimary) canvas.shadow(accentDeep, box, 14, 4, 12, 0.2);
    canvas.round(box, 14, isPrimary ? QBrush(violet(box, false)) : QBrush(look.fill));

    // 19 for the bin and 9 between it and the label.
    const qreal iconWidth = button.kind == Kind::danger ? 28 : 0;
    const qreal hintWidth = look.hint.isEmpty() ? 0 : 9 + canvas.measure(look.hint, hintFont);
    // Icon, label and hint are centred as one group. Only the label gives way when they are too
    // wide together, and 16 stay free, 8 at either side.
    const qreal labelWidth =
        std::min(canvas.measure(button.label, font), box.width() - iconWidth - hintWidth - 16);
    qreal x = box.center().x() - (labelWidth + iconWidth + hintWidth) / 2;
    if (iconWidth > 0) bin(canvas, {x, box.center().y() - 9.5}, 19);
    x += iconWidth;
    canvas.text({x, box.top(), labelWidth + 2, box.height()}, button.label, font, look.ink, Qt::AlignLeft);
    if (hintWidth > 0) {
        canvas.text({x + labelWidth + 9, box.top() + 1, hintWidth, box.height()}, look.hint, hintFont,
                    look.hintInk, Qt::AlignLeft);
    }
}

}  // namespace

void drawCard(QPainter& painter, qreal scale, const View& view) {
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    Canvas canvas(painter, scale);
    const Zones zones = layoutZones(view);
    const QRectF& card = Zones::card;
    const QColor shade(0x160f45);
    canvas.shadow(shade, card, 30, 14, 44, 0.22);
    canvas.shadow(shade, card, 30, 2, 6, 0.08);
    canvas.round(card, 30, QColor(0xf1eff8));

    // Tile, title and line are 153 high together: the tile takes 76, the title starts at 96, the
    // line at 133 and is 20 high. With buttons but no band the body goes from 52 to 308, its
    // centre is 180, and the tile starts at 103.5.
    const qreal top = zones.body.center().y() - 153 / 2.0;
    tile(canvas, {card.center().x() - 38, top, 76, 76}, view.mark);
    const QRectF title(card.left() + 14, top + 96, card.width() - 28, 31);
    canvas.text(title, view.title, {23, 800}, ink, Qt::AlignHCenter);
    canvas.text({title.left(), top + 133, title.width(), 20}, view.line, {14.5, 600}, inkMuted,
                Qt::AlignHCenter);

    if (view.check) {
        switchRow(canvas, zones.band, *view.check);
    } else if (view.bar) {
        bar(canvas, zones.band, view);
    }
    // layoutZones gives one box for each button in the same order, so one index serves both lists.
    for (qsizetype i = 0; i < view.buttons.size(); ++i)
        button(canvas, zones.buttons[i], view.buttons[i]);
}

}  // namespace zeq::cardwin
