/*
 * Lays out and paints a row of segments with one highlighted, and a chip that is on or off.
 * Segment widths come from the options' texts, `segment()` turns them into places, and the
 * painting, the parts handed to PartsControl and the sliding highlight all read those places, so
 * they agree. A press only calls the stored function; the highlight moves once `setSelected` is
 * called. Inside a scrolling track the choice gives up its own ground and edge and asks for its
 * full width.
 */
#include "app/kit/choices/segmented_choice.h"

#include "app/core/literals.h"
#include "app/kit/layout/surface.h"
#include "app/kit/look/button_style.h"
#include "app/kit/look/fade_edge.h"

namespace zeq {

namespace {

constexpr double iconRoom = 24;

TextStyle labelStyle(bool selected, QColor colour = {}) {
    return {14, selected ? TextWeight::bold : TextWeight::strong, colour, 1.3};
}

}  // namespace

KitSegmentedChoice::KitSegmentedChoice(const QString& key, QWidget* parent)
    : PartsControl(key, parent), way_([this] { update(); }, 1) {
    setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
}

void KitSegmentedChoice::setOptions(std::vector<ChoiceOption> options) {
    keepPart([&] { options_ = std::move(options); });
    // With the third of three chosen and only two options left, nothing is chosen. A glide ends
    // here too, as `from_` was measured among the old segments.
    if (selected_ >= partCount()) selected_ = -1;
    way_.set(1);
    sizeChanged();
    update();
}

void KitSegmentedChoice::setSelected(int place) {
    if (place == selected_) return;
    const bool slides = selected_ >= 0 && place >= 0 && isVisible();
    // Taken before `selected_` changes: during a glide this is the place between two segments, so
    // a quick second choice goes on from there without a jump.
    if (slides) from_ = highlight();
    selected_ = place;
    if (slides) {
        way_.set(0);
        way_.to(1, {300});
    }
    if (place >= 0 && isVisible()) revealPart(place);
    // Whoever comes back by Tab begins at what is chosen now.
    if (!hasFocus()) setCurrentPart(-1);
    update();
}

void KitSegmentedChoice::whenChosen(std::function<void(int)> call) {
    chosen_ = std::move(call);
    update();
}

void KitSegmentedChoice::setExpanded(bool expanded) {
    isExpanded_ = expanded;
    setSizePolicy(expanded ? QSizePolicy::Preferred : QSizePolicy::Maximum, QSizePolicy::Fixed);
    updateGeometry();
}

void KitSegmentedChoice::setCompact(bool compact) {
    change(isCompact_, compact);
}

double KitSegmentedChoice::segmentWidth(int index) const {
    const ChoiceOption& option = options_[static_cast<size_t>(index)];
    // Measured in bold even when not chosen, so choosing never moves the neighbours. A text 50.2
    // wide with an icon needs 51 + 1 + 24 + 32 = 108, or 96 when compact.
    return std::ceil(textWidth(option.text, labelStyle(true), look().textScale)) + 1 +
           (option.icon ? iconRoom : 0) + 2 * (isCompact_ ? 10 : 16);
}

double KitSegmentedChoice::segmentHeight() const {
    return std::max(36.0, lineHeight(labelStyle(true), look().textScale) + 16);
}

QSizeF KitSegmentedChoice::wishedSize() const {
    double widest = 0;
    double sum = 0;
    for (int i = 0; i < partCount(); ++i) {
        widest = std::max(widest, segmentWidth(i));
        sum += segmentWidth(i);
    }
    // Texts that need 60, 80 and 100 wish for 240 + 8 side by side, but for 300 + 8 when expanded,
    // where the widest one sets every share.
    return {(isExpanded_ ? widest * partCount() : sum) + 2 * edge(), segmentHeight() + 2 * edge()};
}

QSizeF KitSegmentedChoice::leastSize() const {
    const QSizeF wish = wishedSize();
    // A bare choice refuses to be squeezed, which leaves its holder something to scroll. Others go
    // down to 48 a segment.
    if (isBare_) return wish;
    return {std::min(wish.width(), partCount() * 48.0 + 2 * edge()), wish.height()};
}

QRectF KitSegmentedChoice::segment(int index) const {
    const QRectF all = box().adjusted(edge(), edge(), -edge(), -edge());
    const double height = segmentHeight();
    // The 1 forgives what is lost when units become whole pixels; without it a choice of exactly
    // its wished size could count as too narrow.
    const bool fits = wishedSize().width() <= box().width() + 1;
    if (isExpanded_ && fits) {
        const double width = all.width() / partCount();
        return {all.left() + index * width, all.top(), width, height};
    }
    double before = 0, sum = 0;
    for (int i = 0; i < partCount(); ++i) {
        if (i < index) before += segmentWidth(i);
        sum += segmentWidth(i);
    }
    // Where there is too little room, all give way alike.
    const double share = fits ? 1 : all.width() / sum;
    return {all.left() + before * share, all.top(), segmentWidth(index) * share, height};
}

// Needs a chosen segment; callers check that first. The goal is computed anew each time, so a
// glide follows a change of size.
QRectF KitSegmentedChoice::highlight() const {
    const QRectF to = segment(selected_);
    return way_.value() < 1 ? between(from_, to, way_.value()) : to;
}

Part KitSegmentedChoice::part(int index) const {
    const ChoiceOption& option = options_[static_cast<size_t>(index)];
    return {.key = option.key,
            .name = option.text,
            .box = segment(index),
            .radius = 10,
            .role = QAccessible::RadioButton,
            .enabled = static_cast<bool>(chosen_),
            .checked = index == selected_};
}

void KitSegmentedChoice::pressPart(int index) {
    // The call may change the options.
    if (const auto call = chosen_) call(index);
}

void KitSegmentedChoice::revealPart(int index) {
    if (isBare_) revealInScrollArea(this, segment(index));
}

void KitSegmentedChoice::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    if (!isBare_) canvas.well(box, radius());
    if (selected_ >= 0) {
        const QRectF place = highlight();
        canvas.shadow(place, 10, theme.shadowCard);
        canvas.fill(place, 10, theme.card);
    }
    // All texts have one size, also where they don't fit.
    double scale = 1;
    // The tightest segment sets the scale for all, measured in bold. One 90 wide with an icon has
    // room for 58; a text of 72 then gives 58 / 73, about 0.79.
    for (int i = 0; i < partCount(); ++i) {
        const ChoiceOption& option = options_[static_cast<size_t>(i)];
        const double room = segment(i).width() - 8 - (option.icon ? iconRoom : 0);
        scale = std::min(scale, room / (canvas.width(option.text, labelStyle(true)) + 1));
    }
    for (int i = 0; i < partCount(); ++i) {
        const ChoiceOption& option = options_[static_cast<size_t>(i)];
        const QRectF place = segment(i);
        const bool selected = i == selected_;
        const bool enabled = isEnabled() && chosen_;
        if (!selected && i == hoveredPart()) canvas.fill(place, 10, withOpacity(theme.card, 0.45));
        const QColor colour = !enabled ? fadedThemeColor(theme) : selected ? theme.ink : theme.inkMuted;
        const TextStyle style = labelStyle(selected, colour);
        const double icon = option.icon ? iconRoom : 0;
        // The box is narrowed by the common scale and the text shrinks into it; handing over the
        // whole segment would let short texts stay larger.
        const double text = (canvas.width(option.text, style) + 1) * scale;
        // Icon and text are centred as one: around 100, a text of 50 with an icon starts at 63,
        // its letters at 87.
        const double left = place.center().x() - (text + icon) / 2;
        if (option.icon) canvas.icon({left, place.center().y() - 9, 18, 18}, *option.icon, colour);
        canvas.text({left + icon, place.top(), text, place.height()}, option.text, style,
                    {.fit = TextFit::shrink});
    }
}

