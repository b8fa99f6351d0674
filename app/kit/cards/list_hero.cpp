/*
 * Builds a banner from nested boxes: `all_` holds `top_`, which holds the texts and the fact panel
 * or a trailing widget, and the action goes into one of these two boxes. Changes to the figure,
 * facts, width or look end in reshape(), which decides between narrow and wide and then sets
 * directions, gaps and text sizes to match. placeAction() moves the action only when its box
 * changes. The figure's label keeps the final value as its text, while the count-up only changes
 * what is drawn.
 */
#include "app/kit/cards/list_hero.h"

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

QColor white(const AppTheme& theme) {
    return theme.surface.onAccent;
}
QColor faintWhite(const AppTheme& theme) {
    return withOpacity(theme.surface.onAccent, 0.78);
}

}  // namespace

// The figure, subtitle and fact panel start hidden and appear once their setters get content.
// `count_` calls showFigure() back, so its steps reach the label without a new layout.
KitListHero::KitListHero(const QString& key, const QString& title, QWidget* parent)
    : Surface(QColor(), 22, &SurfaceTheme::shadowAccentLarge, key, parent),
      title_(new Label(title, {}, {.fit = TextFit::shrink})),
      figure_(new Label),
      subtitle_(new Label({}, {.size = 14, .weight = TextWeight::bold, .colour = faintWhite},
                          {.fit = TextFit::shrink})),
      all_(column(this)),
      top_(row()),
      factLines_(column()),
      factPanel_(new Surface([](const AppTheme& theme) { return withOpacity(white(theme), 0.12); }, 14)),
      count_([this] { showFigure(); }) {
    setAccessibleName(title);
    auto* texts = column();
    texts->stretch().add(title_).add(figure_).add(subtitle_).stretch();
    factPanel_->setLayout(factLines_);
    top_->add(texts, 1).add(factPanel_, 0, Qt::AlignVCenter);
    all_->add(top_);
    setShown(figure_, false);
    setShown(subtitle_, false);
    setShown(factPanel_, false);
    reshape();
}

void KitListHero::setTitle(const QString& title) {
    title_->setText(title);
    setAccessibleName(title);
}

// Counting needs a target and a format in both the old and the new figure, so `counted` must be
// read before `shown_` is replaced. A figure without them leaves `count_` alone and shows its
// plain value.
void KitListHero::setFigure(SummaryRow figure) {
    const bool counts = figure.target && figure.format;
    const bool counted = shown_.target && shown_.format;
    shown_ = std::move(figure);
    figure_->setObjectName(shown_.key);
    setShown(figure_, !shown_.value.isEmpty());
    figure_->setText(shown_.value);
    if (counts && counted) count_.set(*shown_.target);
    if (counts && !counted) {
        // The first figure shows at once.
        count_.jump(*shown_.target);
    }
    showFigure();
    reshape();
}

// With a target of 500 and the count at 320 it draws format(320). At 500 the given value itself is
// drawn, so the end result doesn't depend on the format.
void KitListHero::showFigure() {
    const bool counts = shown_.target && shown_.format && count_.shown() != *shown_.target;
    figure_->drawInstead(counts ? shown_.format(count_.shown()) : shown_.value);
}

void KitListHero::setSubtitle(const QString& subtitle) {
    subtitle_->setText(subtitle);
    setShown(subtitle_, !subtitle.isEmpty());
}

void KitListHero::setFacts(const std::vector<FactRow>& facts) {
    // takeAt() gives up the item, and deleting a layout item doesn't delete its widget, so both
    // are deleted here. Each widget is the holder of one fact's line.
    while (QLayoutItem* item = factLines_->takeAt(0)) {
        delete item->widget();
        delete item;
    }
    for (const FactRow& fact : facts) {
        auto* line = row();
        line->gap(16)
            .add(new Label(fact.label,
                           {.size = 14, .weight = TextWeight::bold, .colour = faintWhite, .lineHeight = 1.4},
                           {.lines = 3}),
                 1)
            .add(new Label(
                fact.value,
                {.size = 15, .weight = TextWeight::bold, .colour = white, .tabular = true, .lineHeight = 1.4},
                {.alignment = Qt::AlignRight | Qt::AlignVCenter}));
        factLines_->add(holder(line));
    }
    setShown(factPanel_, !facts.empty() && !trailing_);
    // The number of facts decides the width limit in needsColumn() and whether the action may
    // stand beside the figure.
    reshape();
}

