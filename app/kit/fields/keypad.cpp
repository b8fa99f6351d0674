/*
 * Lays out and paints a pad of keys as numbered parts of one control and hands presses on to
 * callbacks; it keeps no typed text itself. keySide() finds the height that fits, keyBox() turns
 * an index into a place, and part(), the shadows and the painting all use that box. The point adds
 * a part and a row, so the counts and heights follow hasPoint_.
 */
#include "app/kit/fields/keypad.h"

#include "app/core/literals.h"
#include "app/kit/overlays/layer.h"

namespace zeq {

namespace {

constexpr double gap = 8;
constexpr double lowestKey = 32;
/// Beside its height; low ones are as wide as a finger all the same.
constexpr double widestKey = 1.6, fingerWidth = 112;
// Indices start at 0 and run along the rows: 0 to 8 are the digits 1 to 9, and 10 is the 0 between
// these two.
constexpr int clearKey = 9;
constexpr int eraseKey = 11;
constexpr int pointKey = 12;

}  // namespace

double keypadKeySize(double width, double height, double most) {
    // The smallest of three limits, and 0 where even the gaps don't fit. For 316 by 400 the width
    // allows 100 and the height 94, so it gives 94. It counts four rows, without the point's.
    return std::max(0.0, std::min({(width - 2 * gap) / 3, (height - 3 * gap) / 4, most}));
}

Keypad::Keypad(const QString& key, QWidget* parent) : PartsControl(key, parent) {
    setAccessibleName(u"Тоон товч"_s);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Preferred);
}

void Keypad::setPoint(bool hasPoint) {
    hasPoint_ = hasPoint;
    updateGeometry();
    update();
}

void Keypad::setPointEnabled(bool enabled) {
    pointEnabled_ = enabled;
    update();
}

void Keypad::setMostKey(double side) {
    if (side == mostKey_) return;
    mostKey_ = side;
    updateGeometry();
    update();
}

double Keypad::heightOfKeys(double key) const {
    // One gap fewer than rows: keys of 84 need 360 in four rows and 452 in five.
    return rows() * key + (rows() - 1) * gap;
}

QSizeF Keypad::wishedSize() const {
    // Asks for 84 at most, though keys may grow to mostKey_ where there is more room.
    const double key = std::min(mostKey_, 84.0);
    return {3 * key + 2 * gap, heightOfKeys(key)};
}

QSizeF Keypad::leastSize() const {
    return {3 * lowestKey + 2 * gap, heightOfKeys(lowestKey)};
}

double Keypad::keySide() const {
    const QRectF all = box();
    return std::min({(all.height() - (rows() - 1) * gap) / rows(), mostKey_, (all.width() - 2 * gap) / 3});
}

QRectF Keypad::keyBox(int index) const {
    // The side is the key's height; the width may be larger. In 400 by 300 with four rows the side
    // is 69, a third of the width is 128, and the limit is the larger of 110.4 and 112, so keys
    // are 112 wide and the first starts at 24.
    const double side = keySide();
    const QRectF all = box();
    // Wider ones are hit more easily.
    const double width =
        std::clamp((all.width() - 2 * gap) / 3, side, std::max(widestKey * side, fingerWidth));
    const double left = (all.width() - 3 * width - 2 * gap) / 2;
    const double top = (all.height() - heightOfKeys(side)) / 2;
    // The point has the fifth row to itself, across all three columns.
    if (index == pointKey) return {left, top + 4 * (side + gap), 3 * width + 2 * gap, side};
    // Index 10 gives column 1 and row 3 by whole-number division, which is the middle of the
    // fourth row.
    return {left + index % 3 * (width + gap), top + index / 3 * (side + gap), width, side};
}

Part Keypad::part(int index) const {
    Part part{.box = keyBox(index)};
    if (index == clearKey) {
        part.key = u"keypad-clear"_s;
        part.name = part.tip = u"Арилгах"_s;
    } else if (index == eraseKey) {
        part.key = u"keypad-erase"_s;
        part.name = part.tip = u"Нэг орон устгах"_s;
    } else if (index == pointKey) {
        part.key = u"number-pad-point"_s;
        part.name = u"."_s;
        part.enabled = pointEnabled_;
    } else {
        // The name is what is painted and also what pressPart() sends, so a change here changes
        // what is typed.
        part.name = index == 10 ? u"0"_s : QString::number(index + 1);
        part.key = u"keypad-"_s + part.name;
    }
    return part;
}

