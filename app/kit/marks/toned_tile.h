#pragma once

#include "app/kit/control.h"

namespace zeq {

/// What a thing's colour is picked by, so that it is the same on every screen: its name, its id, a fixed
/// word, or a number.
class ColourKey {
  public:
    ColourKey(const QString& text);
    ColourKey(qint64 number) : place_(static_cast<int>(qAbs(number % 6))) {}
    /// In the theme's six tones.
    int place() const { return place_; }

  private:
    int place_;
};

TonePair paletteColorFor(const SurfaceTheme& theme, const ColourKey& key);

void paintTonedDisc(Canvas& canvas, QRectF box, const TonePair& tone);
/// The first letter of a name.
void paintMonogram(Canvas& canvas, QRectF box, const QString& name, const TonePair& tone);
void paintIconTile(Canvas& canvas, QRectF box, KitIconName icon, const TonePair& tone);

/// What stands at the start of a row or card: a name's first letter, an icon, or nothing.
struct RowMark {
    std::optional<KitIconName> icon = {};
    /// For a letter.
    QString name = {};
    std::optional<ColourKey> colourKey = {};
    double size = 44;
    /// A fixed tone instead of the one that the key picks.
    TonePair SurfaceTheme::*tone = nullptr;

    /// Grows with the texts beside it, up to a point.
    double sizeIn(const Look& look) const { return size * std::min(look.textScale, 1.3); }
    bool isEmpty() const { return !icon && name.isEmpty(); }
    TonePair toneIn(const SurfaceTheme& theme) const;
    /// At the left edge, in the middle of the height.
    void paint(Canvas& canvas, QRectF box) const;
};

/// A mark of its own in a layout.
class TonedTile : public Control {
    Q_OBJECT
  public:
    explicit TonedTile(RowMark mark, const QString& key = {}, QWidget* parent = nullptr);
    void setMark(RowMark mark);
    QAccessible::Role accessibleRole() const override { return QAccessible::Graphic; }

  protected:
    void paint(Canvas& canvas, QRectF box) override { mark_.paint(canvas, box); }
    QSizeF wishedSize() const override { return QSizeF(1, 1) * mark_.sizeIn(look()); }

  private:
    RowMark mark_;
};

inline TonedTile* monogram(const QString& name, double size = 44) {
    return new TonedTile({.name = name, .size = size});
}
inline TonedTile* iconTile(KitIconName icon, double size = 44) {
    return new TonedTile({.icon = icon, .size = size});
}

}  // namespace zeq
