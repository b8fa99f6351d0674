/*
 * Compares two grabs of the same place, one with the focus frame shown and one with it hidden, to
 * find out whether the line round a focused control can be seen. `look` walks the widgets of the
 * last dialog that isn't closing, or of the window when there is none, focuses one spot of each
 * kind and hands it to `faultOf`, which measures the edges with `shownShare`. The kinds already
 * met stay in `seen_` from one call to the next, so a judge that is taken through many windows
 * doesn't repeat them.
 */
#include "tests/looks/frame_judge.h"

#include <QApplication>
#include <QPointer>
#include <QRegularExpression>

#include "app/core/literals.h"
#include "app/kit/input/focus_frame.h"
#include "app/kit/overlays/notice_stack.h"
#include "app/kit/overlays/overlay_frame.h"
#include "tests/support/flow.h"

namespace zeq {

namespace {

/// The others of a control are like them.
constexpr int mostParts = 4;

// Ids and digits are dropped from the key, so rows named `row-12` and `row-13` both become `row-`
// and count as one kind. A widget without a name borrows that of its nearest named parent.
QString kindOf(const QWidget* widget, const QString& part) {
    // The long form stands first: with `\d+` before it, an id that begins with digits would lose
    // only these and keep its letters.
    static const QRegularExpression number(u"[0-9a-f]{8}-[-0-9a-f]{27}|\\d+"_s);
    const QWidget* named = widget;
    while (named->objectName().isEmpty() && named->parentWidget())
        named = named->parentWidget();
    QString kind = QString::fromLatin1(widget->metaObject()->className()) + u' ' + named->objectName();
    if (!part.isEmpty()) kind += u' ' + part;
    return kind.remove(number);
}

// From 0 for equal pixels to 765 for black against white; alpha doesn't count.
int difference(QRgb one, QRgb other) {
    return std::abs(qRed(one) - qRed(other)) + std::abs(qGreen(one) - qGreen(other)) +
           std::abs(qBlue(one) - qBlue(other));
}

/// The share of an edge's middle part at which the line shows.
double shownShare(const QImage& with, const QImage& without, Qt::Edge edge, int round) {
    const bool isAcross = edge == Qt::TopEdge || edge == Qt::BottomEdge;
    const int length = isAcross ? with.width() : with.height();
    const int depth = isAcross ? with.height() : with.width();
    // Rounded corners are left out at both ends, but a short edge keeps some pixels: with a length
    // of 20 and a `round` of 15, `corner` is 8 and the pixels 8 to 11 are looked at.
    const int corner = std::min(round, length / 2 - 2);
    int shown = 0, all = 0;
    for (int along = corner; along <= length - 1 - corner; ++along, ++all) {
        int most = 0;
        // The line may lie anywhere in the outer four pixels, so the strongest difference among
        // them counts.
        for (int in = 0; in < 4; ++in) {
            const int across = edge == Qt::TopEdge || edge == Qt::LeftEdge ? in : depth - 1 - in;
            const QPoint at = isAcross ? QPoint(along, across) : QPoint(across, along);
            most = std::max(most, difference(with.pixel(at), without.pixel(at)));
        }
        shown += most > 60;
    }
    return all == 0 ? 1 : double(shown) / all;
}

}  // namespace

QString FrameJudge::faultOf(const Spot& spot, QWidget& window, const QString& picture) const {
    const QWidget* around = spot.widget;
    // The focus may be in a plain child, while the mark belongs to the nearest `Control` above it.
    // The loop ends at one or at null, which is why the cast below asks nothing.
    while (around && !qobject_cast<const Control*>(around))
        around = around->parentWidget();
    const auto* control = static_cast<const Control*>(around);
    if (!control || !control->focusMark()) return {};
    auto* frame = window.findChild<FocusFrame*>();
    if (!frame || !frame->isVisible()) return u"no frame"_s;
    const QRect place = frame->geometry();
    // What is said lies above everything, for some seconds.
    for (const auto* notice : window.findChildren<KitMessageBox*>()) {
        if (notice->isVisible() && notice->geometry().intersects(place)) return {};
    }
    const QImage with = window.grab(place).toImage();
    // Must come before the frame is hidden, or the kept picture would lack it.
    if (!picture.isEmpty()) window.grab(place.adjusted(-24, -24, 24, 24) & window.rect()).save(picture);
    frame->hide();
    const QImage without = window.grab(place).toImage();
    frame->show();
    const double scale = control->look().scale;
    const FocusMark mark = *control->focusMark();
    // The size of a frame that nothing cuts: a box of 100x40 with a gap of 3 at scale 1.5 gives
    // 159x69.
    const QSizeF whole = (mark.box.size() + 2 * QSizeF(mark.gap, mark.gap)) * scale;
    for (const Qt::Edge edge : {Qt::TopEdge, Qt::BottomEdge, Qt::LeftEdge, Qt::RightEdge}) {
        const bool isAcross = edge == Qt::TopEdge || edge == Qt::BottomEdge;
        // It closes around what hasn't scrolled away, over whatever stands there.
        if (isAcross ? place.height() < whole.height() - 1 : place.width() < whole.width() - 1) continue;
        const double share = shownShare(with, without, edge, qCeil((mark.radius + mark.gap) * scale) + 2);
        // The number is that of `Qt::Edge`: 1 top, 2 left, 4 right, 8 bottom.
        if (share < 0.95) return u"edge %1 shows %2 %"_s.arg(int(edge)).arg(qRound(100 * share));
    }
    return {};
}

QStringList FrameJudge::look(QWidget& window, const QString& folder) {
    const QPointer<QWidget> before = QApplication::focusWidget();
    auto dialogs = window.findChildren<OverlayFrame*>();
    dialogs.removeIf([](const OverlayFrame* dialog) { return dialog->isClosing(); });
    QWidget& top = dialogs.isEmpty() ? window : *dialogs.back();
    QStringList faults;
    const auto judge = [&](const Spot& spot, const QString& part) {
        const QString kind = kindOf(spot.widget, part);
        // Noted before the focus is tried, so a kind that passes its focus on isn't tried again at
        // its next widget.
        if (!seen_.insert(kind).second) return;
        spot.focus();
        settle();
        if (QApplication::focusWidget() != spot.widget) return;
        QString name = kind;
        const QString file = folder.isEmpty()
                                 ? folder
                                 : u"%1/focus-%2-%3.png"_s.arg(folder)
                                       .arg(window.width())
                                       .arg(name.replace(QRegularExpression(u"[^a-zA-Z-]+"_s), u"_"_s));
        const QString fault = faultOf(spot, window, file);
        if (!fault.isEmpty()) faults << u"focus: "_s + kind + u", "_s + fault;
    };
    const auto widgets = top.findChildren<QWidget*>();
    // Moving the focus may destroy widgets that are still to come; these pointers then turn null
    // instead of dangling.
    const std::vector<QPointer<QWidget>> all(widgets.begin(), widgets.end());
    for (const QPointer<QWidget>& widget : all) {
        const auto canBeReached = [&widget] {
            return widget && widget->isVisible() && widget->isEnabled() &&
                   widget->focusPolicy() & Qt::TabFocus;
        };
        if (!canBeReached()) continue;
        const auto* parts = dynamic_cast<const PaintedParts*>(widget.data());
        if (!parts) judge({widget, -1}, {});
        // Asked again before each part, and ahead of `parts`, which points into the widget and is
        // gone with it.
        for (int i = 0; canBeReached() && parts && i < std::min(parts->partCount(), mostParts); ++i) {
            if (const Part part = parts->part(i); part.enabled) judge({widget, i}, part.key);
        }
    }
    if (before) before->setFocus(Qt::OtherFocusReason);
    settle();
    return faults;
}

}  // namespace zeq
