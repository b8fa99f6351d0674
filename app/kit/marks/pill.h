#pragma once

#include "app/kit/look/tone.h"
#include "app/kit/marks/toned_tile.h"
#include "app/kit/painted_parts.h"

namespace zeq {

/// Badges stand in rows; status pills stand alone and may be pressed.
enum class PillLook { badge, status };

struct PillColours {
    QColor ground;
    QColor text;
    const Shadows* shadow = nullptr;
    TextWeight weight = TextWeight::heavy;
};
PillColours pillColours(const AppTheme& theme, Tone tone, PillLook look = PillLook::badge);

/// For badges that a row paints itself: shadow, ground and text, as large as `badgeSize`.
void paintBadge(Canvas& canvas, QRectF box, const QString& text, Tone tone);
QSizeF badgeSize(const Look& look, const QString& text);

/// A short text on a ground with round ends.
class Pill : public Control {
    Q_OBJECT
  public:
    Pill(PillLook look, const QString& text, Tone tone, const QString& key = {}, QWidget* parent = nullptr);
    void setText(const QString& text, Tone tone);
    Tone tone() const { return tone_; }

    QAccessible::Role accessibleRole() const override {
        return hasWork() ? QAccessible::Button : QAccessible::StaticText;
    }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override;
    double radius() const override { return 999; }
    const Shadows* shadows() const override;

  private:
    double dotRoom() const { return look_ == PillLook::status && tone_ == Tone::good ? 16 : 0; }

    PillLook look_;
    QString text_;
    Tone tone_;
};

inline Pill* kitBadge(const QString& text, Tone tone = Tone::plain, const QString& key = {}) {
    return new Pill(PillLook::badge, text, tone, key);
}
inline Pill* kitStatusPill(const QString& text, Tone tone = Tone::plain, const QString& key = {}) {
    return new Pill(PillLook::status, text, tone, key);
}

/// What was chosen, with a button that takes it away; the text gives way, the button never.
class RemovableChip : public PartsControl {
    Q_OBJECT
  public:
    /// `remove` names the button: "Мөр хасах".
    RemovableChip(const QString& key, const QString& text, const QString& remove, Work removed,
                  QWidget* parent = nullptr);
    void setText(const QString& text);
    void setMark(RowMark mark);
    /// One of the six tones instead of the plain card.
    void setColour(std::optional<ColourKey> colour);

    int partCount() const override { return 1; }
    Part part(int index) const override;
    void pressPart(int) override { press(); }

  protected:
    std::optional<FocusMark> partMark(int) const override;
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override { return wishedSize().boundedTo({88, wishedSize().height()}); }
    double radius() const override { return 999; }
    const Shadows* shadows() const override;

  private:
    double textStart() const { return mark_.isEmpty() ? 12 : 4 + mark_.sizeIn(look()) + 8; }

    QString text_;
    QString remove_;
    RowMark mark_;
    std::optional<ColourKey> colour_;
};

}  // namespace zeq
