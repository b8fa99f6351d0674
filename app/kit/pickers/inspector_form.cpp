/*
 * Lays out an editing form: titled sections below one another, rows of fields that share a line
 * when there is room, and a footer whose buttons stack when they don't fit. KitFieldRow has no
 * QLayout; places() computes the rectangles, and both heightForWidth() and arrange() use them, so
 * the reported height and the placing agree.
 */
#include "app/kit/pickers/inspector_form.h"

#include <QEvent>

#include "app/kit/label.h"
#include "app/kit/pickers/narrow.h"

namespace zeq {

namespace {

constexpr double widestForm = 720;
constexpr double leastRow = 456;
constexpr double besideGap = 24;
constexpr double belowGap = 12;

int heightAt(const QWidget* widget, int width) {
    return widget->hasHeightForWidth() ? widget->heightForWidth(width) : widget->sizeHint().height();
}

}  // namespace

InspectorSection::InspectorSection(const QString& title, const QString& description, QWidget* parent)
    : QWidget(parent), fields_(column()) {
    auto* texts = column();
    texts->insets(4, 0).gap(4);
    texts->add(new Label(title, {.size = 14, .weight = TextWeight::bold, .colour = &AppColors::mutedText}));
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
    if (sections_->count() > 0) sections_->space(16);
    sections_->add(section);
    return *this;
}

void InspectorBody::setWide(bool wide) {
    isWide_ = wide;
    // resizeEvent() doesn't read its argument, so null will do; without the call the new limit
    // would wait for the next resize.
    resizeEvent(nullptr);
}

void InspectorBody::resizeEvent(QResizeEvent*) {
    keepNarrow(this, isWide_ ? 1e5 : widestForm);
}

KitFieldRow::KitFieldRow(std::vector<QWidget*> fields, QWidget* parent)
    : QWidget(parent), fields_(std::move(fields)) {
    for (QWidget* field : fields_) {
        // setParent() hides a widget, so each has to be shown again.
        field->setParent(this);
        field->show();
    }
    QSizePolicy policy(QSizePolicy::Preferred, QSizePolicy::Minimum);
    // Tells a parent layout to ask heightForWidth(); a row that wraps needs more height than a
    // wide one.
    policy.setHeightForWidth(true);
    setSizePolicy(policy);
}

bool KitFieldRow::isSideBySide(int width) const {
    const Look& look = lookOf(this);
    return look.units(width) >= leastRow && look.textScale <= 1.4;
}

std::vector<QRect> KitFieldRow::places(int width) const {
    const Look& look = lookOf(this);
    const int count = static_cast<int>(fields_.size());
    const bool beside = isSideBySide(width);
    // In a tall window two names have room side by side; of three the first stands above the others.
    const int most = !beside ? 1 : look.layout() == ScreenLayout::tall ? 2 : std::max(1, count);
    const int gap = look.px(besideGap);
    std::vector<QRect> places;
    int top = 0;
    for (int first = 0; first < count;) {
        // An incomplete row comes first: three fields with room for two give one alone, then a
        // pair; four give two pairs. Each row divides the width for itself: 500 pixels with a gap
        // of 24 give a pair 238 each. The rectangles keep the order of fields_, on which arrange()
        // relies.
        const int odd = first == 0 ? count % most : 0;
        const int end = first + (odd > 0 ? odd : most);
        const int share = (width - (end - first - 1) * gap) / (end - first);
        int high = 0;
        for (int left = 0; first < end; ++first, left += share + gap) {
            const int height = heightAt(fields_[static_cast<size_t>(first)], share);
            places.emplace_back(left, top, share, height);
            high = std::max(high, height);
        }
        top += high + look.px(belowGap);
    }
    return places;
}

int KitFieldRow::heightForWidth(int width) const {
    int height = 0;
    // QRect::bottom() is top + height - 1, hence the 1 that is added.
    for (const QRect& place : places(width))
        height = std::max(height, place.bottom() + 1);
    return height;
}

QSize KitFieldRow::sizeHint() const {
    const int width = lookOf(this).px(widestForm);
    return {width, heightForWidth(width)};
}

QSize KitFieldRow::minimumSizeHint() const {
    int width = 0;
    int height = 0;
    for (const QWidget* field : fields_) {
        width = std::max(width, field->minimumSizeHint().width());
        height = std::max(height, field->minimumSizeHint().height());
    }
    return {width, height};
}

void KitFieldRow::arrange() {
    const auto places = this->places(width());
    for (size_t i = 0; i < fields_.size(); ++i)
        fields_[i]->setGeometry(places[i]);
}

void KitFieldRow::resizeEvent(QResizeEvent*) {
    arrange();
}

bool KitFieldRow::event(QEvent* event) {
    if (event->type() == QEvent::LayoutRequest || event->type() == lookChangeEvent()) {
        // Without a QLayout the row has to handle these itself: the parent learns of the new
        // height, and the fields are placed at once, since an unchanged size brings no resize
        // event.
        updateGeometry();
        arrange();
    }
    return QWidget::event(event);
}

InspectorFooter::InspectorFooter(const Buttons& buttons, QWidget* parent)
    : QWidget(parent),
      all_(row(this)),
      cancel_(new KitButton(buttons.cancelKey, buttons.cancelLabel, KitButtonTone::secondary)),
      save_(new KitButton(buttons.saveKey, buttons.saveLabel)) {
    all_->gap(16).stretch().add(cancel_).add(save_);
    setShown(save_, !buttons.saveLabel.isEmpty());
}

void InspectorFooter::setLeading(QWidget* widget) {
    // In front of the stretch, so it stands at the left, or lowest when the buttons are stacked.
    all_->insertWidget(0, widget);
}

void InspectorFooter::resizeEvent(QResizeEvent*) {
    // Starts one gap below zero, as there is one gap less than buttons: widths of 120 and 140 with
    // gaps of 16 give -16 + 136 + 156 = 276. isHidden() is asked because isVisible() is false
    // until the window is shown.
    int needed = -lookOf(this).px(16);
    for (int i = 0; i < all_->count(); ++i) {
        const QWidget* button = all_->itemAt(i)->widget();
        if (button && !button->isHidden()) needed += button->sizeHint().width() + lookOf(this).px(16);
    }
    all_->setDirection(needed > width() ? QBoxLayout::BottomToTop : QBoxLayout::LeftToRight);
}

}  // namespace zeq
