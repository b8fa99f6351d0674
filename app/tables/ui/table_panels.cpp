/*
 * Builds the three panels that take a table's order somewhere else: the whole order to another
 * table, another table's order into this one, or a single line across. Each open function hands
 * showTablePanel a builder for body and footer and waits for the window. TableChoice turns the
 * observed tables into tiles and passes the picked one to a callback, after a question where one
 * is due. The callback asks OpenTables for the change; a refusal becomes a notice and leaves the
 * panel open, a success answers it. MoveLineBody differs: it stays for further lines as long as
 * there is a current table.
 */
#include "app/tables/ui/table_panels.h"

#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/buttons/stepper.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/forms/inspector.h"
#include "app/kit/layout/keyed_rows.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/rows/row_tile.h"
#include "app/sale/order_line.h"
#include "app/tables/ui/table_tiles.h"

namespace zeq {

namespace {

// With no current table this is an empty string, so callers can pass it on without a check of
// their own.
QString currentId(const TablesModule& tables) {
    const auto& current = *tables.open().current();
    return current ? current->id : QString();
}

// `behind` is added only to a name that is there. A subtitle would otherwise begin with its
// separator.
QString currentName(const TablesModule& tables, const QString& behind) {
    const auto& current = *tables.open().current();
    return current && !current->name.isEmpty() ? current->name + behind : QString();
}

/// What has to be known before a table is taken; none: nothing.
std::optional<Question> cautionOf(const TableOffer& offer) {
    // No question lets TableChoice::take hand the table over at once.
    if (offer.caution.isEmpty()) return {};
    return Question{.title = u"Ширээ "_s + offer.table.name,
                    .confirm = u"Энэ ширээг авах"_s,
                    .message = offer.caution,
                    .key = u"table-caution"_s};
}

/// The tables that something can go to or come from; what stands in the way is said or asked first.
class TableChoice : public QWidget {
  public:
    using Asks = std::function<std::optional<Question>(const TableOffer&)>;

    // The default `asks` gives a question only for an offer with a caution. `chosen` runs after a
    // question has been confirmed, but also for a table that can't be taken, so it has to cope
    // with a refusal.
    TableChoice(const QString& name, TablesModule& tables, TableNeed need,
                std::function<void(const DiningTable&)> chosen, Asks asks = cautionOf)
        : tables_(tables),
          need_(need),
          chosen_(std::move(chosen)),
          asks_(std::move(asks)),
          tiles_(new TableTiles(name, [this](const TableOffer& offer) { take(offer); })),
          action_(this),
          refresh_(this, [this] { refresh(); }) {
        auto* scroll = new ScrollBox(tiles_);
        scroll->takeRest();
        column(this)->add(scroll, 1);
        // The offers depend on these four, so the tiles follow when one of them changes while the
        // panel is open.
        refresh_.watch(tables.open().state());
        refresh_.watch(tables.open().tables());
        refresh_.watch(tables.open().current());
        refresh_.watch(tables.reservations().list());
        refresh();
    }

  private:
    void refresh() {
        // The offers are worked out whole each time from the observed values; no state of single
        // tiles has to be kept in step.
        const FloorFacts facts(*tables_.open().state(), *tables_.reservations().list(), now());
        tiles_->setOffers(tableOffers(tables_.branchTables(), facts, need_, currentId(tables_), now()));
    }
    void take(const TableOffer& offer) {
        // What can't be taken is told by the refusal.
        auto question = offer.canTake ? asks_(offer) : std::nullopt;
        if (!question) return chosen_(offer.table);
        // The task gets its own table and question: `offer` is a reference that need not last as
        // long as the dialog does.
        action_.run([this, table = offer.table, question = *std::move(question)] {
            return takeWithCare(table, question);
        });
    }
    // Parameters by value live in the coroutine's frame and are still valid after the wait. A
    // dialog that isn't confirmed changes nothing, and another table can be picked.
    Task<> takeWithCare(DiningTable table, Question question) {
        const bool isMeant = co_await ask(this, std::move(question));
        if (isMeant) chosen_(table);
    }