void Keypad::pressPart(int index) {
    keepDialogOpen(this);
    if (index == clearKey) {
        if (cleared_) cleared_();
    } else if (index == eraseKey) {
        // A callback that hasn't been set is passed over, and the press then does nothing more.
        if (erased_) erased_();
    } else if (typed_) {
        typed_(part(index).name);
    }
}

std::vector<ShadowCaster::Cast> Keypad::partShadows() const {
    std::vector<Cast> casts;
    for (int i = 0; i < partCount() && isEnabled(); ++i) {
        // These lie in the pad like wells, so they cast no shadow; a disabled pad casts none at
        // all, matching paintKey().
        const bool isFunction = i == clearKey || i == eraseKey || i == pointKey;
        if (!isFunction) casts.push_back(partCast(keyBox(i), 14, look().surface().shadowCard));
    }
    return casts;
}

void Keypad::paintKey(Canvas& canvas, int index) const {
    const SurfaceTheme& theme = canvas.surface();
    const Part part = this->part(index);
    const bool isFunction = index == clearKey || index == eraseKey || index == pointKey;
    const bool enabled = isEnabled() && part.enabled;
    const bool held = heldPart() == index;
    QRectF key = part.box;
    // A held key shrinks by 2 percent at each side, so one 112 wide is drawn about 107.5 wide.
    if (held) key.adjust(key.width() * 0.02, key.height() * 0.02, -key.width() * 0.02, -key.height() * 0.02);
    canvas.painter.setOpacity(enabled ? 1 : 0.5);
    // Without its shadow a key couldn't be seen on a card.
    isFunction || !isEnabled() ? canvas.well(key, 14) : canvas.fill(key, 14, theme.card);
    if (held)
        canvas.fill(key, 14, theme.accentTint);
    else if (hoveredPart() == index)
        canvas.fill(key, 14, withOpacity(theme.accentTint, 0.4));
    const double side = std::min(key.width(), key.height());
    const TextStyle word{qRound(15 * std::min(canvas.look.textScale, 1.3)), TextWeight::bold, theme.inkMuted,
                         1};
    // A word that would be tiny is a cross.
    const bool isCross = index == clearKey && 0.7 * textWidth(part.name, word, 1) > key.width() - 12;
    // The word may shrink to 0.7 of its width before the cross takes over: on a key 112 wide, 100
    // are free, enough for a word of about 142.
    if (index == eraseKey || isCross) {
        const double icon = std::clamp(side * 0.34, 18.0, 28.0);
        canvas.icon({key.center() - QPointF(icon, icon) / 2, QSizeF(icon, icon)},
                    isCross ? KitIconName::close : KitIconName::backspace, theme.inkMuted);
    } else if (index == clearKey) {
        paintText(canvas.painter, key.adjusted(6, 0, -6, 0), part.name, word,
                  {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
    } else {
        // Large texts make the digits larger as far as their keys have room.
        const double most = std::min(side * 0.36 * canvas.look.textScale, side * 0.55);
        // With a side of 69 the digit is 25 at text scale 1; at scale 2 the limit of 0.55 of the
        // side stops it at 38.
        const TextStyle digit{qRound(std::clamp(most, 18.0, 44.0)),
                              TextWeight::bold,
                              isFunction ? theme.inkMuted : theme.ink,
                              1,
                              0,
                              true};
        paintText(canvas.painter, key.adjusted(6, 0, -6, 0), part.name, digit,
                  {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
    }
    // The keys share one painter, so a faded one must not pass its opacity on.
    canvas.painter.setOpacity(1);
}

void Keypad::paint(Canvas& canvas, QRectF) {
    for (int i = 0; i < partCount(); ++i)
        paintKey(canvas, i);
}

}  // namespace zeq
