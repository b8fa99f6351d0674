/*
 * Asks a waiter, in dialogs, what to do with a table and carries out the answer. Each ask function
 * builds a frame whose buttons come from answerButton(), then waits in showAppDialog() for a value
 * or for none when the dialog is dismissed. openTableMenu() ties them together: it notes how the
 * table stands, asks for an action, asks a second question for guests or staff, and passes the
 * result to OpenTables. The ask functions change no table themselves.
 */
#include "app/tables/ui/table_dialogs.h"

#include <QPointer>

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/wrap.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/rows/row_tile.h"
#include "app/kit/stage.h"

namespace zeq {

namespace {

enum class TableMenuAction { staff, guests, bill, free };

/// What can be done with a table just now.
struct TableMenu {
    QString name;
    /// Another till holds it; empty: none does.
    QString holder;
    // The flags are a snapshot from when the menu opens. isHeldHere decides whether more than the
    // waiter can be changed; hasOrder withholds the row that frees the table.
    bool isHeldHere = false;
    bool hasOrder = false;
    bool billRequested = false;
};

// A button with a value answers with it, and one without dismisses the dialog, which is how the
// cancel buttons are made. Both the answer and the value are copied into the handler, since it
// runs long after this function has returned.
template <class T>
KitButton* answerButton(const QString& key, const QString& label, KitButtonTone tone, const Answer<T>& answer,
                        std::optional<T> value = {}) {
    auto* button = new KitButton(key, label, tone);
    button->whenPressed([answer, value] { value ? answer(*value) : answer.dismiss(); });
    return button;
}

/// Guests move together: a small table offers more than its seats.
int mostOffered(const DiningTable& table) {
    // The seats are kept within 8 to 30: a table for 4 offers 8, one for 12 offers 12, and one for
    // 40 offers 30.
    return std::clamp(table.seats, 8, 30);
}

/// A number that is typed chooses its button, and Enter takes it: "1", "2" is the twelfth.
void goToTyped(QWidget* owner, std::vector<QWidget*> buttons) {
    // The number typed so far is shared by the ten key handlers, so it lives behind a shared
    // pointer that they keep alive. Each handler also holds its own copy of the button list.
    const auto typed = std::make_shared<size_t>(0);
    for (size_t digit = 0; digit < 10; ++digit) {
        bindKey(owner, Qt::Key(Qt::Key_0 + int(digit)), [=] {
            // Whoever went on by Tab or an arrow begins anew.
            const bool goesOn = *typed > 0 && *typed <= buttons.size() && buttons[*typed - 1]->hasFocus();
            // With 12 buttons, "1" focuses the first and "2" makes 1 * 10 + 2 = 12. With 8 buttons
            // 12 is too long, so the "2" counts as a new number and focuses the second. A leading
            // "0" focuses nothing.
            const size_t longer = goesOn ? *typed * 10 + digit : digit;
            *typed = longer <= buttons.size() ? longer : digit;
            if (*typed > 0 && *typed <= buttons.size()) buttons[*typed - 1]->setFocus(Qt::TabFocusReason);
        });
    }
}

// Lays out one button per number of guests, from 1 to most. The current number is highlighted and
// gets the focus. Without a current number the focus goes to 2, but nothing is highlighted. A
// current number above most has no button, so then neither happens.
QWidget* guestButtons(QSize least, int most, std::optional<int> current, const Answer<GuestCount>& answer) {
    const int columns = most > 8 ? 6 : 4;
    auto* rows = column();
    rows->insets(4).gap(8);
    Box* line = nullptr;
    std::vector<QWidget*> buttons;
    for (int guests = 1; guests <= most; ++guests) {
        // A row begins at 1, 7, 13 and so on with six columns, or at 1 and 5 with four. As 1
        // begins a row in both cases, line is set before its first use.
        if (guests % columns == 1) rows->add(line = row());
        line->gap(8);
        const bool isDefault = guests == current.value_or(2);
        auto* button = answerButton(u"guests-%1"_s.arg(guests), QString::number(guests),
                                    guests == current ? KitButtonTone::primary : KitButtonTone::tonal, answer,
                                    std::optional(GuestCount{guests}));
        button->setAutofocus(isDefault);
        button->setMinimumSize(least);
        line->add(button, 1);
        buttons.push_back(button);
    }
    QWidget* all = holder(rows);
    goToTyped(all, std::move(buttons));
    return all;
}

// Offers the actions that fit the table. Whoever doesn't hold it here gets just close and staff;
// the till that holds it also gets guests and bill, and can free the table while it has no order.
Task<std::optional<TableMenuAction>> askTableAction(const QWidget* from, const TableMenu& menu) {
    const auto build = [&](const Answer<TableMenuAction>& answer) -> QWidget* {
        const auto button = [&](const QString& name, const QString& label, KitButtonTone tone,
                                std::optional<TableMenuAction> action) {
            return answerButton(u"table-actions-"_s + name, label, tone, answer, action);
        };
        auto* staff = button(u"staff"_s, u"Ажилтан"_s, KitButtonTone::secondary, TableMenuAction::staff);
        // One button gets the focus: staff when the table isn't held here, otherwise the bill
        // button made below.
        staff->setAutofocus(!menu.isHeldHere);
        QList<QWidget*> actions{button(u"close"_s, u"Болих"_s, KitButtonTone::secondary, {}), staff};
        if (menu.isHeldHere) {
            if (!menu.hasOrder)
                actions << button(u"free"_s, u"Зочид явсан"_s, KitButtonTone::secondary,
                                  TableMenuAction::free);
            actions << button(u"guests"_s, u"Зочны тоо"_s, KitButtonTone::secondary, TableMenuAction::guests);
            // The same action sets and withdraws the request for the bill; the label tells which
            // of the two it will be.
            auto* bill = button(u"bill"_s, menu.billRequested ? u"Тооцоо болих"_s : u"Тооцоо хүссэн"_s,
                                KitButtonTone::primary, TableMenuAction::bill);
            bill->setAutofocus(true);
            actions << bill;
        }
        auto* holder = menu.holder.isEmpty() ? nullptr : paragraph(menu.holder);
        return new KitDialogFrame(u"table-actions"_s, menu.name, holder, actions);
    };
    OverlayOptions options{.name = menu.name};
    co_return co_await showAppDialog<TableMenuAction>(from, build, std::move(options));
}

}  // namespace

// Cancel and skip differ in the result: cancel gives no GuestCount at all, skip gives one without
// a number. The table comes by value because the coroutine's own copy must last while the dialog
// is open.
Task<std::optional<GuestCount>> askGuestCount(const QWidget* from, DiningTable table,
                                              std::optional<int> current, bool canSkip) {
    const QString title = table.name + u" · Зочны тоо"_s;
    const QSize buttonSize = lookOf(from).px(QSizeF(64, 56));
    const auto build = [&](const Answer<GuestCount>& answer) -> QWidget* {
        QList<QWidget*> actions{
            answerButton(u"guests-cancel"_s, u"Болих"_s, KitButtonTone::secondary, answer)};
        if (canSkip)
            actions << answerButton(u"guests-skip"_s, u"Алгасах"_s, KitButtonTone::secondary, answer,
                                    std::optional(GuestCount{}));
        return new KitDialogFrame(u"guests-dialog"_s, title,
                                  guestButtons(buttonSize, mostOffered(table), current, answer), actions);
    };
    OverlayOptions options{.name = title};
    co_return co_await showAppDialog<GuestCount>(from, build, std::move(options));
}

// Yields cleaned, open or, on cancel, nothing. The focus starts on cleaned.
Task<std::optional<CleaningChoice>> askCleaning(const QWidget* from, QString tableName) {
    const QString title = tableName + u" · Цэвэрлэх"_s;
    const auto build = [&](const Answer<CleaningChoice>& answer) -> QWidget* {
        auto* done = answerButton(u"cleaning-done"_s, u"Цэвэрлэсэн"_s, KitButtonTone::primary, answer,
                                  std::optional(CleaningChoice::cleaned));
        done->setAutofocus(true);
        return new KitDialogFrame(
            u"cleaning-dialog"_s, title, nullptr,
            {answerButton(u"cleaning-cancel"_s, u"Болих"_s, KitButtonTone::secondary, answer),
             answerButton(u"cleaning-open"_s, u"Нээх"_s, KitButtonTone::secondary, answer,
                          std::optional(CleaningChoice::open)),
             done});
    };
    OverlayOptions options{.name = title};
    co_return co_await showAppDialog<CleaningChoice>(from, build, std::move(options));
}

// Lists the waiters with the current one selected. The clear button answers with a WaiterChoice
// without an id, which means nobody, while cancel gives no choice at all. With no waiters a line
// of text says so, and clearing remains possible.
Task<std::optional<WaiterChoice>> askTableStaff(const QWidget* from, QString tableName,
                                                std::optional<QString> current, std::vector<Waiter> waiters) {
    const QString title = tableName + u" · Ажилтан"_s;
    const auto build = [&](const Answer<WaiterChoice>& answer) -> QWidget* {
        auto* rows = column();
        rows->gap(4);
        for (const Waiter& waiter : waiters) {
            auto* tile = new RowTile(u"table-staff-"_s + waiter.id, rowStyles::choice,
                                     {.title = waiter.name, .mark = {.name = waiter.name}});
            // Without a current waiter the comparison is false for each tile, so none is selected
            // or focused.
            tile->setSelected(current == waiter.id);
            tile->setAutofocus(current == waiter.id);
            // The id is copied because the handler runs after the loop's reference to the waiter
            // has gone.
            tile->whenPressed([answer, id = waiter.id] { answer(WaiterChoice{id}); });
            rows->add(tile);
        }
        if (waiters.empty()) {
            auto* none = paragraph(u"Идэвхтэй ажилтан алга"_s);
            none->setObjectName(u"table-staff-none"_s);
            rows->add(none);
        }
        return new KitDialogFrame(
            u"table-staff"_s, title, holder(rows),
            {answerButton(u"table-staff-cancel"_s, u"Болих"_s, KitButtonTone::secondary, answer),
             answerButton(u"table-staff-clear"_s, u"Хоосон"_s, KitButtonTone::secondary, answer,
                          std::optional(WaiterChoice{}))});
    };
    OverlayOptions options{.name = title};
    co_return co_await showAppDialog<WaiterChoice>(from, build, std::move(options));
}

// An unknown or inactive table opens nothing. The other cases ask first and then change the table
// by its id.
Task<> openTableMenu(const QWidget* from, TablesModule& tables, QString tableId) {
    OpenTables& open = tables.open();
    const DiningTable* found = tableWithId(*open.tables(), tableId);
    if (!found || !found->active) co_return;
    // The table is copied, and so are the guests and flags below, because the dialogs suspend this
    // coroutine and the lists may change meanwhile. The references and pointers taken here are
    // used before the first wait.
    const DiningTable table = *found;
    const TablesState& state = *open.state();
    const TableOccupancy* occupancy = state.occupancyOf(tableId);
    const std::optional<int> guests = occupancy ? occupancy->guests : std::nullopt;
    const TableMenu menu{.name = table.name,
                         .holder = state.isHeldElsewhere(tableId) ? state.heldByText(tableId) : QString(),
                         .isHeldHere = state.isHeldHere(tableId),
                         .hasOrder = state.orderOf(tableId) != nullptr,
                         .billRequested = occupancy && occupancy->billRequestedAt};
    const auto action = co_await askTableAction(from, menu);
    // The new value is the opposite of what the menu showed when it opened, so it matches the
    // label that was pressed.
    if (action == TableMenuAction::bill) open.setBillRequested(tableId, !menu.billRequested);
    if (action == TableMenuAction::free) open.free(tableId);
    if (action == TableMenuAction::guests) {
        // Skipping isn't offered here: the number changes when one is chosen, and cancel leaves it
        // alone.
        const auto count = co_await askGuestCount(from, table, guests, false);
        if (count && count->guests) open.setGuests(tableId, *count->guests);
    }
    if (action == TableMenuAction::staff) {
        // The state is read again, since time has passed in the first dialog. The current waiter
        // is copied out before the next wait.
        const auto& today = open.state()->waiters;
        const auto waiter = today.find(tableId);
        const auto current = waiter == today.end() ? std::nullopt : std::optional(waiter->second);
        const auto choice = co_await askTableStaff(from, table.name, current, *tables.waiters());
        // Choosing the same waiter again, or nobody where there was nobody, assigns nothing.
        if (choice && choice->staffId != current) open.assignStaff(tableId, choice->staffId);
    }
}

}  // namespace zeq