    TablesModule& tables_;
    TableNeed need_;
    std::function<void(const DiningTable&)> chosen_;
    Asks asks_;
    TableTiles* tiles_;
    Action action_;
    Refresh refresh_;
};

/// True: it is done. Otherwise it tells why nothing happened.
bool isDone(const QWidget* panel, const TableResult& result) {
    // The result holds the refusal, so an empty one means success.
    if (result) showNotice(panel, labelOf(*result), {.isError = true});
    return !result;
}

// Cancelling dismisses the answer, while a finished change gives `Done`. The line panel has its
// own label for the button: lines that were moved before stay moved when it is closed.
InspectorFooter* closeFooter(const QString& key, const Answer<Done>& answer,
                             const QString& label = u"Болих"_s) {
    auto* footer = new InspectorFooter({.cancelKey = key, .cancelLabel = label});
    footer->whenCancelled([answer] { answer.dismiss(); });
    return footer;
}

// Texts and builder come by value, because this coroutine is suspended while the window is open
// and its frame has to keep them. `bodyScrollsItself` fits the ScrollBox that each body brings
// along.
Task<> showTablePanel(const QWidget* from, QString key, QString title, QString subtitle,
                      std::function<KitPanelWindow::Content(const Answer<Done>&)> build) {
    PanelWindow window{.key = key,
                       .head = {.title = title,
                                .icon = KitIconName::transfer,
                                .subtitle = subtitle,
                                .closeKey = u"inspector-close"_s},
                       .width = 760,
                       .bodyScrollsItself = true};
    co_await showPanelWindow<Done>(from, std::move(window), std::move(build));
}

/// The order's lines beside the tables that they can go to. It stays open for the next line.
class MoveLineBody : public QWidget {
  public:
    // `order_` refers to the live order, not to a copy, so a line that is moved or changed shows
    // at the next refresh. An empty `productId` starts without a chosen line.
    MoveLineBody(TablesModule& tables, const Host& host, QString productId, Answer<Done> answer)
        : tables_(tables),
          order_(host.answer(CurrentOrderState{})),
          answer_(std::move(answer)),
          productId_(std::move(productId)),
          lines_(column()),
          rows_(lines_),
          steps_(new KitStepper(u"table-move-line-units"_s)),
          whole_(new Label({}, {.colour = &SurfaceTheme::inkMuted, .tabular = true})),
          refresh_(this, [this] { refresh(); }) {
        steps_->setNames(u"Нэгээр хасах"_s, u"Нэгээр нэмэх"_s);
        stepRow_ = holder(&row()->gap(10).add(new Label(u"Тоо"_s)).add(steps_).add(whole_).stretch());
        stepRow_->setObjectName(u"table-move-line-quantity"_s);
        lines_->gap(4);
        auto* scroll = new ScrollBox(holder(&column()->add(lines_).stretch()));
        scroll->setObjectName(u"table-move-line"_s);
        scroll->takeRest();
        // A line may start an order at a free table or join one that is there, hence `either`,
        // where the other panels ask for `free` or `inUse`.
        auto* choice = new TableChoice(u"table-move-line-to"_s, tables, TableNeed::either,
                                       [this](const DiningTable& table) { move(table); });
        // The targets share their column with the hint, and refresh shows one of the two: the
        // tables while a line is chosen, the hint until then.
        targets_ = holder(&column()->gap(6).add(settingsCaption(u"Хаашаа"_s)).add(choice, 1));
        hint_ = paragraph(u"Шилжүүлэх мөрөө сонгоно уу."_s, {.colour = &SurfaceTheme::inkMuted});
        row(this)
            ->gap(14)
            .add(&column()->gap(8).add(scroll, 1).add(stepRow_), 1)
            .add(&column()->add(hint_).add(targets_, 1), 1);
        // Only the order is watched here; the tables beside it are renewed by TableChoice itself.
        refresh_.watch(order_);
        refresh();
    }

