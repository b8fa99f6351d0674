/*
 * Declares a message banner that is a control with at most one part, its action. The tone, through
 * isAlert(), chooses between two sets of measures, which the text, height and paint code share.
 * Since the height follows from the wrapped text, layouts get it for a given width from
 * heightAt().
 */
#pragma once

#include "app/kit/marks/pill.h"

namespace zeq {

/// A message above a form or list, in the colour of its tone, with one thing to do about it. Hidden while it
/// has no text.
class KitMessageBanner : public PartsControl {
    Q_OBJECT
  public:
    explicit KitMessageBanner(const QString& key, const QString& text = {}, Tone tone = Tone::plain,
                              QWidget* parent = nullptr);
    void setText(const QString& text, Tone tone);
    void setAction(const QString& key, const QString& label, Work work);

    int partCount() const override { return action_.isEmpty() ? 0 : 1; }
    Part part(int index) const override;
    // There is one part at most, so the index isn't needed and the work given to setAction() runs.
    void pressPart(int) override { press(); }
    QAccessible::Role accessibleRole() const override { return QAccessible::AlertMessage; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    // So wide that ordinary text doesn't wrap, which gives the lowest height; heightAt() answers
    // for the real width.
    QSizeF leastSize() const override { return {160, heightOf(1e4)}; }
    std::optional<double> heightAt(double width) const override { return heightOf(width); }
    double radius() const override { return isAlert() ? 18 : 14; }
    const Shadows* shadows() const override;

  private:
    bool isAlert() const { return tone_ == Tone::problem || tone_ == Tone::care; }
    TextStyle textStyle() const;
    int lines() const { return look().textScale > 1.4 ? 6 : 3; }
    QSizeF actionSize() const;
    // Left edge, mark and gap: 42 with the alert icon, 54 with the larger glyph. paint() places
    // the marks by the same numbers.
    double textStart() const { return isAlert() ? 14 + 18 + 10 : 10 + 32 + 12; }
    double textRoom(double width) const;
    double heightOf(double width) const;

    QString text_;
    Tone tone_;
    QString action_;
    QString actionKey_;
};

}  // namespace zeq
