#pragma once

#include "app/kit/control.h"
#include "app/kit/look/kit_icon_name.h"

namespace zeq {

/// A section of the main menu, as every form of the menu shows it.
struct MenuEntry {
    QString id;
    QString label;
    KitIconName icon = KitIconName::menu;
    /// The keys that lead there; its tip tells them.
    QString keys = {};
    bool operator==(const MenuEntry&) const = default;
};

/// Who works at the till, at the foot of the menu.
struct SignedInPerson {
    QString name;
    QString clock;
    std::function<void()> lock;
};

/// One row of the side menu; compact, it is an icon whose label shows as its tip. The arrows lead from row to
/// row.
class MenuEntryButton : public Control {
    Q_OBJECT
  public:
    MenuEntryButton(const QString& key, const MenuEntry& entry, Work work, QWidget* parent = nullptr);
    void setEntry(const MenuEntry& entry);
    void setSelected(bool selected);
    void setCompact(bool compact);

    bool isChecked() const override { return selected_; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {compact_ ? 56.0 : 196.0, 48}; }
    QSizeF leastSize() const override { return {48, 48}; }
    const Shadows* shadows() const override;
    double pressedScale() const override { return 1; }
    void keyPressEvent(QKeyEvent* event) override;

  private:
    void showTip();

    MenuEntry entry_;
    bool selected_ = false;
    bool compact_ = false;
    Glide chosen_;
};

/// One place of the bar below narrow windows.
class BottomBarItem : public Control {
    Q_OBJECT
  public:
    BottomBarItem(const QString& key, const MenuEntry& entry, Work work, QWidget* parent = nullptr);
    void setEntry(const MenuEntry& entry);
    void setSelected(bool selected);

    bool isChecked() const override { return selected_; }
    std::optional<FocusMark> focusMark() const override { return FocusMark{box()}; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {76, 68}; }
    QSizeF leastSize() const override { return {48, 68}; }

  private:
    MenuEntry entry_;
    bool selected_ = false;
};

/// The till's sign on its tile. With work it opens or folds the menu.
class BrandTile : public Control {
    Q_OBJECT
  public:
    explicit BrandTile(Work work = {}, QWidget* parent = nullptr);

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {44, 44}; }
};

/// A person's first letter on a disc.
class PersonMark : public Control {
    Q_OBJECT
  public:
    explicit PersonMark(double side, Work work = {}, QWidget* parent = nullptr);
    void setName(const QString& name);

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {side_, side_}; }
    double radius() const override { return 999; }

  private:
    double side_;
    QString name_;
};

}  // namespace zeq