  private:
    // Looked up by id at each use instead of kept as a pointer, because a move or an edit changes
    // the lines it would point into. Null means that no line is chosen.
    const OrderLine* selected() const { return lineOf(*order_, productId_); }
    // Units picked for the last line mean nothing for the next, so each choice starts with the
    // whole line. An empty id clears the choice.
    void choose(const QString& productId) {
        productId_ = productId;
        units_.reset();
        refresh();
    }
    // Name, quantity and the target's discount are read before moveLine, which can change both
    // orders. After that call only the copies are used, not `line` or `other`.
    void move(const DiningTable& table) {
        const OrderLine* line = selected();
        if (!line) return;
        const QString name = line->product.name;
        // Quantities are in thousandths: 2 chosen units become 2000. With none chosen the line's
        // own quantity goes, so 1250 moves as 1250.
        const Thousandths quantity = units_ ? Thousandths(1000 * *units_) : line->quantity;
        const TableOrderEntry* other = tables_.open().state()->orderOf(table.id);
        // The target's discount is named only if it has an order and that order's discount differs
        // from this one. A table without an order adds nothing to the notice.
        const bool isOther = other && other->order.discount != order_->discount;
        const QString discount =
            isOther ? u" · хөнгөлөлт %1%"_s.arg(formatPercent(other->order.discount)) : QString();
        // The id is copied, so it stays valid even if the move removes the line it came from.
        // After a refusal the line stays chosen and another table can be tried.
        if (!isDone(this, tables_.open().moveLine(QString(line->product.id), quantity, table.id))) return;
        // A move can leave no current table, and then there is nothing more to choose from: the
        // panel closes.
        if (!*tables_.open().current()) return answer_({});
        showNotice(this, u"%1 → ширээ %2"_s.arg(name, table.name) + discount);
        choose({});
    }
    // The handler holds the id and not the line, so it stays right when the order changes. Title
    // and quantity are filled in by refresh.
    QWidget* makeRow(const QString& productId) {
        auto* tile = new RowTile(u"table-move-line-row-"_s + productId, rowStyles::choice, {});
        tile->whenPressed([this, productId] { choose(productId); });
        return tile;
    }
    void refresh() {
        QStringList ids;
        for (const OrderLine& line : order_->lines) {
            // Lines at zero or below get no row, as there is nothing of them to move.
            if (line.quantity > Thousandths()) ids << line.product.id;
        }
        // A single line needs no choosing. This also follows a move: with two lines and one moved
        // away, the cleared choice falls on the other at once and the tables stay in view.
        if (ids.size() == 1) productId_ = ids[0];
        rows_.set(ids, [this](const QString& id) { return makeRow(id); });
        for (const QString& id : ids) {
            const OrderLine& line = *lineOf(*order_, id);
            // makeRow is the only source of these rows, so each is a RowTile.
            auto* tile = static_cast<RowTile*>(rows_.at(id));
            tile->setContent({.title = line.product.name, .value = formatThousandths(line.quantity) + u'×'});
            tile->setSelected(id == productId_);
        }
        const OrderLine* line = selected();
        setShown(targets_, line);
        setShown(hint_, !line);
        showUnits(line);
    }
    // The stepper serves whole quantities of two or more. 3000 gives 3 and shows it; 1000 gives 1
    // and 1500, no multiple of 1000, gives 0, and both hide it.
    void showUnits(const OrderLine* line) {
        const qint64 whole = line && line->quantity.value % 1000 == 0 ? line->quantity.value / 1000 : 0;
        setShown(stepRow_, whole > 1);
        const qint64 count = std::min(units_.value_or(whole), whole);
        // Makes the handler for either button. It stores the units and refreshes, which comes back
        // here and sets the next steps.
        const auto set = [this](std::optional<qint64> units) {
            return [this, units] {
                units_ = units;
                refresh();
            };
        };
        KitStepper::Steps steps;
        if (count > 1) steps.less = set(count - 1);
        // Reaching the full count stores none, which stands for the whole line, instead of the
        // number. With 4 in the line, a step up from 2 stores 3 and one from 3 stores none. A step
        // without a handler marks the end: nothing below 1 or above the whole.
        if (count < whole) steps.more = set(count + 1 == whole ? std::nullopt : std::optional(count + 1));
        steps_->set(QString::number(count), steps);
        whole_->setText(u"/ %1"_s.arg(whole));
    }

