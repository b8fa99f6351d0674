/*
 * Builds the window of one record or task from a head, an optional strip, a body and an optional
 * footer. Both heads, one for a sheet and one for a page, are made at once, and reshape() shows
 * the one that fits the screen's layout. Changes of title or subtitle therefore look up their
 * labels by object name and reach both heads. The cross, the back button and leaveWindowOf() all
 * meet in leave(), which runs the work that the constructor was given for closing.
 */
#include "app/kit/overlays/panel_window.h"

#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/look/button_style.h"
#include "app/kit/marks/drawing.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

const TextRole titleRole{.size = 22, .weight = TextWeight::heavy, .lineHeight = 1.3, .letterSpacing = -0.4};
// This and escapeStyle serve both wishedSize() and paint(), so the pill stays as wide as what is
// drawn in it.
constexpr double pillIcon = 16;
const TextStyle escapeStyle{13, TextWeight::bold, {}, 1.3};

/// On the accent's gradient.
Drawing* headIcon(KitIconName icon) {
    return new Drawing({44, 44}, [icon](Canvas& canvas, QRectF box) {
        canvas.fill(box, 14, diagonalAccentGradient(canvas.surface(), box));
        // Insets of 12 leave 20 of the 44 for the icon.
        canvas.icon(box.adjusted(12, 12, -12, -12), icon, canvas.surface().onAccent);
    });
}

// setTitle() and setSubtitle() find their labels by these names at any depth, so no label of a
// window's content may bear them.
const QString titleKey = u"window-title"_s, subtitleKey = u"window-subtitle"_s;

Label* titleLabel(const QString& title) {
    auto* label = new Label(title, titleRole, {.fit = TextFit::shrink});
    label->setObjectName(titleKey);
    return label;
}

// Called once for each head, since a label can stand in only one place. Without a subtitle no
// label is made, and a later setSubtitle() then finds nothing to change.
Box* headTexts(const WindowHead& head) {
    auto* texts = column();
    texts->add(titleLabel(head.title));
    if (!head.subtitle.isEmpty()) {
        auto* subtitle =
            new Label(head.subtitle, {.size = 14, .colour = &AppColors::mutedText, .lineHeight = 1.4},
                      {.fit = TextFit::shrink});
        subtitle->setObjectName(subtitleKey);
        texts->add(subtitle);
    }
    return texts;
}

}  // namespace

WindowHeader::WindowHeader(const WindowHead& head, std::function<void()> close, QWidget* parent)
    : QWidget(parent) {
    auto* button = new WindowCloseButton(head.closeKey, head.closeLabel);
    button->whenPressed(std::move(close));
    auto* all = row(this);
    // The gutter on the right makes up for what reshape() takes off the sheet's right margin, so
    // the button ends in line with the body.
    all->gap(16).insets(0, 0, ScrollBox::gutter, 0);
    if (head.icon) all->add(headIcon(*head.icon), 0, Qt::AlignVCenter);
    auto* middle = holder(headTexts(head));
    all->add(middle, 1, Qt::AlignVCenter).add(button, 0, Qt::AlignVCenter);
}