void KitListHero::setTrailing(QWidget* widget) {
    trailing_ = widget;
    setShown(factPanel_, false);
    top_->add(widget, 0, Qt::AlignVCenter);
    placeAction();
}

void KitListHero::setAction(PanelPrimaryAction* action) {
    action_ = action;
    placeAction();
}

void KitListHero::setActionBelow() {
    isActionBelow_ = true;
    placeAction();
}

// The action stands in `top_` only if the banner is wide, has neither facts nor a trailing widget,
// and setActionBelow() wasn't called. In the other cases it goes below, into `all_`.
void KitListHero::placeAction() {
    const bool isAlone = !trailing_ && factLines_->count() == 0;
    Box* place = isNarrow_ || !isAlone || isActionBelow_ ? all_ : top_;
    if (!action_ || place == actionPlace_) return;
    actionPlace_ = place;
    place->add(action_, 0, place == top_ ? Qt::AlignVCenter : Qt::Alignment());
}

bool KitListHero::needsColumn() const {
    // Beside facts in large texts the title would have no room.
    const bool hasFacts = factLines_->count() > 0 && !trailing_;
    // With facts the limit grows with the text: at a text scale of 1.5 it is 840 units instead of
    // 560. A trailing widget leaves it at 560.
    return lookOf(this).units(width()) < 560 * (hasFacts ? lookOf(this).textScale : 1);
}

void KitListHero::reshape() {
    // Comes first, because placeAction() and the sizes below read it.
    isNarrow_ = needsColumn();
    const bool hasFigure = !shown_.value.isEmpty();
    title_->setRole({.size = hasFigure && isNarrow_ ? 14 : 16,
                     .weight = hasFigure ? TextWeight::bold : TextWeight::heavy,
                     .colour = hasFigure ? ThemeColour(faintWhite) : ThemeColour(white),
                     .lineHeight = 1.35});
    // Must run before the figure's role is set, which reads `actionPlace_`: a wide figure has size
    // 40 with the action beside it and 52 otherwise, also when there is no action.
    placeAction();
    figure_->setRole({.size = isNarrow_              ? 34
                              : actionPlace_ == top_ ? 40
                                                     : 52,
                      .weight = TextWeight::heavy,
                      .colour = white,
                      .lineHeight = 1.15,
                      .letterSpacing = -0.5});
    figure_->setPlace({.fit = TextFit::shrink});
    // A trailing widget stays beside the texts even in a narrow banner; only facts move below
    // them.
    top_->setDirection(isNarrow_ && !trailing_ ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    top_->gap(isNarrow_ && !trailing_ ? 10 : 16);
    factLines_->insets(isNarrow_ ? 12 : 16, isNarrow_ ? 8 : 10).gap(isNarrow_ ? 2 : 6);
    factPanel_->setMinimumWidth(lookOf(this).px(isNarrow_ ? 0 : 260));
    all_->gap(isNarrow_ ? 12 : 16);
    if (!hasFigure) {
        all_->insets(14, 12);
    } else if (isNarrow_) {
        all_->insets(16, 14);
    } else {
        all_->insets(28, 18);
    }
}

void KitListHero::resizeEvent(QResizeEvent*) {
    // Reshapes only when the width crosses the limit, as nothing else in reshape() depends on the
    // width.
    if (isNarrow_ != needsColumn()) reshape();
}

bool KitListHero::event(QEvent* event) {
    // Text scale and pixel sizes come from the look, so everything is set anew even if the banner
    // stays narrow or wide.
    if (event->type() == lookChangeEvent()) reshape();
    return Surface::event(event);
}

void KitListHero::paint(Canvas& canvas, QRectF box) {
    canvas.fill(box, radius(), diagonalAccentGradient(canvas.surface(), box));
}

}  // namespace zeq
