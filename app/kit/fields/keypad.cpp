#include "app/kit/fields/keypad.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr double gap = 8;
constexpr double lowestKey = 40;
constexpr int clearKey = 9;
constexpr int eraseKey = 11;
constexpr int pointKey = 12;

}  // namespace

double keypadKeySize(double width, double height, double most) {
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

void Keypad::setWide(bool wide) {
    isWide_ = wide;
    updateGeometry();
    update();
}

void Keypad::setMostKey(double side) {
    if (side == mostKey_) return;
    mostKey_ = side;
    updateGeometry();
    update();
}

double Keypad::heightOfKeys(double key) const {
    return rows() * key + (rows() - 1) * gap;
}

QSizeF Keypad::wishedSize() const {
    const double key = std::min(mostKey_, isWide_ ? 64.0 : 84.0);
    return {3 * std::min(mostKey_, 84.0) + 2 * gap, heightOfKeys(key)};
}

QSizeF Keypad::leastSize() const {
    return {3 * lowestKey + 2 * gap, heightOfKeys(lowestKey)};
}

QSizeF Keypad::keySize() const {
    const QRectF all = box();
    const double high = std::min((all.height() - (rows() - 1) * gap) / rows(), mostKey_);
    const double wide = (all.width() - 2 * gap) / 3;
    if (isWide_) return {wide, high};
    const double side = std::min(high, wide);
    return {side, side};
}

QRectF Keypad::keyBox(int index) const {
    const QSizeF key = keySize();
    const QRectF all = box();
    const double left = (all.width() - 3 * key.width() - 2 * gap) / 2;
    const double top = (all.height() - heightOfKeys(key.height())) / 2;
    if (index == pointKey)
        return {left, top + 4 * (key.height() + gap), 3 * key.width() + 2 * gap, key.height()};
    return {left + index % 3 * (key.width() + gap), top + index / 3 * (key.height() + gap), key.width(),
            key.height()};
}

Part Keypad::part(int index) const {
    Part part{.box = keyBox(index)};
    if (index == clearKey) {
        part.key = u"keypad-clear"_s;
        part.name = u"Арилгах"_s;
    } else if (index == eraseKey) {
        part.key = u"keypad-erase"_s;
        part.name = part.tip = u"Нэг орон устгах"_s;
    } else if (index == pointKey) {
        part.key = u"keypad-point"_s;
        part.name = u"."_s;
        part.enabled = pointEnabled_;
    } else {
        part.name = index == 10 ? u"0"_s : QString::number(index + 1);
        part.key = u"keypad-"_s + part.name;
    }
    return part;
}

void Keypad::pressPart(int index) {
    if (index == clearKey) {
        if (cleared_) cleared_();
    } else if (index == eraseKey) {
        if (erased_) erased_();
    } else if (typed_) {
        typed_(part(index).name);
    }
}

std::vector<ShadowCaster::Cast> Keypad::partShadows() const {
    std::vector<Cast> casts;
    for (int i = 0; i < partCount() && isEnabled(); ++i) {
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
    if (held) key.adjust(key.width() * 0.02, key.height() * 0.02, -key.width() * 0.02, -key.height() * 0.02);
    canvas.painter.setOpacity(enabled ? 1 : 0.5);
    canvas.fill(key, 14, isFunction ? theme.well : theme.card);
    if (held)
        canvas.fill(key, 14, theme.accentTint);
    else if (hoveredPart() == index)
        canvas.fill(key, 14, withOpacity(theme.accentTint, 0.4));
    const double side = std::min(key.width(), key.height());
    if (index == eraseKey) {
        const double icon = std::clamp(side * 0.34, 18.0, 28.0);
        canvas.icon({key.center() - QPointF(icon, icon) / 2, QSizeF(icon, icon)}, KitIconName::backspace,
                    theme.inkMuted);
    } else {
        // Digits are as large as their keys, whatever the text scale is.
        const int size = index == clearKey ? 15 : qRound(std::clamp(side * 0.36, 18.0, 32.0));
        const TextStyle style{size, TextWeight::bold, isFunction ? theme.inkMuted : theme.ink, 1, 0, true};
        paintText(canvas.painter, key.adjusted(6, 0, -6, 0), part.name, style,
                  {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
    }
    canvas.painter.setOpacity(1);
    paintPartFocus(canvas, index, key, 14);
}

void Keypad::paint(Canvas& canvas, QRectF) {
    for (int i = 0; i < partCount(); ++i)
        paintKey(canvas, i);
}

KeypadSplitLayout::KeypadSplitLayout(QWidget* list, QWidget* column, Keypad* keypad, double rowHeight,
                                     QWidget* parent)
    : QWidget(parent), list_(list), column_(column), keypad_(keypad), rowHeight_(rowHeight) {
    list_->setParent(this);
    column_->setParent(this);
    list_->show();
    column_->show();
}

QSize KeypadSplitLayout::sizeHint() const {
    return lookOf(this).px(QSizeF(640, 480));
}

void KeypadSplitLayout::arrange() {
    const Look& look = lookOf(this);
    const QSizeF size = look.units(QSizeF(this->size()));
    const auto place = [&](QWidget* widget, double x, double y, double width, double height) {
        widget->setGeometry(look.px(x), look.px(y), look.px(width), look.px(height));
    };
    // What stands in the column besides the keys.
    const double rest = look.units(column_->minimumSizeHint().height() - keypad_->minimumSizeHint().height());
    const bool isTall = look.layout() == ScreenLayout::tall;
    if (!isTall) {
        const double key = keypadKeySize(size.width() / 2, size.height() - rest);
        const double width = 3 * key + 2 * gap;
        keypad_->setWide(false);
        keypad_->setMostKey(key);
        place(list_, 0, 0, size.width() - width - 24, size.height());
        return place(column_, size.width() - width, 0, width, rest + keypad_->heightOfKeys(key));
    }
    const bool isNarrow = size.width() < 480;
    const double wide = isNarrow ? (size.width() - 2 * gap) / 3 : keypadKeySize(size.width());
    // Three people stay in view.
    const double high = isNarrow ? std::clamp((size.height() - rest - 3 * rowHeight_ - 4 * gap) / 4, 44.0,
                                              std::max(44.0, wide))
                                 : wide;
    const double pad = rest + keypad_->heightOfKeys(high);
    const int rows = std::max(1, qFloor((size.height() - pad - gap) / rowHeight_));
    const double width = isNarrow ? size.width() : 3 * wide + 2 * gap;
    keypad_->setWide(isNarrow);
    keypad_->setMostKey(high);
    place(list_, 0, 0, size.width(), rows * rowHeight_);
    place(column_, (size.width() - width) / 2, size.height() - pad, width, pad);
}

bool KeypadSplitLayout::event(QEvent* event) {
    if (event->type() == QEvent::LayoutRequest || event->type() == lookChangeEvent()) arrange();
    return QWidget::event(event);
}

}  // namespace zeq
