/*
 * Lays out the parts of a record's form: titled sections in a column, rows of fields that wrap,
 * and a footer with its buttons. The body limits its own width on each resize, while the footer
 * measures its buttons and switches between one line and a stack.
 */
#include "app/kit/forms/inspector_form.h"

#include "app/kit/layout/narrow.h"
#include "app/kit/layout/tile_grid.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

constexpr double widestForm = 720;
constexpr double leastRow = 456;
constexpr double besideGap = 24;
constexpr double belowGap = 12;

}  // namespace

InspectorSection::InspectorSection(const QString& title, const QString& description, QWidget* parent)
    : QWidget(parent), fields_(column()) {
    auto* texts = column();
    texts->insets(4, 0).gap(4);
    texts->add(paragraph(title, {.size = 14, .weight = TextWeight::bold, .colour = &AppColors::mutedText}));
    if (!description.isEmpty())
        texts->add(paragraph(description, {.size = 13, .colour = &AppColors::mutedText}));
    fields_->gap(belowGap);
    column(this)->add(texts).space(8).add(fields_);
}

InspectorSection& InspectorSection::add(QWidget* field) {
    fields_->add(field);
    return *this;
}

InspectorBody::InspectorBody(QWidget* parent) : QWidget(parent), sections_(column(this)) {
    // For the shadow of the last card.
    sections_->insets(0, 0, 0, 10);
}

InspectorBody& InspectorBody::add(QWidget* section) {
    // The gap goes only between sections, never above the first.
    if (sections_->count() > 0) sections_->space(16);
    sections_->add(section);
    return *this;
}

void InspectorBody::setWide(bool wide) {
    isWide_ = wide;
    // The handler ignores its event, so null is fine and the new limit applies at once.
    resizeEvent(nullptr);
}

void InspectorBody::resizeEvent(QResizeEvent*) {
    // 1e5 is wider than any real window, so it works as no limit.
    keepNarrow(this, isWide_ ? 1e5 : widestForm);
}

KitFieldRow::KitFieldRow(const std::vector<QWidget*>& fields, QWidget* parent) : QWidget(parent) {
    const int count = static_cast<int>(fields.size());
    // Chosen so that all the columns fit from a width of 456 on, whatever their count: two get 216
    // each (216 * 2 + 24), three get 136 (136 * 3 + 48).
    auto* row = new TileGrid({.leastWidth = (leastRow + besideGap) / count - besideGap,
                              .mostColumns = count,
                              .gap = besideGap,
                              .rowGap = belowGap,
                              .equalHeights = false,
                              .areFields = true},
                             this);
    for (QWidget* field : fields)
        row->addWidget(field);
    QSizePolicy policy(QSizePolicy::Preferred, QSizePolicy::Minimum);
    policy.setHeightForWidth(true);
    setSizePolicy(policy);
}

// The height depends on the width through wrapping, so the hint gives the height that belongs to
// the widest form.
QSize KitFieldRow::sizeHint() const {
    const int width = lookOf(this).px(widestForm);
    return {width, heightForWidth(width)};
}

InspectorFooter::InspectorFooter(const Buttons& buttons, QWidget* parent)
    : QWidget(parent),
      all_(row(this)),
      others_(row()),
      cancel_(new KitButton(buttons.cancelKey, buttons.cancelLabel, KitButtonTone::secondary)),
      save_(new KitButton(buttons.saveKey, buttons.saveLabel)) {
    // One of them may say below it why it can't be pressed.
    others_->gap(16).stretch().add(cancel_, 0, Qt::AlignTop);
    all_->gap(16).add(others_, 1).add(save_, 0, Qt::AlignTop);
    setShown(save_, !buttons.saveLabel.isEmpty());
    whenReshaped(this, [this] { arrange(); });
}

void InspectorFooter::setLeading(QWidget* widget) {
    // Index 0 is before the stretch, which keeps the widget at the left and pushes cancel to the
    // right.
    others_->insertWidget(0, widget, 0, Qt::AlignTop);
}

// A note beside a button comes and goes.
bool InspectorFooter::event(QEvent* event) {
    // A child that changes its size or visibility posts this request without the footer being
    // resized, so the resize hook alone would miss it.
    if (event->type() == QEvent::LayoutRequest) arrange();
    return QWidget::event(event);
}

void InspectorFooter::arrange() {
    const int gap = lookOf(this).px(16);
    // Each button adds its width and a gap, so a hidden save button starts at minus one gap:
    // cancel of 100 with a gap of 16 gives 100. With a save button of 120 it is 236, and a footer
    // of 230 stacks. Size hints don't depend on the direction, so the result doesn't flip back and
    // forth.
    int needed = save_->isHidden() ? -gap : save_->sizeHint().width();
    for (int i = 0; i < others_->count(); ++i) {
        const QWidget* button = others_->itemAt(i)->widget();
        // The stretch item has no widget. isHidden() is asked rather than isVisible(), which is
        // false for everything until the window shows.
        if (button && !button->isHidden()) needed += button->sizeHint().width() + gap;
    }
    const bool isTall = needed > width();
    // Save was added last, so bottom to top puts it above the others.
    all_->setDirection(isTall ? QBoxLayout::BottomToTop : QBoxLayout::LeftToRight);
    // In a stack the widgets share the full width and the stretch item gets none.
    for (int i = 0; i < others_->count(); ++i)
        others_->setStretch(i, isTall && others_->itemAt(i)->widget() ? 1 : 0);
}

}  // namespace zeq
