/*
 * Draws the queue's notices as cards over the window and finds them a place. A change in the queue
 * makes the stack add and remove boxes until they match it; closing, running out of time and a tap
 * all go back through the queue instead of removing a box directly. The boxes let the mouse
 * through, so presses reach them by takeAway, which says whether the press was used up. Places are
 * worked out anew whenever the notices, the look or the focus change.
 */
#include "app/kit/overlays/notice_stack.h"

#include <QApplication>

#include "app/core/elapsed.h"
#include "app/core/literals.h"
#include "app/kit/input/tab_stops.h"
#include "app/kit/marks/pill.h"
#include "app/kit/marks/status_glyph.h"
#include "app/kit/motion/motion_effect.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/stage.h"

namespace zeq {

/// As narrow as its lines allow: no word stands alone on the last one.
static double balancedWidth(const QString& text, const TextStyle& style, double width, double scale) {
    // The height at full width is the one to keep: narrowing mustn't cost another line.
    const double height = textHeight(text, style, width, 0, scale);
    // A word that is wider than its line would be shrunk.
    double tooNarrow = width / 2;
    for (const QString& word : text.split(u' '))
        tooNarrow = std::max(tooNarrow, textWidth(word, style, scale) + 1);
    // Halves the gap between a width that keeps the height and one taken as too narrow. From 400
    // and 200 it tries 300; if the text grows there, 350 is next, else 250. It stops within 4
    // units, and at once when the longest word needs the whole width.
    while (width - tooNarrow > 4) {
        const double middle = (width + tooNarrow) / 2;
        (textHeight(text, style, middle, 0, scale) > height ? tooNarrow : width) = middle;
    }
    return std::ceil(width);
}

KitMessageBox::KitMessageBox(const QString& key, Notice notice, QWidget* parent)
    : PartsControl(key, parent), notice_(std::move(notice)), check_([this] { update(); }) {
    setAccessibleName(notice_.text);
    // Its shadow would take presses that aren't for it: the stack hears of those that are.
    setAttribute(Qt::WA_TransparentForMouseEvents);
    // What goes away by itself has no button and mustn't take the focus.
    if (!notice_.persistent) setFocusPolicy(Qt::NoFocus);
}

// An error, and what stays until it is closed, is worth reading to its end.
int KitMessageBox::lines() const {
    return notice_.persistent || notice_.isError ? 8 : 3;
}

TextStyle KitMessageBox::style() const {
    return {15, TextWeight::bold, look().surface().ink, 1.35};
}

double KitMessageBox::offerWidth() const {
    return notice_.offer ? std::ceil(textWidth(notice_.offer->label, style(), look().textScale)) + 32 : 0;
}

QSizeF KitMessageBox::wishedSize() const {
    const double offer = notice_.offer ? 8 + offerWidth() : 0;
    // Must add up to the places that paint uses. Without an offer, a passing notice needs 12 + 32
    // + 12 + 6 + 12 = 74, which is the 56 before the text and the 18 behind it; a persistent one
    // needs 112.
    const double beside = 12 + 32 + 12 + offer + (notice_.persistent ? 8 + 36 : 6) + 12;
    const double scale = look().textScale;
    const double most = std::min(420 * scale, look().window.width() - 32) - beside;
    const double line = std::ceil(textWidth(notice_.text, style(), scale)) + 1;
    const double width = balancedWidth(notice_.text, style(), std::min(most, line), scale);
    // The text area is at least as high as the close button, and 20 more are shared above and
    // below it. The halo is part of the widget but not of the card.
    const double height = std::max(36.0, textHeight(notice_.text, style(), width, lines(), scale));
    return {beside + width + 2 * halo, height + 20 + 2 * halo};
}

QRectF KitMessageBox::closeBox() const {
    const QRectF card = box().adjusted(halo, halo, -halo, -halo);
    return {card.right() - 12 - 36, card.center().y() - 18, 36, 36};
}

QRectF KitMessageBox::offerBox() const {
    const QRectF close = closeBox();
    return {close.left() - 8 - offerWidth(), close.top(), offerWidth(), close.height()};
}

Part KitMessageBox::part(int index) const {
    // The close button is the last part, with or without an offer before it; takeAway counts on
    // that.
    if (index < partCount() - 1)
        return {.key = u"message-offer"_s, .name = notice_.offer->label, .box = offerBox(), .radius = 18};
    return {.key = u"message-close"_s, .name = u"Хаах"_s, .box = closeBox(), .radius = 18};
}

// On to the page below it.
bool KitMessageBox::focusNextPrevChild(bool next) {
    return tabInside(*parentWidget(), next);
}

void KitMessageBox::pressPart(int index) {
    // Holds a share of the offer of its own, so that it outlives the call even if taking it
    // removes the notice.
    const auto offer = index < partCount() - 1 ? notice_.offer : nullptr;
    if (offer)
        offer->take();
    else if (closed_)
        closed_();
}

void KitMessageBox::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    const QRectF card = box.adjusted(halo, halo, -halo, -halo);
    canvas.shadow(card, 22, theme.shadowRaised);
    canvas.fill(card, 22, theme.card);
    // Persistence outranks failure: an error that stays gets the info mark.
    const StatusGlyphKind kind = notice_.persistent ? StatusGlyphKind::info
                                 : notice_.isError  ? StatusGlyphKind::problem
                                                    : StatusGlyphKind::ok;
    paintStatusGlyph(canvas, kind, {card.left() + 12, card.center().y() - 16, 32, 32}, check_.value());
    // The text ends 8 before the leftmost button, or 18 before the card's edge when there is none.
    const double right = notice_.offer        ? offerBox().left() - 8
                         : notice_.persistent ? closeBox().left() - 8
                                              : card.right() - 18;
    canvas.text({QPointF(card.left() + 56, card.top()), QPointF(right, card.bottom())}, notice_.text, style(),
                {.lines = lines()});
    if (notice_.offer) {
        TextStyle label = style();
        label.colour = look().colours().accentText;
        canvas.fill(offerBox(), 18, theme.accentTint);
        canvas.text(offerBox(), notice_.offer->label, label, {.alignment = Qt::AlignCenter});
    }
    if (!notice_.persistent) return;
    const QRectF close = closeBox();
    canvas.fill(close, 18, theme.well);
    canvas.icon(close.adjusted(10, 10, -10, -10), KitIconName::close, theme.inkMuted);
}