/// The track of a choice that scrolls on it.
class ScrollingChoice : public Surface {
  public:
    explicit ScrollingChoice(KitSegmentedChoice* choice) : Surface(&SurfaceTheme::well, 14) {
        setOutline(&AppTheme::wellLine);
        // Set before the choice goes into the scroller, so that its sizes are without an edge. The
        // insets of 4 below take that edge's place.
        choice->isBare_ = true;
        choice->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
        column(this)->insets(4).add(new FadingScroller(choice));
        setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
    }
};

QWidget* scrollingChoice(KitSegmentedChoice* choice) {
    return new ScrollingChoice(choice);
}

KitToggleChip::KitToggleChip(const QString& key, const QString& text, QWidget* parent)
    : Control(key, parent) {
    setText(text);
    setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
}

void KitToggleChip::setText(const QString& text) {
    if (change(text_, text)) setAccessibleName(text);
}

void KitToggleChip::setSelected(bool selected) {
    if (selected == selected_) return;
    selected_ = selected;
    // The size stays, as it is measured in bold with room for the check. The shadow differs
    // between on and off, so a repaint alone wouldn't do.
    stateChanged();
}

QSizeF KitToggleChip::wishedSize() const {
    const double text = std::max(textWidth(text_, labelStyle(true), look().textScale),
                                 textWidth(roomFor_, labelStyle(true), look().textScale));
    return {std::ceil(text) + 33 + (isMarked_ ? iconRoom : 0),
            std::max(36.0, lineHeight(labelStyle(true), look().textScale) + 16)};
}

const Shadows* KitToggleChip::shadows() const {
    if (!canAct()) return nullptr;
    return selected_ ? &look().surface().shadowAccent : &look().surface().shadowCard;
}

void KitToggleChip::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    if (!canAct()) {
        canvas.well(box, 999, 0.6);
    } else if (selected_) {
        canvas.fill(box, 999, canvas.look.theme->accentGround);
    } else {
        paintQuietButton(canvas, box, hover());
    }
    const QColor colour = !canAct() ? fadedThemeColor(theme) : selected_ ? theme.onAccent : theme.inkMuted;
    const TextStyle style = labelStyle(selected_, colour);
    // A marked chip that is off keeps the check's room but centres its text in the whole width.
    const double icon = isMarked_ && selected_ ? iconRoom : 0;
    if (icon > 0) {
        // Matches the text's box below, whose centre moves right by half of `iconRoom`. In a chip
        // 110 wide with a text of 52, the check starts at 17 and the text at 41.
        const double left = box.center().x() - (canvas.width(text_, style) + icon) / 2;
        canvas.icon({std::max(left, box.left() + 8), box.center().y() - 9, 18, 18}, KitIconName::check,
                    colour);
    }
    canvas.text(box.adjusted(8 + icon, 0, -8, 0), text_, style,
                {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
}

}  // namespace zeq
