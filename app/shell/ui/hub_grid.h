#pragma once

#include "app/kit/control.h"

class QScrollArea;

namespace zeq {

/// A page that a menu section offers.
struct HubEntry {
    QString id;
    QString title;
    QString subtitle;
    KitIconName icon = KitIconName::info;
    Work open = {};
};

class HubCard : public Control {
    Q_OBJECT
  public:
    explicit HubCard(const QString& key, QWidget* parent = nullptr);
    void setEntry(const HubEntry& entry, int place);
    /// What its texts need in this width, with the icon beside them.
    double leastHeight(double width) const;
    /// Cards side by side keep the same room for their notes, so that their titles stand in line.
    void setNoteRoom(double height);
    double noteHeight(QSizeF size) const;

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {260, 180}; }
    double radius() const override { return 22; }
    const Shadows* shadows() const override { return &look().surface().shadowCard; }
    double pressedScale() const override { return 1; }

  private:
    struct Shape;
    Shape shape(QSizeF size) const;
    TextStyle titleStyle(bool isRow) const;
    TextStyle noteStyle(bool isRow) const;

    QString title_;
    QString subtitle_;
    KitIconName icon_ = KitIconName::info;
    int place_ = 0;
    double noteRoom_ = 0;
};

/// The cards of a menu section. They fill the grid's place; when they would become too low, they scroll.
/// Their keys are the grid's, "-card-" and the entry's id.
class HubGrid : public QWidget {
    Q_OBJECT
  public:
    explicit HubGrid(const QString& key, QWidget* parent = nullptr);

    /// Cards are kept by their ids, with their focus.
    void setEntries(const std::vector<HubEntry>& entries);

    QSize sizeHint() const override;

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

  private:
    void arrange();
    void moveTo(QWidget* place);

    std::vector<HubCard*> cards_;
    QScrollArea* scroll_;
    QWidget* page_;
};

/// How many cards stand side by side.
int hubColumns(const Look& look, int cards);

}  // namespace zeq
