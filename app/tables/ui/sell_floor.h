#pragma once

#include "app/core/observable.h"
#include "app/kit/action.h"
#include "app/tables/floor_facts.h"
#include "app/tables/tables_module.h"

namespace zeq {

class Box;
class FloorTableList;
class HeldTable;
class KitButton;
class KitEmptyState;
class KitSegmentedChoice;
class KitToggleChip;
class Label;
class ReservationsList;
class SellFloorPlan;
class SellFloorRail;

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
    enum class Mode { plan, list, reservations };
    enum class Filter { all, mine, bill };

    QWidget* makeHead();
    QWidget* makeBody();
    void watchAll();
    void refresh();
    void showHead(const FloorFacts& facts, const std::vector<DiningTable>& tables,
                  const std::vector<Hall>& halls);
    void showPlan(const FloorFacts& facts, const std::vector<DiningTable>& tables, const Hall& hall);
    void showRail(const FloorFacts& facts, const std::vector<DiningTable>& tables, const Hall& hall);
    void showList(const FloorFacts& facts, const std::vector<Hall>& halls);
    void arrange();

    bool passes(const TablesState& state, const DiningTable& table) const;
    std::optional<QString> ownStaffId() const;
    std::optional<Tugriks> totalOf(const TablesState& state, const QString& tableId) const;
    int hallPlace(const std::vector<Hall>& halls) const;

    Task<> openTable(QString tableId);
    void openOnThisTill(const QString& tableId, std::optional<int> guests);
    void choose(Filter filter);

    TablesModule& tables_;
    const Host& host_;
    Mode mode_ = Mode::plan;
    Filter filter_ = Filter::all;
    QString hall_;
    /// Of another till, whose order shows.
    QString heldTableId_;
    QString firstFree_;

    KitSegmentedChoice* modes_;
    KitButton* reserve_;
    Label* scopeNote_;
    Box* tools_;
    QWidget* toolRow_;
    KitSegmentedChoice* halls_;
    QWidget* hallScroll_;
    KitToggleChip* all_;
    KitToggleChip* mine_;
    KitToggleChip* bill_;
    KitButton* takeAway_;
    KitButton* newTable_;
    Label* reasons_;
    KitEmptyState* empty_;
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
