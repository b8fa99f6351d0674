#pragma once

#include "app/kit/painted_parts.h"

namespace zeq {

/// One of several things that can be chosen, such as a service or a time.
struct ChoiceTile {
    QString key;
    QString title;
    /// Below the title; empty for all tiles: they are low.
    QString note = {};
    bool isSelected = false;
    bool isEnabled = true;
    bool operator==(const ChoiceTile&) const = default;
};

/// Tiles in as many columns as fit, for several or for one choice: whoever holds them keeps it.
class ChoiceTiles : public PartsControl {
    Q_OBJECT
  public:
    /// In units.
    ChoiceTiles(const QString& key, double leastWidth, QWidget* parent = nullptr);

    void setTiles(std::vector<ChoiceTile> tiles);
    void whenChosen(std::function<void(int)> call) { chosen_ = std::move(call); }

    int partCount() const override { return int(tiles_.size()); }
    Part part(int index) const override;
    void pressPart(int index) override { chosen_(index); }
    void revealPart(int index) override;

  protected:
    void hideEvent(QHideEvent* event) override;
    std::optional<FocusMark> partMark(int index) const override;
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {4 * leastWidth_, heightIn(4 * leastWidth_)}; }
    QSizeF leastSize() const override { return {leastWidth_, tileHeight()}; }
    std::optional<double> heightAt(double width) const override { return heightIn(width); }

  private:
    bool hasNotes() const;
    int columnsIn(double width) const;
    double tileHeight() const;
    double heightIn(double width) const;
    QRectF tileBox(int index) const;
    void paintTile(Canvas& canvas, QRectF box, const ChoiceTile& tile, bool isTouched) const;
    TextStyle titleStyle() const;
    TextStyle noteStyle() const;

    double leastWidth_;
    std::vector<ChoiceTile> tiles_;
    std::function<void(int)> chosen_;
};

}  // namespace zeq
