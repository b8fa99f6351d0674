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
    resizeEvent(nullptr);
}

void InspectorBody::resizeEvent(QResizeEvent*) {
    keepNarrow(this, isWide_ ? 1e5 : widestForm);
}

KitFieldRow::KitFieldRow(std::vector<QWidget*> fields, QWidget* parent)
    : QWidget(parent), fields_(std::move(fields)) {
    for (QWidget* field : fields_) {
        field->setParent(this);
        field->show();
    }
    QSizePolicy policy(QSizePolicy::Preferred, QSizePolicy::Minimum);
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
    const int gap = look.px(beside ? besideGap : belowGap);
    const int share = beside ? (width - (count - 1) * gap) / std::max(1, count) : width;
    std::vector<QRect> places;
    QPoint corner;
    for (const QWidget* field : fields_) {
        const int height = heightAt(field, share);
        places.emplace_back(corner, QSize(share, height));
        corner += beside ? QPoint(share + gap, 0) : QPoint(0, height + gap);
    }
    return places;
}

int KitFieldRow::heightForWidth(int width) const {
    int height = 0;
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
    all_->insertWidget(0, widget);
}

void InspectorFooter::arrange() {
    int needed = -lookOf(this).px(16);
    for (int i = 0; i < all_->count(); ++i) {
        const QWidget* button = all_->itemAt(i)->widget();
        if (button && !button->isHidden()) needed += button->sizeHint().width() + lookOf(this).px(16);
    }
    all_->setDirection(needed > width() ? QBoxLayout::BottomToTop : QBoxLayout::LeftToRight);
}

void InspectorFooter::resizeEvent(QResizeEvent*) {
    arrange();
}

bool InspectorFooter::event(QEvent* event) {
    if (event->type() == lookChangeEvent()) arrange();
    return QWidget::event(event);
}

}  // namespace zeq
