/*
 * Paints a window into a picture and judges it by its pixels, by the texts reported while it was
 * painted and by the geometry of its widgets. A `Judge` has to be there before the painting: its
 * constructor installs an event filter, a style and a text witness, and these fill `painted_`,
 * `styled_` and `texts_` while `look` renders. Only then does `look` go through what was gathered,
 * from the ground and the style to the texts and the places. The style and the witness belong to
 * the whole application, so the destructor replaces them.
 */
#include "tests/looks/judge.h"

#include <QAbstractScrollArea>
#include <QApplication>
#include <QLayout>
#include <QLineEdit>
#include <QPainter>
#include <QProxyStyle>
#include <QStyleOption>
#include <array>

#include "app/core/literals.h"
#include "app/kit/control.h"
#include "app/kit/overlays/notice_stack.h"
#include "app/kit/overlays/overlay_frame.h"

namespace zeq {

namespace {

/// In pixels.
constexpr double smallestLetters = 7;
/// Less than a text needs: what can't be chosen now is painted paler, such as days to come.
constexpr double leastContrast = 1.4;

/// Nobody uses it.
constexpr QRgb bare = 0xfffe01fd;

/// What Qt's style paints looks like another program, on Windows like a third one. Only the frames round
/// scrolling lists and inputs ask for it, and have none.
class StyleWitness : public QProxyStyle {
  public:
    // Keeps a reference to the judge's own set, so the style mustn't outlive the judge.
    explicit StyleWitness(std::set<const QWidget*>& painted) : QProxyStyle(u"Fusion"_s), painted_(painted) {}

    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override {
        painted_.insert(widget);
        QProxyStyle::drawComplexControl(control, option, painter, widget);
    }
    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
        if (element != CE_ShapedFrame) painted_.insert(widget);
        QProxyStyle::drawControl(element, option, painter, widget);
    }

