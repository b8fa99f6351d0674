#include "app/shell/ui/app_header.h"

#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/control.h"
#include "app/kit/layout/box.h"
#include "app/kit/look/canvas.h"
#include "app/kit/look/look.h"
#include "app/kit/marks/pill.h"

namespace zeq {

namespace {

/// A word of the way to a page, or the title at its end. The title stays readable longest.
class HeaderCrumb : public Control {
  public:
    HeaderCrumb(const QString& key, const QString& text, bool isTitle, Work work = {})
        : Control(key), text_(text), isTitle_(isTitle) {
        setAccessibleName(text);
        whenPressed(std::move(work));
        setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    }
    void setText(const QString& text) {
        text_ = text;
        setAccessibleName(text);
        sizeChanged();
    }
    QAccessible::Role accessibleRole() const override {
        return isTitle_ ? QAccessible::Heading : QAccessible::Link;
    }

  protected:
    void paint(Canvas& canvas, QRectF box) override {
        const double chevron = isTitle_ ? 0 : 24;
        canvas.text(box.adjusted(0, 0, -chevron, 0), text_, style(),
                    {.fit = isTitle_ ? TextFit::shrink : TextFit::ellipsis});
        if (isTitle_) return;
        canvas.icon({box.right() - 20, box.center().y() - 8, 16, 16}, KitIconName::chevronRight,
                    canvas.surface().inkMuted);
    }
    QSizeF wishedSize() const override {
        return {textWidth(text_, style(), look().textScale) + (isTitle_ ? 2 : 26), 48};
    }
    // A title shrinks to half its size at most; then statuses give way. The way to a page is whole or not
    // there.
    QSizeF leastSize() const override {
        return {isTitle_ ? std::clamp(0.5 * wishedSize().width(), 80.0, 200.0) : wishedSize().width(), 48};
    }
    // Around the word alone: the title stands close.
    QRectF surfaceBox() const override {
        const double high = lineHeight(style(), look().textScale);
        return {0, (box().height() - high) / 2, box().width() - (isTitle_ ? 0 : 24), high};
    }
    double radius() const override { return 6; }
    double pressedScale() const override { return 1; }
    // The title takes the focus of pages without a control: that says nothing about where to press.
    std::optional<FocusMark> focusMark() const override {
        return isTitle_ ? std::nullopt : Control::focusMark();
    }

  private:
    TextStyle style() const {
        const SurfaceTheme& theme = look().surface();
        if (!isTitle_) return {16, TextWeight::strong, theme.inkMuted, 1.2};
        const ScreenLayout layout = look().layout();
        const int size = layout == ScreenLayout::tall ? 24 : layout == ScreenLayout::square ? 20 : 22;
        return {size, TextWeight::heavy, theme.ink, 1.2, -0.6};
    }

    QString text_;
    bool isTitle_;
};

/// What calls for somebody stays longest.
int urgencyOf(const QWidget* status) {
    const auto* pill = qobject_cast<const Pill*>(status);
    if (!pill) pill = status->findChild<const Pill*>();
    const Tone tone = pill ? pill->tone() : Tone::plain;
    return tone == Tone::problem ? 2 : tone == Tone::care ? 1 : 0;
}

}  // namespace

AppHeader::AppHeader(const std::vector<QWidget*>& statuses, QWidget* parent)
    : QWidget(parent),
      statuses_(statuses),
      crumbRow_(row()),
      title_(new HeaderCrumb(u"app-header-title"_s, {}, true)) {
    setObjectName(u"app-header"_s);
    backButton_ = iconOnlyButton(u"app-header-back"_s, KitIconName::back, u"Буцах"_s);
    backButton_->whenPressed([this] { goBack(); });
    setShown(backButton_, false);
    crumbRow_->add(title_);
    crumbs_ = new QWidget;
    crumbs_->setLayout(crumbRow_);
    auto* all = row(this);
    all->gap(6).add(backButton_).add(crumbs_, 0).stretch();
    for (auto status = statuses_.rbegin(); status != statuses_.rend(); ++status) {
        // A long title gives way, never a status.
        (*status)->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
        all->add(*status, 0, Qt::AlignVCenter);
    }
    setMinimumHeight(0);
}

void AppHeader::setPlace(const QString& title, std::vector<Breadcrumb> way, std::function<void()> back) {
    back_ = std::move(back);
    setShown(backButton_, bool(back_));
    static_cast<HeaderCrumb*>(title_)->setText(title);
    while (crumbRow_->count() > 1) {
        QWidget* crumb = crumbRow_->itemAt(0)->widget();
        crumbRow_->removeWidget(crumb);
        crumb->hide();
        crumb->deleteLater();
    }
    for (size_t i = 0; i < way.size(); ++i) {
        crumbRow_->insertWidget(int(i),
                                new HeaderCrumb(way[i].key, way[i].label, false, std::move(way[i].open)));
    }
    arrange();
}

void AppHeader::goBack() {
    // The place changes on the way.
    if (const auto back = back_) back();
}

void AppHeader::focusTitle() {
    title_->setFocus(Qt::OtherFocusReason);
}

void AppHeader::whenTitlePressed(Work work) {
    title_->whenPressed(std::move(work));
}

void AppHeader::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    arrange();
}

bool AppHeader::event(QEvent* event) {
    if (event->type() == lookChangeEvent() || event->type() == QEvent::LayoutRequest) arrange();
    return QWidget::event(event);
}

// Statuses give way to the title, calm ones first and of these the last, and the way to a page to both.
void AppHeader::arrange() {
    const Look& look = lookOf(this);
    const auto wish = [&](const QWidget* widget) { return look.units(double(widget->sizeHint().width())); };
    double room = look.units(double(width() - title_->minimumSizeHint().width())) - 64;
    bool isFull = false;
    std::vector<QWidget*> statuses = statuses_;
    std::ranges::stable_sort(statuses, std::greater(), urgencyOf);
    for (QWidget* status : statuses) {
        if (!status->property("wanted").toBool()) continue;
        const double left = room - wish(status) - 8;
        setShown(status, left >= 0);
        // A shorter one may still have its place.
        if (left >= 0)
            room = left;
        else
            isFull = true;
    }
    if (isFull) room = -1;
    for (int i = 0; i + 1 < crumbRow_->count(); ++i)
        room -= wish(crumbRow_->itemAt(i)->widget());
    for (int i = 0; i + 1 < crumbRow_->count(); ++i)
        setShown(crumbRow_->itemAt(i)->widget(), room >= 0 && look.layout() != ScreenLayout::tall);
}

}  // namespace zeq