NoticeStack::NoticeStack(Stage& stage, NoticeQueue& queue) : stage_(stage), queue_(queue) {
    queue_.watch(this, [this] { follow(); });
    // Behind the page's own layout, by which the notices go.
    connect(
        &stage, &Stage::lookChanged, this, [this] { arrange(); }, Qt::QueuedConnection);
    // Another page has another head, and takes the focus.
    connect(qApp, &QApplication::focusChanged, this, [this] {
        // Each new change of focus sets the same alarm again, and arranging waits for it.
        if (!shown_.empty()) laidOut_.set(0ms, [this] { arrange(); });
    });
}

void NoticeStack::follow() {
    const auto& notices = queue_.value();
    std::erase_if(shown_, [&](auto& entry) {
        const bool stays = std::ranges::find(notices, entry.first, &Notice::id) != notices.end();
        if (!stays) {
            // The call may come from this very box, whose close button dismissed the notice. It
            // vanishes at once but is deleted only when control is back in the event loop.
            entry.second.box->hide();
            entry.second.box->deleteLater();
        }
        return !stays;
    });
    for (const Notice& notice : notices) {
        // Boxes aren't refreshed. The queue gives a replacement a new id, so it arrives here as a
        // new notice with its full time.
        if (shown_.contains(notice.id)) continue;
        const QString key = notice.key.isEmpty() ? QString::number(notice.id) : notice.key;
        auto* box = new KitMessageBox(u"toast-"_s + key, notice, &stage_);
        const auto dismiss = [this, id = notice.id] { queue_.dismiss(id); };
        box->whenClosed(dismiss);
        Shown& shown = shown_[notice.id];
        shown.box = box;
        // Failures get twice the time of successes; persistent ones get no alarm.
        if (!notice.persistent) shown.end.set(notice.isError ? 8s : 4s, dismiss);
        shown.entrance = std::make_unique<Glide>([box, this, id = notice.id] {
            // The card drops into place from 12 units above: at v = 0.25 it stands 9 units too
            // high with a quarter of its opacity. The glide belongs to the entry that it looks up
            // here.
            const double v = shown_[id].entrance->value();
            motionOf(box).set({.shift = {0, (v - 1) * 12}, .opacity = v});
        });
        box->show();
        shown.entrance->to(1, {160, curves::linear});
    }
    arrange();
}

bool NoticeStack::takeAway(QPoint place) {
    // Whoever pressed before it could be seen meant what stands below.
    constexpr milliseconds seen = 500ms;
    const int halo = stage_.look().px(KitMessageBox::halo);
    for (const auto& notice : queue_.value()) {
        const Shown& shown = shown_.at(notice.id);
        // The shadow's room doesn't count as a hit.
        const QRect card = shown.box->geometry().adjusted(halo, halo, -halo, -halo);
        if (!card.contains(place)) continue;
        const bool isSeen = hasPassed(seen, shown.since);
        if (notice.persistent) {
            const int close = shown.box->partCount() - 1;
            // Before the notice has stood for half a second only its close button works. With an
            // offer, `close` is 1: a fresh notice tries part 1 alone, a seen one parts 0 and 1.
            for (int part = isSeen ? 0 : close; part <= close; ++part) {
                if (!Spot{shown.box, part}.box().translated(shown.box->pos()).contains(place)) continue;
                // This may change the queue that is being walked through, so neither `notice` nor
                // `shown` may be used afterwards.
                shown.box->runPart(part);
                break;
            }
            // A press on the card beside its buttons is used up too and doesn't reach what lies
            // below.
            return true;
        }
        // Successes, and failures too fresh to have been read, let the press through.
        if (!notice.isError || !isSeen) continue;
        queue_.dismiss(notice.id);
        return true;
    }
    return false;
}