  private:
    std::set<const QWidget*>& painted_;
};

// Built from the widget upwards, hence `prepend`. Unnamed widgets and Qt's inner ones are left
// out, and the window itself has an empty path.
QString placeOf(const QWidget* widget, const QWidget& window) {
    QStringList path;
    for (const QWidget* at = widget; at && at != &window; at = at->parentWidget()) {
        if (!at->objectName().isEmpty() && !at->objectName().startsWith(u"qt_"_s))
            path.prepend(at->objectName());
    }
    return u"%1 (%2)"_s.arg(path.join(u'/'), QString::fromLatin1(widget->metaObject()->className()));
}

// The relative luminance of sRGB, from 0 for black to 1 for white. With the 0.05 added in
// `contrastIn`, black on white gives 1.05 / 0.05 = 21.
double lightness(QColor colour) {
    const auto part = [](double share) {
        return share <= 0.03928 ? share / 12.92 : std::pow((share + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * part(colour.redF()) + 0.7152 * part(colour.greenF()) + 0.0722 * part(colour.blueF());
}

/// Against the colour that most of the place has, beside the letters' own.
double contrastIn(const QImage& picture, QRect box, QColor ink) {
    // The lines are read below without a check of their range, so the box must lie within the
    // picture. An empty box gives a contrast of 1.
    box &= picture.rect();
    // Sixteen steps of each colour will do.
    std::array<int, 16 * 16 * 16> counts{};
    // Each pixel is counted under red * 256 + green * 16 + blue, each in sixteenths: (200, 100,
    // 50) becomes 12, 6, 3 and so 3171. The loop after this one turns that back into (192, 96,
    // 48).
    for (int y = box.top(); y <= box.bottom(); ++y) {
        const auto* line = reinterpret_cast<const QRgb*>(picture.constScanLine(y));
        for (int x = box.left(); x <= box.right(); ++x)
            ++counts[size_t(qRed(line[x]) / 16 * 256 + qGreen(line[x]) / 16 * 16 + qBlue(line[x]) / 16)];
    }
    int most = 0;
    double contrast = 1;
    for (int i = 0; i < std::ssize(counts); ++i) {
        if (counts[size_t(i)] <= most) continue;
        const QColor pixel(i / 256 * 16, i / 16 % 16 * 16, i % 16 * 16);
        const double ground = lightness(pixel);
        // Translucent ink takes on some of the ground, so it is mixed anew for each colour that
        // may be the ground.
        const double letters = lightness(mixed(pixel, ink, ink.alphaF()));
        const double both = (std::max(letters, ground) + 0.05) / (std::min(letters, ground) + 0.05);
        // Such a colour is taken for the letters themselves. It is passed over before `most` is
        // raised, so bold letters that cover more than their ground can't hide it. When no colour
        // gets as far as 1.3 the result stays 1, which `judgeText` calls pale.
        if (both < 1.3) continue;
        most = counts[size_t(i)];
        contrast = both;
    }
    return contrast;
}

/// Who promised to paint all of itself and didn't: in the real window stands what was there before.
void judgeGround(const QImage& picture, const QWidget& window, QStringList& faults) {
    for (int y = 0; y < picture.height(); ++y) {
        const auto* line = reinterpret_cast<const QRgb*>(picture.constScanLine(y));
        const auto* end = line + picture.width();
        // Only the first bare pixel of a row names a widget. A high gap gives the same fault row
        // after row, and `look` drops the repeats.
        const auto* found = std::find(line, end, bare);
        if (found == end) continue;
        const QWidget* there = window.childAt(int(found - line), y);
        faults << u"not painted: "_s + placeOf(there ? there : &window, window);
    }
}

/// What can't be used now may be pale.
bool isAtRest(const QWidget* widget) {
    // The letters are often painted by a child of the control that is blocked, so all parents are
    // asked too.
    for (const QWidget* at = widget; at; at = at->parentWidget()) {
        const auto* control = dynamic_cast<const Control*>(at);
        if (!at->isEnabled() || (control && !control->blockedReason().isEmpty())) return true;
        if (control && control->accessibleRole() == QAccessible::Button && !control->canAct()) return true;
    }
    return false;
}

/// Tables and calendars that are wider than their place.
bool scrollsSideways(const QWidget* widget) {
    // Compared as text: when one of these classes is renamed this still compiles, but no longer
    // excepts it.
    for (const char* kind : {"zeq::TableRows", "zeq::TableHeader", "zeq::TotalsRow", "zeq::GridHead"}) {
        if (widget->inherits(kind)) return true;
    }
    return false;
}

void judgePlaces(const QWidget& parent, const QWidget& window, QStringList& faults) {
    std::vector<const QWidget*> shown;
    for (QObject* child : parent.children()) {
        const auto* widget = qobject_cast<QWidget*>(child);
        if (!widget || !widget->isVisibleTo(&parent) || widget->isWindow() || widget->size().isEmpty())
            continue;
        // Goes down before the return for parents without a layout, so that layouts further inside
        // are judged as well.
        judgePlaces(*widget, window, faults);
        shown.push_back(widget);
    }
    // Who places its children itself knows what they need.
    if (!parent.layout()) return;
    // What lies over the others on purpose, without being an item of this layout, would otherwise
    // count as an overlap.
    std::erase_if(shown, [&](const QWidget* each) { return parent.layout()->indexOf(each) < 0; });
    for (const QWidget* widget : shown) {
        const auto* control = dynamic_cast<const Control*>(widget);
        // For a plain widget this is -1x-1, so it is never squeezed.
        QSize least = control ? control->minimumSizeHint() : QSize();
        // The height such a control needs depends on its width; `heightForWidth` judges it further
        // down.
        if (control && control->hasHeightForWidth()) least.setHeight(0);
        // What is typed scrolls.
        if (widget->findChild<QLineEdit*>()) least.setWidth(0);
        // Three pixels are forgiven: where 100 are needed, 97 pass and 96 don't.
        if (widget->width() < least.width() - 3 || widget->height() < least.height() - 3) {
            faults << u"squeezed: %1, %2x%3 for %4x%5"_s.arg(placeOf(widget, window))
                          .arg(widget->width())
                          .arg(widget->height())
                          .arg(least.width())
                          .arg(least.height());
        } else if (control && control->hasHeightForWidth() && !widget->findChild<QAbstractScrollArea*>() &&
                   widget->height() < control->heightForWidth(widget->width()) - 3) {
            faults << u"too low: "_s + placeOf(widget, window);
        }
        const QRect place = widget->geometry();
        if (!parent.rect().adjusted(-1, -1, 1, 1).contains(place)) {
            faults << u"outside: %1, %2,%3 %4x%5 in %6x%7"_s.arg(placeOf(widget, window))
                          .arg(place.x())
                          .arg(place.y())
                          .arg(place.width())
                          .arg(place.height())
                          .arg(parent.width())
                          .arg(parent.height());
        }
    }
    // Each pair is met once, and only among children of one parent. Sharing up to two pixels in
    // either direction is allowed.
    for (size_t i = 0; i < shown.size(); ++i) {
        for (size_t k = i + 1; k < shown.size(); ++k) {
            const QRect both = shown[i]->geometry() & shown[k]->geometry();
            if (both.width() > 2 && both.height() > 2)
                faults << u"overlap: %1 and %2"_s.arg(placeOf(shown[i], window), placeOf(shown[k], window));
        }
    }
}

}  // namespace

Judge::Judge() {
    // A filter on the application sees an event before its receiver does, so `painted_` is already
    // set when the widget begins to paint.
    qApp->installEventFilter(this);
    QApplication::setStyle(new StyleWitness(styled_));
    setTextWitness([this](const QPainter& painter, const PaintedText& text) {
        // A paper is judged by those who print it.
        if (painter.device() != painted_) return;
        const QTransform place = painter.worldTransform();
        // Brings the text into the widget's own pixels: letters of size 10 under a painter scaled
        // by 1.5 count as 15.
        texts_.push_back({painted_, text, place.mapRect(text.ink), text.size * place.m11()});
    });
}

Judge::~Judge() {
    setTextWitness({});
    // Qt deletes the former style here, while the set it refers to still exists.
    QApplication::setStyle(u"Fusion"_s);
}

bool Judge::eventFilter(QObject* object, QEvent* event) {
    if (event->type() == QEvent::Paint) painted_ = qobject_cast<QWidget*>(object);
    // Only watches: with true, no widget would get its events.
    return false;
}

QStringList Judge::look(QWidget& window) {
    // Windows also paint between two looks, and what was gathered then belongs to no picture.
    texts_.clear();
    styled_.clear();
    // In this format a pixel can be read as a `QRgb` with full alpha, as `bare` has it;
    // `judgeGround` compares the two directly.
    QImage picture(window.size(), QImage::Format_RGB32);
    picture.fill(bare);
    window.render(&picture);
    auto dialogs = window.findChildren<OverlayFrame*>();
    dialogs.removeIf([](const OverlayFrame* dialog) { return dialog->isClosing(); });
    // Limits the texts and the places only; the ground and the style are judged for the whole
    // window.
    const QWidget& top = dialogs.isEmpty() ? window : *dialogs.back();
    QStringList faults;
    if (texts_.empty()) faults << u"nothing is painted"_s;
    judgeGround(picture, window, faults);
    for (const QWidget* widget : styled_)
        faults << u"painted by Qt's style: "_s + placeOf(widget, window);
    for (const Seen& seen : texts_) {
        // `on` is null when the widget has been destroyed since it painted.
        if (seen.on && seen.on->isVisibleTo(&window) && top.isAncestorOf(seen.on))
            judgeText(seen, window, picture, faults);
    }
    judgePlaces(top, window, faults);
    faults.removeDuplicates();
    return faults;
}

void Judge::judgeText(const Seen& seen, const QWidget& window, const QImage& picture,
                      QStringList& faults) const {
    const QString where = u"%1 \"%2\""_s.arg(placeOf(seen.on, window), seen.text.text);
    const QRect shown = seen.on->visibleRegion().boundingRect();
    // Only what its parents leave visible of the text is measured for contrast.
    const QRect ink = seen.ink.toAlignedRect() & shown;
    // Scrolled away.
    if (ink.width() < 3 || ink.height() < seen.size / 2) return;
    // A notice that waits for somebody lies over the page's head.
    const QPoint middle = seen.on->mapTo(&window, ink.center());
    const auto notices = window.findChildren<KitMessageBox*>();
    const auto covers = [&](const KitMessageBox* notice) {
        return notice != seen.on && notice->rect().contains(notice->mapFrom(&window, middle));
    };
    if (std::ranges::any_of(notices, covers)) return;
    // Tables, chosen values and the tiles of called orders tell what they cut off as its tip.
    const bool hasTip = scrollsSideways(seen.on) || seen.on->inherits("zeq::SelectField") ||
                        seen.on->inherits("zeq::NumberGrid");
    if (seen.text.isCut && !hasTip) faults << u"cut: "_s + where;
    if (seen.size < smallestLetters) faults << u"tiny: %1, %2 pixels"_s.arg(where).arg(seen.size, 0, 'f', 1);
    // Uses the whole ink, since the part cut to the visible region could hardly reach beyond the
    // widget.
    if ((seen.ink.left() < -2 || seen.ink.right() > seen.on->width() + 2) && !scrollsSideways(seen.on))
        faults << u"beyond: "_s + where;
    // The ink is in the widget's coordinates and the picture in the window's.
    const double contrast =
        contrastIn(picture, ink.translated(seen.on->mapTo(&window, QPoint())), seen.text.colour);
    if (contrast < leastContrast && !isAtRest(seen.on))
        faults << u"pale: %1, %2"_s.arg(where).arg(contrast, 0, 'f', 2);
}

}  // namespace zeq
