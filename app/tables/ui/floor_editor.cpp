/*
 * Shows the branch's tables as one plan for each hall or as a single list, narrowed by hall, state
 * and search words, and opens them for editing. The controls for filters and view only change a
 * field such as `hall_` or `isList_` and then ask `refresh_`; refresh() alone brings the widgets
 * in line with those fields and the data. A pressed row, a table chosen on a plan and the button
 * for a new table all lead to edit(), which waits for the table editor and refreshes before and
 * after it. A move on a plan goes straight to the store.
 */
#include "app/tables/ui/floor_editor.h"

#include "app/core/literals.h"
#include "app/core/search_words.h"
#include "app/core/usual_texts.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/wrap.h"
#include "app/kit/marks/label.h"
#include "app/kit/stage.h"
#include "app/kit/tables/data_table_view.h"
#include "app/kit/tables/filter_summary.h"
#include "app/kit/tables/list_page.h"
#include "app/server/staff_access.h"
#include "app/tables/ui/floor_canvas.h"
#include "app/tables/ui/table_editor.h"

namespace zeq {

namespace {

const QString helpText =
    u"Танхим бүрийн ширээ байрлалын дугаараар эрэмбэлэгдэнэ. Ширээ горимд захиалгыг Борлуулах цэснээс ширээгээр авна."_s;
const QString dragText = u" Ширээг чирж зөөнө, буланг чирж томруулна."_s;

std::vector<ListColumn> columns() {
    return {{.key = u"name"_s,
             .label = u"Нэр"_s,
             .cell = [](const DiningTable& table) { return toneTextCell(table.name); }},
            {.key = u"zone"_s,
             .label = u"Танхим"_s,
             .cell = [](const DiningTable& table) { return toneTextCell(table.zone); }},
            {.key = u"seats"_s,
             .label = u"Суудал"_s,
             .cell = [](const DiningTable& table) { return toneTextCell(QString::number(table.seats)); },
             .number = [](const DiningTable& table) { return std::optional(double(table.seats)); }},
            {.key = u"position"_s,
             .label = u"Байрлал"_s,
             .cell = [](const DiningTable& table) { return toneTextCell(QString::number(table.position)); },
             .number = [](const DiningTable& table) { return std::optional(double(table.position)); }},
            ListColumn::active([](const DiningTable& table) { return table.active; })};
}

}  // namespace

FloorEditor::FloorEditor(TablesModule& tables, const Host& host, QWidget* parent)
    : QWidget(parent), tables_(tables), host_(host), action_(this), refresh_(this, [this] { refresh(); }) {
    setObjectName(u"floor-editor"_s);
    auto* all = column();
    // The head and the body create the widgets that refresh() writes to, so the first refresh has
    // to come after both.
    all->gap(16).add(makeHead()).add(makeBody(), 1);
    column(this)->add(new KitPaddedPanel(holder(all)), 1);
    bindKey(this, Qt::CTRL | Qt::Key_F, [this] { search_->focusAnew(); });
    // What refresh() draws from: the tables, the branch they belong to, and who is signed in, on
    // whom the right to change them depends.
    refresh_.watch(tables.open().tables());
    refresh_.watch(host.answer(CurrentBranchQuery{}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh();
}

// Most texts stay empty here, as they depend on the data: refresh() and showFilters() fill them
// in, and the halls to choose from as well.
QWidget* FloorEditor::makeHead() {
    help_ = paragraph({}, {.size = 13, .colour = &SurfaceTheme::inkMuted});
    search_ = new KitSearchField(u"floor-search"_s, u"Хайх"_s);
    connect(search_, &KitTextField::textEdited, this, [this] { refresh_.ask(); });
    hallChoice_ = filterSelect(u"floor-filter-zone"_s, u"Танхим"_s);
    viewChoice_ = filterSelect(u"floor-filter-view"_s, u"Харагдац"_s);
    viewChoice_->setOptions({{.key = u"floor-view-plan"_s, .text = u"Зураглал"_s},
                             {.key = u"floor-view-list"_s, .text = u"Жагсаалт"_s}});
    viewChoice_->whenChosen([this](int place) {
        // Place 1 is the list, by the order of the options set just above.
        isList_ = place == 1;
        refresh_.ask();
    });
    snap_ = new KitToggleChip(u"floor-snap"_s, u"Торонд наах"_s);
    snap_->whenPressed([this] {
        snaps_ = !snaps_;
        refresh_.ask();
    });
    new_ = newRecordButton(u"floor-new"_s, u"Шинэ ширээ"_s);
    refusal_ = noteText({}, u"floor-new-reason"_s);
    summary_ = new FilterSummary(u"floor"_s, [this] { clearFilters(); });
    // showFilters() finds the chips by their index, so it relies on this order: all, active,
    // inactive.
    const std::pair<QString, std::optional<bool>> states[] = {
        {u"all"_s, std::nullopt}, {u"active"_s, true}, {u"inactive"_s, false}};
    auto* filters = new Wrap;
    filters->add(hallChoice_).add(viewChoice_);
    for (const auto& [name, state] : states) {
        auto* chip = new KitToggleChip(u"floor-filter-"_s + name, {});
        // The state is copied into the call, which outlives this array.
        chip->whenPressed([this, state = state] {
            active_ = state;
            refresh_.ask();
        });
        states_.push_back(chip);
        filters->add(chip);
    }
    filters->add(snap_).add(summary_);
    search_->whenArrowDown([this] {
        if (isList_) list_->focusFirstRow();
    });
    auto* toolbar = holder(&row()->gap(16).add(search_, 1).add(new_));
    return new ListHeaderBox({help_, toolbar, refusal_, holder(filters)});
}

// The empty state, the plans and the list share one column, and each would take all of its room.
// refresh() shows exactly one of them at a time.
QWidget* FloorEditor::makeBody() {
    empty_ = new KitEmptyState(u"floor-empty"_s, {.title = {}, .icon = KitIconName::floorPlan});
    hallRows_ = column();
    hallRows_->insets(4).gap(24);
    scroll_ = new ScrollBox(holder(&column()->add(hallRows_).stretch()));
    scroll_->setObjectName(u"floor-table-scroll"_s);
    scroll_->takeRest();
    list_ = new DataTableView(u"floor"_s, columns(), [](const DiningTable& table) { return table.id; });
    list_->whenRowPressed([this](const DiningTable& table) {
        // Only the id is kept, as the table itself belongs to rows that the next refresh replaces.
        action_.run([this, id = table.id] { return edit(id); }, u"edit a table"_s);
    });
    return holder(&column()->add(empty_, 1).add(scroll_, 1).add(list_, 1));
}

// This leaves the active state out on purpose: the chips' counts need the tables found by hall and
// words whichever chip is chosen.
bool FloorEditor::isFound(const DiningTable& table) const {
    if (hall_ && *hall_ != table.zone) return false;
    return SearchWords(search_->text()).fitAny({table.name, table.zone});
}

bool FloorEditor::isShown(const DiningTable& table) const {
    return isFound(table) && (!active_ || *active_ == table.active);
}

bool FloorEditor::isFiltered() const {
    // A search of nothing but spaces doesn't count as a filter.
    return hall_ || active_ || !search_->text().trimmed().isEmpty();
}

// The choice of plan or list and the snapping stay as they are, for they hide no tables.
void FloorEditor::clearFilters() {
    search_->setText({});
    hall_.reset();
    active_.reset();
    refresh_.ask();
}

void FloorEditor::refresh() {
    // The tables are taken hall by hall, so the list has them in the same order as the plans.
    const std::vector<Hall> halls = tablesByZone(tables_.branchTables());
    std::vector<DiningTable> shown;
    for (const Hall& hall : halls)
        std::ranges::copy_if(hall.tables, std::back_inserter(shown),
                             [this](const DiningTable& table) { return isShown(table); });
    help_->setText(isList_ ? helpText : helpText + dragText);
    showFilters(halls);
    const bool isEmpty = shown.empty();
    setShown(empty_, isEmpty);
    setShown(scroll_, !isEmpty && !isList_);
    setShown(list_, !isEmpty && isList_);
    setShown(snap_, !isList_);
    snap_->setSelected(snaps_);
    // The invitation to add tables appears only if the branch has none and no filter is set.
    // Otherwise an empty page means that nothing fits the filters.
    empty_->setText({.title = !halls.empty() || isFiltered() ? nothingFoundText
                                                             : u"Ширээ алга. Танхимын ширээгээ нэмнэ үү."_s,
                     .icon = KitIconName::floorPlan});
    // Only the view on show is filled. The other one keeps its old content until the choice of
    // view asks for a refresh.
    if (isList_) {
        list_->setRows(std::move(shown));
        list_->markRows([id = opened_](const DiningTable& table) { return table.id == id; });
    } else {
        showHalls(halls);
    }
}

// Counts over all halls, then sets the filters to match. Say the branch has 10 tables, the hall
// and the words fit 6, and 4 of those are active: the chips read 6, 4 and 2, and with the inactive
// ones chosen the summary gets 2 of 10.
void FloorEditor::showFilters(const std::vector<Hall>& halls) {
    std::vector<PopupRow> options{{.text = u"Бүх бүс"_s}};
    QStringList names;
    int all = 0, found = 0, active = 0, shown = 0, selected = 0;
    for (const Hall& hall : halls) {
        options.push_back({.key = u"floor-filter-zone-"_s + hall.name, .text = hall.name});
        names << hall.name;
        // The name has just been added, so the count of names is its place among the options: the
        // first hall is 1, after "all halls" at 0.
        if (hall_ == hall.name) selected = int(names.size());
        for (const DiningTable& table : hall.tables) {
            ++all;
            found += isFound(table);
            active += isFound(table) && table.active;
            shown += isShown(table);
        }
    }
    hallChoice_->setOptions(std::move(options));
    hallChoice_->setSelected(selected);
    // The names are copied along with the options, so a place means the hall that was on offer
    // when it was chosen, even if the halls have changed since. Place 1 is names[0].
    hallChoice_->whenChosen([this, names](int place) {
        hall_ = place == 0 ? std::nullopt : std::optional(names[place - 1]);
        refresh_.ask();
    });
    viewChoice_->setSelected(isList_ ? 1 : 0);
    summary_->set(shown, all, isFiltered());
    const QString texts[] = {u"Бүгд (%1)"_s.arg(found), u"Идэвхтэй (%1)"_s.arg(active),
                             u"Идэвхгүй (%1)"_s.arg(found - active)};
    for (int i = 0; i < 3; ++i)
        states_[size_t(i)]->setText(texts[i]);
    states_[0]->setSelected(!active_);
    // An empty `active_` equals neither true nor false, so exactly one of the three chips is
    // selected.
    states_[1]->setSelected(active_ == true);
    states_[2]->setSelected(active_ == false);

    const auto refusal = permissionRefusal(host_, Permission::locationsWrite);
    // A new table needs the permission and a branch whose id is known. Only a lacking permission
    // is explained in the note below; without a branch the button just has nothing to do.
    const bool mayAdd = !refusal && !host_.answer(CurrentBranchQuery{})->id.isEmpty();
    new_->whenPressed(mayAdd ? Work([this] { return edit({}); }) : Work());
    refusal_->setText(refusal.value_or(QString()));
    setShown(refusal_, refusal.has_value());
}

FloorEditor::HallPart FloorEditor::makeHall(size_t place) {
    HallPart part;
    part.title = new Label({}, {.size = 16, .weight = TextWeight::heavy});
    // Named by place and not by hall, because the same part shows another hall once the filters
    // change.
    part.title->setObjectName(u"floor-zone-%1"_s.arg(place));
    part.note = new Label({}, {.size = 13, .colour = &SurfaceTheme::inkMuted});
    part.canvas = new FloorCanvas(u"floor-canvas-%1"_s.arg(place));
    part.canvas->whenSelected(
        [this](const QString& id) { action_.run([this, id] { return edit(id); }, u"edit a table"_s); });
    part.all = holder(&column()->add(part.title).add(part.note).space(8).add(part.canvas));
    hallRows_->add(part.all);
    return part;
}

// The parts are reused by place and never taken down. With halls A, B and C on the page, choosing
// B puts it into part 0 and hides parts 1 and 2; choosing all again fills them anew without
// building anything.
void FloorEditor::showHalls(const std::vector<Hall>& halls) {
    size_t place = 0;
    for (const Hall& hall : halls) {
        std::vector<DiningTable> shown;
        std::ranges::copy_if(hall.tables, std::back_inserter(shown),
                             [this](const DiningTable& table) { return isShown(table); });
        // A hall without a fitting table takes no place, so the parts in use stay together at the
        // front.
        if (shown.empty()) continue;
        if (place == halls_.size()) halls_.push_back(makeHall(place));
        showHall(halls_[place++], hall, std::move(shown));
    }
    for (size_t i = 0; i < halls_.size(); ++i)
        setShown(halls_[i].all, i < place);
}

void FloorEditor::showHall(HallPart& part, const Hall& hall, std::vector<DiningTable> shown) {
    // The seats and tables are counted over the whole hall, not just those shown: a hall of 8
    // tables still reads 8 when a search leaves 2 on the plan.
    int seats = 0;
    for (const DiningTable& table : hall.tables)
        seats += table.seats;
    part.title->setText(hall.name);
    part.note->setText(u"%1 ширээ · %2 суудал"_s.arg(hall.tables.size()).arg(seats));
    part.canvas->setTables(std::move(shown));
    part.canvas->setSelected(opened_);
    part.canvas->setSnaps(snaps_);
    // Asked again on each refresh, as another person may have signed in. With an empty call the
    // canvas has no handles and takes neither drags nor arrows.
    const bool mayMove = !permissionRefusal(host_, Permission::locationsWrite);
    // A refused move springs back by itself.
    part.canvas->whenMoved(
        mayMove ? [this](const QString& id, const QRect& place) { tables_.store().place(id, place); }
                : std::function<void(const QString&, const QRect&)>());
    // The saved view is put back only when the part changes to another hall. Doing it on each
    // refresh would disturb the view while someone is at work on the plan.
    if (part.name == hall.name) return;
    part.name = hall.name;
    // The prefix keeps the editor's view of a hall apart from one stored under the plain name.
    const QString key = u"editor:"_s + hall.name;
    const auto saved = tables_.planViews().find(key);
    part.canvas->setView(saved == tables_.planViews().end() ? std::nullopt : std::optional(saved->second));
    part.canvas->whenViewChanged([this, key](const PlanView& view) { tables_.planViews()[key] = view; });
}

// An empty id begins a new table, with the current branch and the chosen hall filled in. The id
// comes by value because it is needed again after the wait, when the caller's string may be gone.
Task<> FloorEditor::edit(QString tableId) {
    const DiningTable* known = tableWithId(*tables_.open().tables(), tableId);
    DiningTable table{.branchId = host_.answer(CurrentBranchQuery{})->id, .zone = hall_.value_or(QString())};
    // The table is copied before the wait, since the store may replace its list meanwhile. After
    // it `known` only tells an old table from a new one and isn't followed.
    if (known) table = *known;
    // While the editor is open, the refresh marks this table in the list or on its plan.
    opened_ = tableId;
    refresh_.ask();
    co_await openTableEditor(this, tables_, host_, table);
    opened_.clear();
    refresh_.ask();
    // After a new table the focus goes to the search; in the list it returns to the row that was
    // edited.
    if (!known)
        search_->setFocus(Qt::OtherFocusReason);
    else if (isList_)
        list_->focusRow(tableId);
}

}  // namespace zeq
