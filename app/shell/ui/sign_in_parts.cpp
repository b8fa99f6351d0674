/*
 * Supplies the parts that the sign-in and join cards are put together from: the frame that holds
 * the card, headings, the theme switch, the rows of people and a message for empty lists.
 * SignInFrame places its card by hand, and new content, resizing, a changed look and layout
 * requests all lead to arrange(). The rows of people are drawn rather than built from widgets, and
 * those under one parent measure each other's names to agree on a letter size.
 */
#include "app/shell/ui/sign_in_parts.h"

#include "app/core/literals.h"
#include "app/kit/brand/brand_marks.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/look/canvas.h"
#include "app/kit/look/look.h"
#include "app/kit/look/shadow.h"
#include "app/kit/look/theme.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/status_mark.h"
#include "app/shell/ui/menu_entry.h"

namespace zeq {

namespace {

/// The theme switch shows what it leads to.
class ThemeToggle : public KitIconButton {
  public:
    // The theme is held by reference in both callbacks, so it must outlive the button.
    explicit ThemeToggle(Theme& theme)
        : KitIconButton(u"sign-in-theme"_s, {}, {}, KitIconButtonStyle::raised) {
        setIconOnly(true);
        setRound(true);
        const auto show = [this, &theme] {
            setIcon(theme.now().dark ? KitIconName::sun : KitIconName::moon);
            setLabel(theme.now().dark ? u"Гэрэлтэй горим"_s : u"Харанхуй горим"_s);
        };
        theme.watch(this, show);
        show();
        whenPressed(
            [&theme] { theme.choose(theme.now().dark ? ThemeModeChoice::light : ThemeModeChoice::dark); });
    }
};

}  // namespace

SignInFrame::SignInFrame(QWidget* parent)
    : QWidget(parent), card_(new Surface(&SurfaceTheme::card, 26, &SurfaceTheme::shadowCard, {}, this)) {
    // Gives the card the Box that setCard and arrange cast its layout() to. The card itself is in
    // no layout of the frame, which is why arrange sets its geometry.
    column(card_);
}

// Takes the place of the former content. Given the same content again, it changes only the key and
// the limits.
void SignInFrame::setCard(const QString& key, QWidget* content, QSizeF most) {
    card_->setObjectName(key);
    most_ = most;
    if (content_ != content) {
        if (content_) {
            // Deletion waits for the event loop, as the old content may still be handling the
            // event that led here. Hiding it keeps it out of sight until then.
            content_->hide();
            content_->deleteLater();
        }
        content_ = content;
        static_cast<Box*>(card_->layout())->add(content, 1);
    }
    arrange();
}

void SignInFrame::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    arrange();
}

bool SignInFrame::event(QEvent* event) {
    // A changed size hint of the content reaches the frame as a LayoutRequest, and no layout of
    // its own would answer it by resizing the card.
    if (event->type() == lookChangeEvent() || event->type() == QEvent::LayoutRequest) arrange();
    return QWidget::event(event);
}

// Centres the card within a margin of 16 units. With one pixel to the unit and a text scale of 1,
// a frame of 1000 by 800 leaves 968 by 768, and limits of 760 by 710 put the card at 120, 45. On
// tall layouts only the width is limited and the height stays 768.
void SignInFrame::arrange() {
    const Look& look = lookOf(this);
    const bool isTall = look.layout() == ScreenLayout::tall;
    static_cast<Box*>(card_->layout())->insets(isTall ? 16 : 20);
    const int edge = look.px(16);
    QSize size = rect().adjusted(edge, edge, -edge, -edge).size();
    // Larger texts take more room, and the keys are no smaller for them.
    const QSizeF most = most_ * look.textScale;
    size.setWidth(std::min(size.width(), look.px(most.width())));
    if (!isTall) {
        // heightForWidth gives -1 when the height doesn't hang on the width, and the size hint
        // wins then. Either way the room inside the margin is the upper limit, so content that
        // wishes for more has to fit or scroll.
        const int wish = most.height() > 0
                             ? look.px(most.height())
                             : std::max(card_->heightForWidth(size.width()), card_->sizeHint().height());
        size.setHeight(std::min(size.height(), wish));
    }
    const QRect place(QPoint((width() - size.width()) / 2, (height() - size.height()) / 2), size);
    if (place == card_->geometry()) return;
    card_->setGeometry(place);
    updateShadowsOn(this);
}

QWidget* brandHeader(const QString& title, const QString& subtitle) {
    auto* line = row();
    line->gap(12);
    if (title.isEmpty()) {
        line->add(new BrandWordmark(88));
        line->add(new Label(u"Касс"_s, {.size = 22, .weight = TextWeight::heavy, .letterSpacing = -0.3}));
        line->stretch();
        return holder(line);
    }
    auto* texts = column();
    // A till without a name of its own comes with "Касс" as its title, and the small line above
    // would only say it twice.
    if (title != u"Касс")
        texts->add(new Label(u"Касс"_s, {.size = 13,
                                         .weight = TextWeight::strong,
                                         .colour = &SurfaceTheme::inkMuted,
                                         .lineHeight = 1.25}));
    texts->add(new Label(title, {.size = 18, .weight = TextWeight::heavy, .lineHeight = 1.25}, {.lines = 2}));
    if (!subtitle.isEmpty()) {
        texts->add(new Label(
            subtitle,
            {.size = 13, .weight = TextWeight::strong, .colour = &SurfaceTheme::inkMuted, .lineHeight = 1.25},
            {.lines = 2}));
    }
    line->add(new BrandTile).add(texts, 1);
    return holder(line);
}