/// Also while a page is being taken apart, whose dialog closes in the middle of that: Qt's own search would
/// end the till at the first gap.
static void collectControls(const QObject& place, std::vector<const Control*>& found) {
    for (const QObject* child : place.children()) {
        if (!child) continue;
        if (const auto* control = qobject_cast<const Control*>(child)) found.push_back(control);
        collectControls(*child, found);
    }
}

/// A title, or a status that says that all is well.
static bool callsForNobody(const Control& control) {
    if (const auto* pill = qobject_cast<const Pill*>(&control))
        return pill->tone() != Tone::care && pill->tone() != Tone::problem;
    const QAccessible::Role role = control.accessibleRole();
    return role == QAccessible::Heading || role == QAccessible::StaticText;
}

/// The right end of what is so wide and leaves them free; none: there is no room beside them.
static std::optional<double> endBeside(std::vector<QRectF> boxes, double right, double width) {
    // Going from right to left, one pass is enough, as each box can only push the end further
    // left. With the edge at 1000, a width of 300 and boxes at 900 to 980 and 500 to 650, the end
    // moves to 892 and then to 492; 192 are left over, so there is room.
    std::ranges::sort(boxes, std::greater(), &QRectF::right);
    for (const QRectF& box : boxes)
        if (box.right() > right - width) right = std::min(right, box.left() - 8);
    return right - width > 0 ? std::optional(right) : std::nullopt;
}

// Beside what calls for somebody in the window's head, or below it. A banner below the head may have a
// button. In a narrow window what calls for nobody gives way: below it stand the ways to sell.
QPointF NoticeStack::firstCorner(double width) const {
    const Look& look = stage_.look();
    const double edge = look.units(stage_.width()) - 8;
    double top = 0, headEnd = 0;
    std::vector<QRectF> head, urgent;
    std::vector<const Control*> all;
    collectControls(stage_, all);
    for (const Control* each : all) {
        if (!each->isVisible() || qobject_cast<const KitMessageBox*>(each)) continue;
        const QRectF box = look.units(QRectF(each->mapTo(&stage_, QPoint()), each->size()));
        const auto* parts = qobject_cast<const PartsControl*>(each);
        const bool isBanner =
            parts && parts->accessibleRole() == QAccessible::AlertMessage && parts->partCount() > 0;
        // Only what ends within the head counts, 72 units high, or 180 for banners; both grow with
        // the text scale.
        if (box.bottom() >= (isBanner ? 180 : 72) * look.textScale) continue;
        // What an overlay has made unreachable may be covered.
        if (!stage_.layer().isReachable(each)) continue;
        if (isBanner) {
            top = std::max(top, box.bottom());
        } else {
            head.push_back(box);
            if (!callsForNobody(*each)) urgent.push_back(box);
            headEnd = std::max(headEnd, box.bottom());
        }
    }
    // A banner settles it: the notices go below the lowest one, even if there were room beside the
    // head.
    if (top > 0) return {edge, top + 8};
    // First beside everything in the head, then beside the urgent controls alone, and if that
    // fails too, below the head.
    auto right = endBeside(std::move(head), edge, width);
    if (!right) right = endBeside(std::move(urgent), edge, width);
    return right ? QPointF(*right, 8) : QPointF(edge, headEnd + 8);
}

void NoticeStack::arrange() {
    if (shown_.empty()) return;
    const Look& look = stage_.look();
    double widest = 0;
    // One corner serves them all, so the widest card decides whether there is room.
    for (const auto& [id, shown] : shown_)
        widest = std::max(widest, look.units(shown.box->sizeHint().width()) - 2 * KitMessageBox::halo);
    const QPointF corner = firstCorner(widest);
    double top = corner.y() - KitMessageBox::halo;
    // Ids grow, so going backwards puts the newest notice on top.
    for (auto entry = shown_.rbegin(); entry != shown_.rend(); ++entry) {
        KitMessageBox* box = entry->second.box;
        const QSize size = box->sizeHint();
        // The corner is meant for the card. The widget reaches a halo further to the right and
        // above, so cards of different widths line up at their right edges.
        box->setGeometry(look.px(corner.x() + KitMessageBox::halo) - size.width(), look.px(top), size.width(),
                         size.height());
        box->raise();
        // The halos of neighbours overlap, leaving 8 units between the cards. A widget 112 high
        // holds a card of 56, and the next one starts 64 lower.
        top += look.units(size.height()) - 2 * KitMessageBox::halo + 8;
    }
}

}  // namespace zeq
