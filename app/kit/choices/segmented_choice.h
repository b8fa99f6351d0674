#pragma once

#include "app/kit/painted_parts.h"

namespace zeq {

struct ChoiceOption {
    QString key;
    QString text;
    std::optional<KitIconName> icon = {};
};

/// One of a few values, side by side, with a highlight that slides to the chosen one. It never changes by
/// itself: the screen stores the choice and sets it.
class KitSegmentedChoice : public PartsControl {
    Q_OBJECT
  public:
    explicit KitSegmentedChoice(const QString& key, QWidget* parent = nullptr);

    void setOptions(std::vector<ChoiceOption> options);
    /// -1: none.
    void setSelected(int place);
    int selected() const { return selected_; }
    /// Also when the chosen one is pressed again.
    void whenChosen(std::function<void(int)> call);

    /// Every segment takes an equal share of the whole width.
    void setExpanded(bool expanded);
    void setCompact(bool compact);

    int partCount() const override { return static_cast<int>(options_.size()); }
    Part part(int index) const override;
    void pressPart(int index) override;
    void revealPart(int index) override;

  protected:
    friend class ScrollingChoice;
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override;
    double radius() const override { return 14; }

  private:
    double segmentWidth(int index) const;
    double segmentHeight() const;
    QRectF segment(int index) const;
    QRectF highlight() const;
    double edge() const { return isBare_ ? 0 : 4; }

    std::vector<ChoiceOption> options_;
    std::function<void(int)> chosen_;
    int selected_ = -1;
    bool isExpanded_ = false;
    bool isCompact_ = false;
    /// Its track is painted by whoever holds it.
    bool isBare_ = false;
    QRectF from_;
    Glide way_;
};

/// Has a choice keep the widths of its segments: what doesn't fit scrolls sideways. For categories, tabs and
/// periods.
QWidget* scrollingChoice(KitSegmentedChoice* choice);

/// A round chip that is on or off, such as a reason or a filter.
class KitToggleChip : public Control {
    Q_OBJECT
  public:
    KitToggleChip(const QString& key, const QString& text, QWidget* parent = nullptr);
    void setText(const QString& text);
    /// It has the width for this text, too: chips whose text changes stay where they are.
    void setRoomFor(const QString& text) { change(roomFor_, text); }
    void setSelected(bool selected);
    /// A check stands before the text of a chosen one.
    void setMarked(bool marked) { change(isMarked_, marked); }
    bool isChecked() const override { return selected_; }
    QAccessible::Role accessibleRole() const override { return QAccessible::CheckBox; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    double radius() const override { return 999; }
    const Shadows* shadows() const override;

  private:
    QString text_, roomFor_;
    bool selected_ = false;
    bool isMarked_ = false;
};

}  // namespace zeq
