/*
 * Declares the controls above the floor's tables and the two structs through which their owner
 * deals with them: FloorHeadFacts brings the state in, and Wishes carries the presses out.
 */
#pragma once

#include <QWidget>

#include "app/kit/input/action.h"

namespace zeq {

class Box;
class KitButton;
class KitSegmentedChoice;
class KitToggleChip;
class Label;

// The values double as places in the mode choice, so a new one needs its option at the same place.
enum class FloorMode { plan, list, reservations };
enum class FloorFilter { all, mine, bill };

struct FloorHeadFacts {
    FloorMode mode = FloorMode::plan;
    FloorFilter filter = FloorFilter::all;
    /// "Танхим · 8"
    QStringList halls;
    // A place in `halls`, counted from 0.
    int hall = 0;
    /// Of the hall's tables.
    int wantBill = 0;
    // True by default, so the note about the branch doesn't appear unless the owner says so.
    bool isBranchAssigned = true;
    bool canReserve = false;
    bool isSignedIn = false;
    bool hasTakeAway = false;
    bool hasFreeTable = false;
};

/// What stands above the floor's tables: the ways to look at them, halls, filters and what can be begun.
class FloorHead : public QWidget {
    Q_OBJECT
  public:
    struct Wishes {
        // The mode, filter and hall calls are made without a check, so they must be set.
        std::function<void(FloorMode)> mode;
        std::function<void(FloorFilter)> filter;
        std::function<void(int)> hall;
        Work reserve;
        Work takeAway;
        Work newTable;
    };
    explicit FloorHead(Wishes wishes, QWidget* parent = nullptr);

    void show(const FloorHeadFacts& facts);
    void setNarrow(bool isNarrow);

  private:
    QWidget* makeModes();
    QWidget* makeTools();
    QWidget* makeReasons();
    void showTools(const FloorHeadFacts& facts);

    Wishes wishes_;
    // Empty until the first setNarrow().
    std::optional<bool> isNarrow_;
    KitSegmentedChoice* modes_;
    KitButton* reserve_;
    Label* scope_;
    Box* tools_;
    QWidget* toolRow_;
    KitSegmentedChoice* halls_;
    QWidget* hallScroll_;
    KitToggleChip* all_;
    KitToggleChip* mine_;
    KitToggleChip* bill_;
    KitButton* takeAway_;
    KitButton* newTable_;
    QWidget* reasons_;
    Label* noPerson_;
    Label* noRegister_;
    Label* noFreeTable_;
};

}  // namespace zeq
