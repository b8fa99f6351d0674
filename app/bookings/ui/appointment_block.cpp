/*
 * Paints an appointment as a block of the calendar. `faceOf` reduces it to texts, a state and a
 * few marks; `paintAppointment` takes the colours from that state and the layout from the height
 * and the text scale. It paints from back to front: fill, ring, stripe, texts and the deposit
 * badge.
 */
#include "app/bookings/ui/appointment_block.h"

#include "app/bookings/booking_texts.h"
#include "app/core/dots.h"
#include "app/core/literals.h"
#include "app/kit/control.h"
#include "app/text/struck_text.h"

namespace zeq {

namespace {

constexpr double corner = 12;

struct BlockTone {
    QColor border;
    QColor fill;
    QColor text;
    double opacity = 1;
    bool isStruck = false;
};

// Both states in which nobody comes leave the switch for the struck danger tone at the end.
// Without a default branch the compiler can warn of a state that has no tone yet.
BlockTone blockToneFor(const AppTheme& theme, AppointmentState state) {
    const SurfaceTheme& colours = theme.surface;
    switch (state) {
        case AppointmentState::booked:
            return {colours.accent, colours.card, colours.ink};
        case AppointmentState::arrived:
            return {colours.accent, mixed(colours.card, colours.accent, 0.28), colours.ink};
        case AppointmentState::inService:
            return {theme.accentGround, theme.accentGround, colours.onAccent};
        case AppointmentState::done:
            return {colours.outline, colours.well, colours.ink, 0.55};
        case AppointmentState::noShow:
        case AppointmentState::cancelled:
            break;
    }
    return {colours.dangerTone.solid, colours.dangerTone.wash, colours.ink, 1, true};
}

/// Texts below each other, struck through where nobody comes.
class BlockWriter {
  public:
    // Canvas and tone are kept by reference and have to outlive the writer.
    BlockWriter(Canvas& canvas, QRectF place, const BlockTone& tone)
        : canvas_(canvas), place_(place), tone_(tone) {}

    // Each call moves the top of the place down, so the order of calls is the order on the block.
    // `spared` is width left free at the right for the badge.
    void write(const QString& text, TextWeight weight, int lines = 1, double spared = 0) {
        const TextStyle style{12, weight, tone_.text, 1.3};
        const double width = place_.width() - spared;
        const double height = lines == 1 ? canvas_.height(style)
                                         : textHeight(text, style, width, lines, canvas_.look.textScale);
        const QRectF box(place_.left(), place_.top(), width, height);
        put(box, text, style, {.alignment = Qt::AlignLeft | Qt::AlignTop, .lines = lines});
        // This happens for an empty text, too: a single empty line still takes its height.
        place_.setTop(place_.top() + height);
    }
    // Uses all the place that is left and doesn't move it, so nothing can be written below.
    void writeLine(const QString& text, int size) {
        put(place_, text, {size, TextWeight::bold, tone_.text, 1.2}, {});
    }

  private:
    void put(QRectF box, const QString& text, const TextStyle& style, TextPlace place) {
        // Margins and badge can take more than a narrow block has, which makes the width negative.
        if (text.isEmpty() || box.width() <= 0) return;
        paintStruckText(canvas_.painter, box, text, style, tone_.isStruck ? 1 : 0, place,
                        canvas_.look.textScale);
    }

    Canvas& canvas_;
    QRectF place_;
    const BlockTone& tone_;
};

void paintDepositBadge(Canvas& canvas, QRectF box) {
    const StatusTone& tone = canvas.surface().warningTone;
    const TextStyle style{11, TextWeight::heavy, tone.ink, 1.2};
    const QSizeF size(canvas.width(u"₮"_s, style) + 10, std::min(canvas.height(style) + 2, box.height() - 2));
    // In a low block the badge moves up to fit: at a height of 18 it is at most 16 high and starts
    // 1 below the top, which leaves 1 under it.
    const QRectF badge(QPointF(box.right() - 4 - size.width(), box.top() + (box.height() < 22 ? 1 : 3)),
                       size);
    canvas.fill(badge, 8, tone.wash);
    canvas.text(badge, u"₮"_s, style, {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
}

}  // namespace

BlockRoom chooseBlockLayout(double textScale, double height) {
    const double room = height - 10, name = 13 * 1.3 * textScale, detail = 12 * 1.3 * textScale;
    if (room >= name + 2 * detail)
        return {BlockLayout::full, (room - name - 2 * detail) / detail < 1 ? 1 : 2};
    return {room >= name + detail ? BlockLayout::two : BlockLayout::line, 1};
}

QString AppointmentFace::tip() const {
    return withDots({name, detail, time});
}

AppointmentFace faceOf(const Appointment& appointment, std::optional<QColor> stripe) {
    // Other states bring no word and are told by their colours alone, unless the visit is owed,
    // which goes before any state.
    const bool tellsState = appointment.state == AppointmentState::arrived || isGivenUp(appointment.state);
    const QString state = appointment.isOwed() ? u"төлөөгүй"_s
                          : tellsState         ? labelOf(appointment.state).toLower()
                                               : QString();
    return {.name = appointment.customerName,
            .detail = withDots({appointment.serviceNames(), state}),
            .time = timeSpanText(appointment),
            // Pale is what is settled.
            .state = appointment.isOwed() ? AppointmentState::arrived : appointment.state,
            .hasDeposit = appointment.deposit > Tugriks(),
            .stripe = stripe};
}

void paintAppointment(Canvas& canvas, QRectF box, const AppointmentFace& face, double attention) {
    const BlockTone tone = blockToneFor(*canvas.look.theme, face.state);
    // Half the height is the most a corner can take: a block 16 high gets 8 instead of 12.
    const double radius = std::min(corner, box.height() / 2);
    QPainter& painter = canvas.painter;
    // It holds for all that is painted until it is set back at the end. A return in between would
    // leave whatever is painted next pale.
    painter.setOpacity(tone.opacity);
    canvas.fill(box, radius, mixed(tone.fill, canvas.surface().accent, 0.16 * attention));
    canvas.ring(box, radius, tone.border, 2);
    if (face.stripe) canvas.fill({box.left() + 4, box.top() + 4, 4, box.height() - 8}, 2, *face.stripe);
    // A narrower block shows its colours and stripe only, without texts or badge.
    if (box.width() >= leastBlockText) {
        const double left = face.stripe ? 12 : 8, badge = face.hasDeposit ? 22 : 0;
        const BlockRoom room = chooseBlockLayout(canvas.look.textScale, box.height());
        if (room.layout == BlockLayout::line) {
            // The size follows the height: 16 at scale 1 gives 10. It stays between 8 and 12,
            // however low or high the block is.
            const int size = std::clamp(int((box.height() - 4) / (1.2 * canvas.look.textScale)), 8, 12);
            // The badge stands beside the only line, so the whole place makes room for it. In the
            // taller layouts just the name does, as the texts below may use the full width.
            BlockWriter writer(canvas, box.adjusted(left, 0, -badge - 6, 0), tone);
            writer.writeLine(withDots({face.name, face.detail}), size);
        } else {
            BlockWriter writer(canvas, box.adjusted(left, 5, -8, -5), tone);
            writer.write(face.name, TextWeight::bold, 1, badge);
            writer.write(face.detail, TextWeight::regular, room.detailLines);
            if (room.layout == BlockLayout::full) writer.write(face.time, TextWeight::regular);
        }
        // Painted last, so that it lies above the fill and the texts.
        if (face.hasDeposit) paintDepositBadge(canvas, box);
    }
    painter.setOpacity(1);
}

}  // namespace zeq
