#pragma once

#include "app/core/observable.h"
#include "app/kit/input/action.h"
#include "app/tables/floor_facts.h"
#include "app/tables/tables_module.h"
#include "app/tables/ui/floor_head.h"

namespace zeq {

class Box;
class FloorTableList;
class HeldTable;
class KitButton;
class KitEmptyState;
class KitMessageBanner;
class Label;
class ReservationsList;
class SellFloorPlan;
class SellFloorRail;
struct SellTile;

/// The tables of the branch as a waiter sees them: a hall's plan, a list, and the reservations. A tap opens a
/// table on this till.
class SellFloor : public QWidget {
    Q_OBJECT
  public:
    SellFloor(TablesModule& tables, const Host& host, QWidget* parent = nullptr);
    ~SellFloor() override;

  protected:
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

  private:
    QWidget* makeHead();
    QWidget* makeBody();
    void watchAll();
    void refresh();
    void showHead(const FloorFacts& facts, const std::vector<DiningTable>& tables,
                  const std::vector<Hall>& halls);
    /// What another till did with guests who would else pay twice.
    std::optional<Takeover> takenFrom(const TablesState& state, const QString& tableId) const;
    SellTile tileOf(const FloorFacts& facts, const DiningTable& table) const;
    void showPlan(const FloorFacts& facts, const Hall& hall);
    void showRail(const FloorFacts& facts, const std::vector<DiningTable>& tables, const Hall& hall);
    void showList(const FloorFacts& facts, const std::vector<Hall>& halls);
    void arrange();

    bool passes(const TablesState& state, const DiningTable& table) const;
    /// Since when other tills' tables may stand differently; none: the till hears of them.
    std::optional<Instant> heardUntil() const;
    std::optional<QString> ownStaffId() const;
    std::optional<Tugriks> totalOf(const TablesState& state, const QString& tableId) const;
    /// That a kitchen should have and hasn't.
    int forgottenLines(const TablesState& state, const QString& tableId) const;
    int hallPlace(const std::vector<Hall>& halls) const;
    void takeAway();
    /// Shows who has booked the table for later, before anybody sits down there.
    Task<> openTable(QString tableId);
    Task<> seatAnywhere();
    Task<> seatGuests(DiningTable table);
    void openOnThisTill(const QString& tableId, std::optional<int> guests);
    /// Why a table stays as it is, and the way to what stands in between.
    void tell(TableError error);

    TablesModule& tables_;
    const Host& host_;
    FloorMode mode_ = FloorMode::plan;
    FloorFilter filter_ = FloorFilter::all;
    QString hall_;
    QStringList hallNames_;
    /// Of another till, whose order shows.
    QString heldTableId_;
    QString firstFree_;

    FloorHead* head_;
    KitMessageBanner* noDay_;
    KitEmptyState* empty_;
    KitButton* addTables_;
    Label* nothing_;
    Box* planRow_;
    QWidget* planPart_;
    QWidget* frame_;
    SellFloorPlan* plan_;
    SellFloorRail* rail_;
    FloorTableList* list_;
    QWidget* listPanel_;
    ReservationsList* reservations_;
    QWidget* floor_;
    HeldTable* held_;
    Action action_;
    Alarm tick_;
    Refresh refresh_;
};

}  // namespace zeq