    TablesModule& tables_;
    SaleOrderController& order_;
    Answer<Done> answer_;
    QString productId_;
    /// None: the whole line.
    std::optional<qint64> units_;
    Box* lines_;
    KeyedRows<QWidget> rows_;
    KitStepper* steps_;
    Label* whole_;
    QWidget* stepRow_;
    QWidget* targets_;
    Label* hint_;
    Refresh refresh_;
};

}  // namespace

Task<> openMoveTablePanel(const QWidget* from, TablesModule& tables) {
    const auto build = [&tables](const Answer<Done>& answer) -> KitPanelWindow::Content {
        // The body exists before the choice, because `move` needs a widget to show a refusal on.
        // The lambdas refer to `tables`, which has to outlive the panel.
        auto* body = new QWidget;
        const auto move = [&tables, body, answer](const DiningTable& table) {
            if (isDone(body, tables.open().moveTo(table.id))) answer({});
        };
        column(body)->add(new TableChoice(u"sell-move"_s, tables, TableNeed::free, move), 1);
        return {.body = body, .footer = closeFooter(u"sell-move-close"_s, answer)};
    };
    co_await showTablePanel(from, u"sell-move-table"_s, u"Ширээ солих"_s,
                            currentName(tables, u" · захиалгыг бүтнээр нь сул ширээ рүү шилжүүлнэ."_s),
                            build);
}

/// One bill has one discount: whoever was promised another one would only see it when paying.
static QString otherDiscountText(const OpenTables& tables, const DiningTable& joins, BasisPoints stays) {
    // Empty means that there is nothing to tell: no order at that table, or the same discount.
    // With 10% here and 5% there, the text gives 10% for the merged bill and 5% as what table
    // `joins` had.
    const TableOrderEntry* entry = tables.state()->orderOf(joins.id);
    if (!entry || entry->order.discount == stays) return {};
    return u"Нэгтгэсэн тооцооны хөнгөлөлт %1%. Ширээ %2: %3% байсан."_s.arg(
        formatPercent(stays), joins.name, formatPercent(entry->order.discount));
}

/// Two bills that became one are parted dish by dish only.
static Question mergeQuestion(const TablesModule& tables, const Host& host, const DiningTable& joins) {
    // Each order is priced by itself, with its own discount and the same price rules. The question
    // shows the joining table's amount, an arrow and the current table's; the two aren't added up.
    const auto sum = [&](const QString& name, const SaleOrder& order) {
        return withDots({name, formatMoney(priceOrder(order, priceRules(host)).due)});
    };
    const TableOrderEntry* entry = tables.open().state()->orderOf(joins.id);
    return {.title = u"Хоёр тооцоог нэгтгэх үү?"_s,
            .confirm = u"Нэгтгэх"_s,
            .message = sum(joins.name, entry ? entry->order : SaleOrder()) + u" → "_s +
                       sum(currentName(tables, {}), *host.answer(CurrentOrderState{})),
            .key = u"table-merge-question"_s};
}

Task<> openMergeTablesPanel(const QWidget* from, TablesModule& tables, const Host& host) {
    const auto build = [&tables, &host](const Answer<Done>& answer) -> KitPanelWindow::Content {
        auto* body = new QWidget;
        const auto merge = [&tables, &host, body, answer](const DiningTable& table) {
            // Worked out before the merge, as the joining table's order and its discount may be
            // gone afterwards.
            const QString told =
                otherDiscountText(tables.open(), table, host.answer(CurrentOrderState{})->discount);
            if (!isDone(body, tables.open().merge(table.id))) return;
            if (!told.isEmpty()) showNotice(body, told, {.persistent = true});
            // The answer comes last: it closes the panel, and the notice is shown from `body`.
            answer({});
        };
        const auto question = [&tables, &host](const TableOffer& offer) {
            // Never empty, so each table that can be taken is asked about, not just one with a
            // caution.
            return std::optional(mergeQuestion(tables, host, offer.table));
        };
        column(body)->add(new TableChoice(u"table-merge"_s, tables, TableNeed::inUse, merge, question), 1);
        return {.body = body, .footer = closeFooter(u"table-merge-close"_s, answer)};
    };
    co_await showTablePanel(from, u"table-merge-panel"_s, u"Ширээ нэгтгэх"_s,
                            currentName(tables, u" · энэ ширээнд нэгтгэнэ"_s), build);
}

// The id comes by value and is copied into the builder. If no line has it, the hint is shown,
// unless a single line is left to be chosen by itself.
Task<> openMoveLinePanel(const QWidget* from, TablesModule& tables, const Host& host, QString productId) {
    const auto build = [&tables, &host, productId](const Answer<Done>& answer) -> KitPanelWindow::Content {
        return {.body = new MoveLineBody(tables, host, productId, answer),
                .footer = closeFooter(u"table-move-line-close"_s, answer, u"Хаах"_s)};
    };
    co_await showTablePanel(from, u"table-move-line-panel"_s, u"Мөр шилжүүлэх"_s, currentName(tables, {}),
                            build);
}

}  // namespace zeq
