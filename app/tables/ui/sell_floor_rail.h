#pragma once

#include <QWidget>

#include "app/tables/floor_facts.h"

namespace zeq {

class Box;
class Label;
class RowTile;

/// What a hall comes to just now.
struct FloorCounts {
    int free = 0;
    int seated = 0;
    int bill = 0;
    int active = 0;
};

/// A row of the rail.
struct RailRow {
    QString title;
    QString subtitle;
    QString value;
    bool isLate = false;
};

/// Beside the plan: the hall in figures, the kitchens that tables wait for, and who is about to come.
class SellFloorRail : public QWidget {
    Q_OBJECT
  public:
    explicit SellFloorRail(QWidget* parent = nullptr);

    void setCounts(const FloorCounts& counts);
    void setWaits(const std::vector<RailRow>& rows);
    void setArrivals(const std::vector<RailRow>& rows);

  private:
    struct Section {
        QString rowKey;
        Box* rows;
        Label* empty;
        std::vector<RowTile*> tiles;
    };
    struct Figure {
        Label* number;
        Label* caption;
    };
    Section makeSection(const QString& key, const QString& title, const QString& empty, Box* all);
    static void fill(Section& section, const std::vector<RailRow>& rows);

    Figure free_, seated_, bill_;
    Section waits_, arrivals_;
};

}  // namespace zeq
