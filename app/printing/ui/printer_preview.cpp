/*
 * Draws a sample of what the form would print and puts its measures beside it. show() makes the
 * sample paper, hands it to showLabel() or showRoll() for fit, outlines and lengths, and then
 * adjusts what both share: the height guide, the inset below, the title and the test badge. Paper
 * and guides use one scale, so their lengths agree.
 */
#include "app/printing/ui/printer_preview.h"

#include "app/core/literals.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/label.h"
#include "app/printing/ui/dimension_guide.h"
#include "app/printing/ui/paper_view.h"

namespace zeq {

namespace {

constexpr double unitsPerMillimetre = 4, gap = 8;

QString titleFor(PrinterRole role) {
    if (role == PrinterRole::kitchen) return u"Захиалгын цаас"_s;
    return role == PrinterRole::label ? u"Шошгоны харагдац"_s : u"Баримтын харагдац"_s;
}

// Sets both the drawn length and its text: 58 mm becomes 232 units.
void setLength(DimensionGuide* guide, int millimetres) {
    guide->set(millimetres * unitsPerMillimetre, u"%1 мм"_s.arg(millimetres));
}

}  // namespace

// The paper view gets a wished size of its own, so its wishedSize() needn't draw the paper to
// answer.
PrinterPreview::PrinterPreview()
    : KitCard(KitCardSize::small, u"printer-preview-panel"_s),
      title_(new Label({}, {.size = 15, .weight = TextWeight::heavy})),
      status_(kitBadge({})),
      paper_(new PaperView(u"hardware-preview"_s, PaperFit::actual, {320, 380})),
      width_(new DimensionGuide(u"hardware-width"_s, Qt::Horizontal, 320, {})),
      height_(new DimensionGuide(u"hardware-height"_s, Qt::Vertical, 120, {})) {
    auto* head = row();
    head->gap(12).add(title_, 1).add(status_);
    auto* scroll = new ScrollBox(paper_);
    scroll->takeRest();
    scroll->keepGutter();
    auto* stock = row();
    stock->gap(gap).add(scroll, 1).add(height_, 0, Qt::AlignVCenter);
    below_ = column();
    below_->add(width_, 0, Qt::AlignHCenter);
    column(this)->insets(18).gap(12).add(head).add(stock, 1).add(below_);
}

void PrinterPreview::show(const PrinterForm& form, const SampleShop& shop,
                          const std::optional<DeviceTest>& test) {
    const Paper paper = samplePaper(form, shop, now());
    const bool isLabel = form.role == PrinterRole::label;
    isLabel ? showLabel(form, paper) : showRoll(form.roll, paper);
    // A roll has no fixed height to measure, so only labels show this guide. The inset below has
    // to make up for its width and the gap, or the width guide would be centred on more than the
    // paper.
    setShown(height_, isLabel);
    // Below the paper, which gives way to what stands beside it.
    const double beside = isLabel ? gap + lookOf(this).units(double(height_->sizeHint().width())) : 0;
    below_->insets(0, 0, ScrollBox::gutter + beside, 0);
    title_->setText(titleFor(form.role));
    const TestBadge badge = testBadge(test);
    status_->setText(badge.text, badge.tone);
}

void PrinterPreview::showLabel(const PrinterForm& form, const Paper& paper) {
    std::vector<QSizeF> others;
    for (const auto& size : namesOf<LabelSize>()) {
        // The chosen size is the paper itself, so only the others become outlines.
        if (size.value != form.label)
            others.push_back(QSizeF(widthOf(size.value), heightOf(size.value)) * unitsPerMillimetre);
    }
    paper_->setFit(PaperFit::whole);
    // Offsets count half millimetres, hence the division: an offset of 3 shifts the paper by 3 * 4
    // / 2 = 6 units.
    paper_->setPaper(paper, std::move(others), QPointF(form.offsetX, form.offsetY) * unitsPerMillimetre / 2);
    setLength(width_, widthOf(form.label));
    setLength(height_, heightOf(form.label));
}

void PrinterPreview::showRoll(const PaperRoll& roll, const Paper& paper) {
    // The width that isn't chosen stands behind as an outline. It passes 0 for its height, as only
    // the widths are compared.
    const PaperRoll other{roll.width == PaperWidth::mm80 ? PaperWidth::mm58 : PaperWidth::mm80};
    paper_->setFit(PaperFit::actual);
    paper_->setPaper(paper, {QSizeF(other.units(), 0)});
    setLength(width_, roll.millimetres());
}

}  // namespace zeq