WindowCloseButton::WindowCloseButton(const QString& key, const QString& label, QWidget* parent)
    : Control(key, parent) {
    setAccessibleName(label);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

// Adds up what paint() lays out from the left: 12, the icon, 8, the text and 16 behind it. A text
// 22 wide gives 74. The height is at least 40 and grows beyond that with large text.
QSizeF WindowCloseButton::wishedSize() const {
    const double scale = look().textScale;
    const double hint = std::ceil(textWidth(u"Esc"_s, escapeStyle, scale));
    return {12 + pillIcon + 8 + hint + 16, std::max(40.0, lineHeight(escapeStyle, scale) + 12)};
}

void WindowCloseButton::paint(Canvas& canvas, QRectF box) {
    const QColor colour = canvas.colours().mutedText;
    paintQuietButton(canvas, box, hover());
    canvas.icon({box.left() + 12, box.center().y() - pillIcon / 2, pillIcon, pillIcon}, KitIconName::close,
                colour);
    canvas.text(box.adjusted(12 + pillIcon + 8, 0, 0, 0), u"Esc"_s, withColour(escapeStyle, colour));
}

// Starts at the parent, so a window passed in itself isn't found. Outside such a window the result
// is null, on which the three functions below do nothing. The loop ends at null or at a match,
// which makes the static cast valid.
static KitPanelWindow* windowOf(const QWidget* widget) {
    QWidget* above = widget->parentWidget();
    while (above && !qobject_cast<KitPanelWindow*>(above))
        above = above->parentWidget();
    return static_cast<KitPanelWindow*>(above);
}

// On a sheet and on a page they stand in different places.
void KitPanelWindow::setTitle(const QString& title) {
    setAccessibleName(title);
    for (Label* label : findChildren<Label*>(titleKey))
        label->setText(title);
}

void KitPanelWindow::setSubtitle(const QString& subtitle) {
    for (Label* label : findChildren<Label*>(subtitleKey))
        label->setText(subtitle);
}

void retitleWindowOf(const QWidget* widget, const QString& title) {
    if (KitPanelWindow* window = windowOf(widget)) window->setTitle(title);
}

void resubtitleWindowOf(const QWidget* widget, const QString& subtitle) {
    if (KitPanelWindow* window = windowOf(widget)) window->setSubtitle(subtitle);
}

void leaveWindowOf(const QWidget* widget) {
    if (KitPanelWindow* window = windowOf(widget)) window->leave();
}

// The heads call leave() only when pressed, by which time close_ has been set.
KitPanelWindow::KitPanelWindow(const PanelWindow& window, Content content, Work close)
    : sheetHead_(new WindowHeader(window.head, [this] { leave(); })),
      all_(column(this)),
      middle_(column()),
      close_(std::move(close)) {
    setObjectName(window.key);
    setAccessibleName(window.head.title);

    // Bears the same key and label as the cross of the sheet, as only one of the two is shown at a
    // time.
    auto* back = iconOnlyButton(window.head.closeKey, KitIconName::back, window.head.closeLabel,
                                KitIconButtonStyle::plain, 48);
    back->whenPressed([this] { leave(); });
    auto* top = row();
    top->insets(4, 8, 16, 12).gap(8).add(back).add(holder(headTexts(window.head)), 1, Qt::AlignVCenter);
    pageHead_ = holder(top);

    // All but a scroll bar keeps away from the edge as much as it does on the left.
    const auto besideBar = [](QWidget* part) {
        return holder(&column()->insets(0, 0, ScrollBox::gutter, 0).add(part, 1));
    };
    if (content.strip) middle_->add(besideBar(content.strip)).space(16);
    if (window.bodyScrollsItself) {
        middle_->add(besideBar(content.body), 1);
    } else {
        // On a page the body stays at the top.
        auto* body = new ScrollBox(holder(&column()->add(content.body).stretch()));
        // With the gutter kept, the body lines up with the strip and the footer, which leave the
        // same width free.
        body->keepGutter();
        middle_->add(body, 1);
    }
    // The middle takes all the height that the heads and the footer leave.
    all_->add(sheetHead_).add(pageHead_).add(middle_, 1);
    if (content.footer) {
        footer_ = row();
        footer_->add(content.footer, 1);
        all_->add(footer_);
    }
    // Comes last because it touches the heads, the middle and the footer.
    reshape();
}

void KitPanelWindow::reshape() {
    const bool isPage = screenLayoutOf(this) == ScreenLayout::tall;
    // Runs at each resize, so it stops here once the right head is shown. Both heads are asked
    // because both can still be visible on the first call, when the insets have yet to be set.
    if (isPage == pageHead_->isVisibleTo(this) && isPage != sheetHead_->isVisibleTo(this)) return;
    setShown(sheetHead_, !isPage);
    setShown(pageHead_, isPage);
    const double bar = ScrollBox::gutter;
    // The scroll bar's width is taken off the right margin and given back inside by each part, so
    // that the content keeps 22 on both sides while the bar itself stands nearer to the edge. On a
    // page the same holds with 16.
    isPage ? all_->insets(0).gap(0) : all_->insets(22, 22, 22 - bar, 22).gap(24);
    isPage ? middle_->insets(16, 0, 16 - bar, 0) : middle_->insets(0);
    if (footer_) isPage ? footer_->insets(16) : footer_->insets(0, 0, bar, 0);
}

void KitPanelWindow::resizeEvent(QResizeEvent*) {
    reshape();
}

bool KitPanelWindow::event(QEvent* event) {
    // The window is built without a parent, so the layout is asked for again as soon as it gets
    // one.
    if (event->type() == lookChangeEvent() || event->type() == QEvent::ParentChange) reshape();
    return QWidget::event(event);
}

}  // namespace zeq