// The trailing widget stands beside the subtitle, so it is placed only when there is one.
QWidget* titleBlock(const QString& title, const QString& subtitle, QWidget* trailing) {
    auto* lines = column();
    lines->gap(6).add(new Label(title, {.size = 28, .weight = TextWeight::heavy, .lineHeight = 1.2},
                                {.fit = TextFit::shrink}));
    if (!subtitle.isEmpty()) {
        auto* below = row();
        below->gap(10).add(
            new Label(subtitle, {.size = 15, .weight = TextWeight::strong, .colour = &SurfaceTheme::inkMuted},
                      {.fit = TextFit::shrink}));
        if (trailing) below->add(trailing);
        // stretch() hands back the row itself. The free room goes to its end, which keeps the
        // trailing widget next to the subtitle instead of at the far edge.
        lines->add(&below->stretch());
    }
    return holder(lines);
}

Control* themeToggle(Theme& theme) {
    return new ThemeToggle(theme);
}

// The mark's colour key comes from the id, so it stays the same when setName changes the name.
PersonChoiceRow::PersonChoiceRow(const QString& key, const QString& name, const QString& id, Work work,
                                 QWidget* parent)
    : Control(key, parent), mark_{.name = name, .colourKey = ColourKey(id), .size = 32}, chosen_([this] {
          update();
      }) {
    setName(name);
    whenPressed(std::move(work));
}

void PersonChoiceRow::setName(const QString& name) {
    if (name == name_) return;
    name_ = mark_.name = name;
    setAccessibleName(name);
    // The others' size hangs on it.
    if (parentWidget()) parentWidget()->update();
}

void PersonChoiceRow::setSelected(bool selected) {
    if (selected_ == selected) return;
    selected_ = selected;
    chosen_.to(selected ? 1 : 0, {220, curves::enter});
    stateChanged();
}

const Shadows* PersonChoiceRow::shadows() const {
    return selected_ ? &look().surface().shadowRaised : nullptr;
}

// One size for all names that stand together, whoever is chosen: large letters leave long ones no room.
int PersonChoiceRow::nameSize(double width) const {
    constexpr int wished = 16, least = 12;
    double widest = width;
    for (const auto* row : parentWidget()->findChildren<const PersonChoiceRow*>(Qt::FindDirectChildrenOnly))
        widest = std::max(widest, textWidth(row->name_, {wished, TextWeight::heavy}, look().textScale));
    return std::max(least, int(wished * width / widest));
}

void PersonChoiceRow::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    // Hovering brings up to half the panel colour, being chosen all of it. The greater one counts,
    // so hovering adds nothing to a chosen row.
    canvas.fill(box, 14, withOpacity(theme.panel, std::max(chosen_.value(), 0.5 * hover())));
    mark_.paint(canvas, box.adjusted(10, 0, 0, 0));
    // The 38 units at the right hold the check mark, 18 wide and 12 from the edge, with 8 to
    // spare. They are kept free in every row, so a name doesn't move when it is chosen.
    const QRectF name = box.adjusted(22 + mark_.sizeIn(canvas.look), 0, -38, 0);
    canvas.text(name, name_,
                {nameSize(name.width()), selected_ ? TextWeight::heavy : TextWeight::strong, theme.ink, 1.2},
                {.fit = TextFit::shrink});
    if (selected_)
        canvas.icon({box.right() - 30, box.center().y() - 9, 18, 18}, KitIconName::check, theme.accent);
}

QWidget* messageBlock(const QString& key, const QString& title, const QString& message, KitIconName icon,
                      bool problem, KitButton* button) {
    auto* lines = column();
    const auto centred = [&](QWidget* widget) { lines->add(widget, 0, Qt::AlignHCenter); };
    // This stretch and the one at the end share the spare height, which keeps the block in the
    // middle.
    lines->insets(16).stretch();
    if (problem)
        centred(new StatusMark(StatusMarkKind::problem, icon));
    else
        centred(iconTile(icon, 52));
    lines->space(14);
    lines->add(paragraph(title, {.size = 18, .weight = TextWeight::heavy}, Qt::AlignHCenter));
    lines->space(4);
    lines->add(paragraph(message,
                         {.size = 15, .weight = TextWeight::strong, .colour = &SurfaceTheme::inkMuted},
                         Qt::AlignHCenter));
    lines->space(16);
    centred(button);
    lines->stretch();
    auto* block = holder(lines);
    block->setObjectName(key);
    return block;
}

}  // namespace zeq
