/*
 * Shows a product's code on a card: as bars on a white plate when it is an EAN-13, otherwise as
 * plain text, and with a substitute text when there is no code. `BarcodeCard` passes the code on
 * and shows one of its two children. `BarcodeView` keeps the bars if there are any, and both its
 * size and its painting depend on that.
 */
#include "app/catalog/ui/barcode_card.h"

#include "app/codes/codes.h"
#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

constexpr QSizeF barsSize(272, 110);
constexpr double plateEdge = 12;
const TextStyle captionStyle{22, TextWeight::heavy, {}, 1.3, 2, true};

}  // namespace

/// A product's code as bars with its digits, or as a text when it is no EAN-13.
class BarcodeView : public Control {
  public:
    void setCode(const QString& code) {
        // Set before the caption, which takes its digits from the bars.
        bars_ = ean13Bars(code);
        if (change(caption_, bars_ ? ean13Caption(bars_->digits) : code)) setAccessibleName(caption_);
    }
    QAccessible::Role accessibleRole() const override { return QAccessible::Graphic; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override { return {120, wishedSize().height() / 2}; }

  private:
    QString caption_;
    std::optional<Ean13Bars> bars_;
};

QSizeF BarcodeView::wishedSize() const {
    const double text = lineHeight(captionStyle, look().textScale);
    if (!bars_) return {barsSize.width(), text};
    // With bars: 272 + 2 * 12 = 296 wide, and 110 + 8 + 24 = 142 high plus the line of digits. The
    // 8 is the gap between bars and digits.
    return {barsSize.width() + 2 * plateEdge, barsSize.height() + 8 + text + 2 * plateEdge};
}

void BarcodeView::paint(Canvas& canvas, QRectF box) {
    const double text = canvas.height(captionStyle);
    // Scanners read dark bars on white only.
    if (bars_) {
        // In a narrow box the bars shrink and the white edge stays: a width of 120 leaves them 96.
        const double width = std::min(barsSize.width(), box.width() - 2 * plateEdge);
        canvas.fill(box, 12, Qt::white);
        // Only top and bottom move in, as the width above allows for the sides already. The
        // caption below uses the same box, so it stays on the plate.
        box.adjust(0, plateEdge, 0, -plateEdge);
        paintBars(canvas.painter,
                  {box.center().x() - width / 2, box.top(), width, std::max(8.0, box.height() - text - 8)},
                  *bars_, Qt::black);
    }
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
    // Starts without a code, so the view and the substitute text never show together.
    setCode({});
}

void BarcodeCard::setCode(const QString& code) {
    view_->setCode(code);
    setShown(view_, !code.isEmpty());
    setShown(empty_, code.isEmpty());
}

}  // namespace zeq
