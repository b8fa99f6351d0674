/*
 * Paints codes, measuring lines and colour dots, and builds the card and the sheet that hold such
 * content. The setters turn their input into ready data, such as modules or bars, and ask for a
 * repaint, so painting encodes nothing itself. Where new data also changes the wished size, the
 * setter reports that too. Wished sizes and painting share the same distances, so the two have to
 * change together.
 */
#include "app/kit/cards/code_cards.h"

#include "app/core/literals.h"
#include "app/kit/box.h"
#include "app/kit/label.h"

namespace zeq {

namespace {

constexpr QSizeF barsSize(272, 110);
constexpr double plateEdge = 12;
// The colour stays empty in both styles, as it depends on the surface: withColour() fills it in
// while painting.
const TextStyle captionStyle{22, TextWeight::heavy, {}, 1.3, 2, true};
const TextStyle guideStyle{11, TextWeight::strong, {}, 1.3, 0, true};

}  // namespace

QrCodeBox::QrCodeBox(const QString& key, double side, QWidget* parent) : Control(key, parent), side_(side) {
    setAccessibleName(u"QR"_s);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void QrCodeBox::setText(const QString& text) {
    modules_ = text.isEmpty() ? std::nullopt : qrModules(text);
    update();
}

void QrCodeBox::paint(Canvas& canvas, QRectF box) {
    canvas.fill(box, 0, Qt::white);
    if (!modules_) return;
    const double scale = canvas.look.scale;
    const int pixels = qRound(box.width() * scale);
    // Whole pixels per cell keep all modules equally wide. A box of 200 units at scale 1.5 has 300
    // pixels; 33 cells, quiet zones included, get 9 each, and the 3 pixels left over move the
    // corner in by 1.
    const int cell = std::max(1, pixels / (modules_->size + 2 * qrQuietZone));
    const int corner = (pixels - cell * (modules_->size + 2 * qrQuietZone)) / 2;
    // Undoes the canvas scale, so that paintQr() counts in device pixels. Whatever is drawn in
    // units has to come before this.
    canvas.painter.scale(1 / scale, 1 / scale);
    paintQr(canvas.painter, QPointF(corner, corner), *modules_, cell);
}

BarcodeView::BarcodeView(const QString& key, QWidget* parent) : Control(key, parent) {}

// Without bars the code itself becomes the caption. The wished size differs between the two cases,
// hence sizeChanged() and not just a repaint.
void BarcodeView::setCode(const QString& code) {
    bars_ = ean13Bars(code);
    caption_ = bars_ ? ean13Caption(bars_->digits) : code;
    setAccessibleName(caption_);
    sizeChanged();
    update();
}

QSizeF BarcodeView::wishedSize() const {
    const double text = lineHeight(captionStyle, look().textScale);
    if (!bars_) return {barsSize.width(), text};
    return {barsSize.width() + 2 * plateEdge, barsSize.height() + 8 + text + 2 * plateEdge};
}

void BarcodeView::paint(Canvas& canvas, QRectF box) {
    const double text = canvas.height(captionStyle);
    // Scanners read dark bars on white only.
    if (bars_) {
        const double width = std::min(barsSize.width(), box.width() - 2 * plateEdge);
        canvas.fill(box, 12, Qt::white);
        // Only top and bottom move in, so the caption too ends 12 above the plate's lower edge. At
        // the wished height the bars get their full 110; in a lower box they give way first, down
        // to 8.
        box.adjust(0, plateEdge, 0, -plateEdge);
        paintBars(canvas.painter,
                  {box.center().x() - width / 2, box.top(), width, std::max(8.0, box.height() - text - 8)},
                  *bars_, Qt::black);
    }
    // Without bars there is no plate below the text, so it takes the theme's ink; on the white
    // plate it stays black in every theme.
    canvas.text({box.left(), box.bottom() - text, box.width(), text}, caption_,
                withColour(captionStyle, bars_ ? QColor(Qt::black) : canvas.surface().ink),
                {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
}

BarcodeCard::BarcodeCard(const QString& key, const QString& title, const QString& empty, QWidget* parent)
    : KitCard(KitCardSize::small, key, parent),
      view_(new BarcodeView),
      empty_(new Label(empty, {.size = 13, .colour = &SurfaceTheme::inkMuted})) {
    auto* all = column(this);
    all->insets(20, 18)
        .add(new Label(title, {.size = 15, .weight = TextWeight::heavy}))
        .space(18)
        .add(view_)
        .add(empty_)
        .stretch();
    // Starts with the notice, so that it and the view don't both show before the first code.
    setCode({});
}

// One of the two shows at a time. A code that yields no bars still counts as a code and appears as
// text.
void BarcodeCard::setCode(const QString& code) {
    view_->setCode(code);
    setShown(view_, !code.isEmpty());
    setShown(empty_, code.isEmpty());
}

Surface* paperPreview(QWidget* paper) {
    auto* sheet = new Surface(QColor(Qt::white), 0);
    sheet->setOutline(QColor(0xD8D8D2));
    // The inset of 1 keeps the paper off the outline. The sheet has no parent yet, so the caller
    // has to place it.
    column(sheet)->insets(1).add(paper);
    sheet->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Maximum);
    return sheet;
}

DimensionGuide::DimensionGuide(const QString& key, Qt::Orientation direction, double length,
                               const QString& caption, QWidget* parent)
    : Control(key, parent), direction_(direction), length_(length), caption_(caption) {
    setAccessibleName(caption);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void DimensionGuide::set(double length, const QString& caption) {
    length_ = length;
    caption_ = caption;
    setAccessibleName(caption);
    updateGeometry();
    update();
}

// The caption affects only the side across the line. A vertical guide adds up 9 for the ticks, 4
// for the gap and the text: a caption 40.2 wide becomes 41 + 1, which makes 55.
QSizeF DimensionGuide::wishedSize() const {
    const double text = std::ceil(textWidth(caption_, guideStyle, look().textScale)) + 1;
    const double line = lineHeight(guideStyle, look().textScale);
    return direction_ == Qt::Vertical ? QSizeF(9 + 4 + text, length_) : QSizeF(length_, 9 + 2 + line);
}

void DimensionGuide::paint(Canvas& canvas, QRectF box) {
    const QColor colour = canvas.surface().inkMuted;
    QPainter& painter = canvas.painter;
    painter.setPen(QPen(colour, 1));
    const TextStyle style = withColour(guideStyle, colour);
    if (direction_ == Qt::Vertical) {
        // Lines of width 1 lie on half units to fill whole ones: the tick at 0.5 covers 0 to 1 and
        // stays inside the box. 4.5 is the middle of the ticks.
        painter.drawLine(QLineF(4.5, 0, 4.5, box.height()));
        painter.drawLine(QLineF(0, 0.5, 9, 0.5));
        painter.drawLine(QLineF(0, box.height() - 0.5, 9, box.height() - 0.5));
        canvas.text(box.adjusted(13, 0, 0, 0), caption_, style, {.fit = TextFit::shrink});
        return;
    }
    painter.drawLine(QLineF(0, 4.5, box.width(), 4.5));
    painter.drawLine(QLineF(0.5, 0, 0.5, 9));
    painter.drawLine(QLineF(box.width() - 0.5, 0, box.width() - 0.5, 9));
    canvas.text(box.adjusted(0, 11, 0, 0), caption_, style,
                {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
}

ColorDot::ColorDot(QColor colour, double side, const QString& key, QWidget* parent)
    : Control(key, parent), colour_(colour), side_(side) {
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void ColorDot::setSelected(bool selected) {
    selected_ = selected;
    stateChanged();
}

void ColorDot::paint(Canvas& canvas, QRectF box) {
    canvas.fill(box, 999, colour_);
    if (!selected_) return;
    // The check takes half the side: a dot of 28 loses 7 at each edge, which leaves 14.
    const QRectF mark = box.adjusted(side_ / 4, side_ / 4, -side_ / 4, -side_ / 4);
    // A light dot needs a dark check: grey 0xE0 has a lightness of 0.88 and gets the ink, grey
    // 0x80 with 0.50 gets white.
    canvas.icon(mark, KitIconName::check,
                colour_.lightnessF() > 0.72 ? canvas.surface().ink : QColor(Qt::white));
}

}  // namespace zeq
