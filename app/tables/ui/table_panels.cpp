#include "app/tables/ui/table_panels.h"

#include "app/core/text.h"
#include "app/kit/buttons/stepper.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/forms/inspector.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/tables/data_table_view.h"

namespace zeq {

namespace {

struct TargetRow {
    DiningTable table;
    QString state;
};

/// The branch's tables by hall, without the current one.
std::vector<DiningTable> otherTables(const TablesModule& tables, bool activeOnly) {
    const auto& current = *tables.open().current();
    std::vector<DiningTable> others;
    for (const Hall& hall : tablesByZone(tables.branchTables())) {
        std::ranges::copy_if(hall.tables, std::back_inserter(others), [&](const DiningTable& table) {
            return (!current || table.id != current->id) && (table.active || !activeOnly);
        });
    }
    return others;
}

std::vector<TargetRow> targetRows(const TablesModule& tables, const QString& freeText) {
    const TablesState& state = *tables.open().state();
    std::vector<TargetRow> rows;
    for (const DiningTable& table : otherTables(tables, true)) {
        rows.push_back({table, state.isHeldElsewhere(table.id) ? state.heldByText(table.id)
                               : state.isInUse(table.id)       ? u"Суусан"_s
                                                               : freeText});
    }
    return rows;
}

std::vector<ListColumn> targetColumns() {
    return {{.key = u"table"_s,
             .label = u"Ширээ"_s,
             .cell = [](const TargetRow& row) { return toneTextCell(row.table.name); }},
            {.key = u"zone"_s,
             .label = u"Танхим"_s,
             .cell = [](const TargetRow& row) { return toneTextCell(row.table.zone); }},
            {.key = u"state"_s, .label = u"Төлөв"_s, .cell = [](const TargetRow& row) {
                 return toneTextCell(row.state,
                                     row.state.startsWith(u"Сул"_s) ? TextTone::success : TextTone::normal);
             }}};
}

DataTableView* targetTable(const QString& name, std::vector<ListColumn> columns, std::vector<TargetRow> rows,
                           std::function<void(const QString&)> chosen) {
    auto* table =
        new DataTableView(name, std::move(columns), [](const TargetRow& row) { return row.table.id; });
    table->setRows(std::move(rows));
    table->whenRowPressed(
        [chosen = std::move(chosen)](const TargetRow& row) { chosen(QString(row.table.id)); });
    return table;
}

/// Closes the panel, or tells why nothing happened.
void finish(const QWidget* panel, const TableResult& result, const Answer<Done>& answer) {
    if (result)
        showNotice(panel, labelOf(*result), {.isError = true});
    else
        answer({});
}

InspectorFooter* closeFooter(const QString& key, const Answer<Done>& answer) {
    auto* footer = new InspectorFooter({.cancelKey = key});
    footer->whenCancelled([answer] { answer.dismiss(); });
    return footer;
}

QString currentName(const TablesModule& tables, const QString& behind) {
    const auto& current = *tables.open().current();
    return current && !current->name.isEmpty() ? current->name + behind : QString();
}

Task<> showTablePanel(const QWidget* from, QString key, QString title, QString subtitle,
                      std::function<KitPanelWindow::Content(const Answer<Done>&)> build) {
    PanelWindow window{.key = key,
                       .head = {.title = title,
                                .icon = KitIconName::transfer,
                                .subtitle = subtitle,
                                .closeKey = u"inspector-close"_s,
                                .closeLabel = u"Самбар хаах"_s},
                       .width = 640,
                       .bodyScrollsItself = true};
    co_await showPanelWindow<Done>(from, std::move(window), std::move(build));
}

/// A line of the order, how many of it, and where they go.
class MoveLineBody : public QWidget {
  public:
    MoveLineBody(TablesModule& tables, const Host& host, QString productId, Answer<Done> answer)
        : tables_(tables), answer_(std::move(answer)), productId_(std::move(productId)) {
        for (const OrderLine& line : host.answer(CurrentOrderState{})->lines) {
            if (line.quantity > Thousandths()) lines_.push_back(line);
        }
        if (lines_.size() == 1) productId_ = lines_[0].product.id;
        list_ = new DataTableView(
            u"table-move-line"_s,
            {{.key = u"line"_s,
              .label = u"Мөр"_s,
              .cell = [](const OrderLine& line) { return toneTextCell(line.product.name); }},
             {.key = u"quantity"_s,
              .label = u"Тоо"_s,
              .cell = [](const OrderLine& line) { return toneTextCell(formatThousandths(line.quantity)); },
              .number = [](const OrderLine& line) { return std::optional(line.quantity.value / 1000.0); }}},
            [](const OrderLine& line) { return line.product.id; });
        list_->setRows(lines_);
        list_->whenRowPressed([this](const OrderLine& line) {
            productId_ = line.product.id;
            units_.reset();
            refresh();
        });
        steps_ = new KitStepper(u"table-move-line-units"_s);
        steps_->setNames(u"Нэгээр хасах"_s, u"Нэгээр нэмэх"_s);
        whole_ = new Label({}, {.colour = &SurfaceTheme::inkMuted, .tabular = true});
        stepRow_ = holder(&row()->gap(10).add(new Label(u"Тоо"_s)).add(steps_).add(whole_).stretch());
        stepRow_->setObjectName(u"table-move-line-quantity"_s);
        targets_ = holder(
            &column()
                 ->gap(6)
                 .add(moved_ = new Label({}, {.weight = TextWeight::strong}))
                 .add(settingsCaption(u"Хаашаа"_s))
                 .add(targetTable(u"table-move-line-to"_s, targetColumns(), targetRows(tables, u"Сул"_s),
                                  [this](const QString& id) { move(id); }),
                      1));
        column(this)->gap(12).add(list_, 1).add(stepRow_).add(targets_, 2);
        refresh();
    }

  private:
    const OrderLine* selected() const {
        const auto line =
            std::ranges::find(lines_, productId_, [](const OrderLine& line) { return line.product.id; });
        return line == lines_.end() ? nullptr : &*line;
    }
    void move(const QString& tableId) {
        const OrderLine* line = selected();
        if (!line) return;
        const Thousandths quantity = units_ ? Thousandths(1000 * *units_) : line->quantity;
        finish(this, tables_.open().moveLine(line->product.id, quantity, tableId), answer_);
    }
    void refresh() {
        const OrderLine* line = selected();
        list_->markRows([id = productId_](const OrderLine& line) { return line.product.id == id; });
        setShown(targets_, line);
        moved_->setText(line ? line->product.name : QString());
        const qint64 whole = line && line->quantity.value % 1000 == 0 ? line->quantity.value / 1000 : 0;
        setShown(stepRow_, whole > 1);
        const qint64 count = units_.value_or(whole);
        KitStepper::Steps steps;
        if (count > 1) steps.less = [this, count] { choose(count - 1); };
        if (count < whole)
            steps.more = [this, count, whole] { count + 1 == whole ? choose({}) : choose(count + 1); };
        steps_->set(QString::number(count), steps);
        whole_->setText(u"/ %1"_s.arg(whole));
    }
    void choose(std::optional<qint64> units) {
        units_ = units;
        refresh();
    }

    TablesModule& tables_;
    Answer<Done> answer_;
    std::vector<OrderLine> lines_;
    QString productId_;
    /// None: the whole line.
    std::optional<qint64> units_;
    DataTableView* list_;
    QWidget* stepRow_;
    KitStepper* steps_;
    Label* whole_;
    Label* moved_;
    QWidget* targets_;
};

}  // namespace

Task<> openMoveTablePanel(const QWidget* from, TablesModule& tables) {
    const auto build = [&tables](const Answer<Done>& answer) -> KitPanelWindow::Content {
        const TablesState& state = *tables.open().state();
        std::vector<TargetRow> rows;
        for (const DiningTable& table : otherTables(tables, false)) {
            rows.push_back({table, !table.active             ? u"Идэвхгүй"_s
                                   : state.isInUse(table.id) ? u"Суусан"_s
                                                             : u"Сул"_s});
        }
        auto columns = targetColumns();
        columns.push_back(
            {.key = u"seats"_s,
             .label = u"Суудал"_s,
             .cell = [](const TargetRow& row) { return toneTextCell(QString::number(row.table.seats)); },
             .number = [](const TargetRow& row) { return std::optional(double(row.table.seats)); }});
        auto* body = new QWidget;
        column(body)->add(targetTable(u"sell-move"_s, std::move(columns), std::move(rows),
                                      [&tables, body, answer](const QString& id) {
                                          finish(body, tables.open().moveTo(id), answer);
                                      }),
                          1);
        return {.body = body, .footer = closeFooter(u"sell-move-close"_s, answer)};
    };
    co_await showTablePanel(from, u"sell-move-table"_s, u"Ширээ солих"_s,
                            currentName(tables, u" · захиалгыг бүтнээр нь сул ширээ рүү шилжүүлнэ."_s),
                            build);
}

Task<> openMergeTablesPanel(const QWidget* from, TablesModule& tables) {
    const auto build = [&tables](const Answer<Done>& answer) -> KitPanelWindow::Content {
        auto* body = new QWidget;
        column(body)->add(targetTable(u"table-merge"_s, targetColumns(), targetRows(tables, u"Сул ширээ"_s),
                                      [&tables, body, answer](const QString& id) {
                                          finish(body, tables.open().merge(id), answer);
                                      }),
                          1);
        return {.body = body, .footer = closeFooter(u"table-merge-close"_s, answer)};
    };
    co_await showTablePanel(from, u"table-merge-panel"_s, u"Ширээ нэгтгэх"_s,
                            currentName(tables, u" · энэ ширээнд нэгтгэнэ"_s), build);
}

Task<> openMoveLinePanel(const QWidget* from, TablesModule& tables, const Host& host, QString productId) {
    const auto build = [&tables, &host, productId](const Answer<Done>& answer) -> KitPanelWindow::Content {
        return {.body = new MoveLineBody(tables, host, productId, answer),
                .footer = closeFooter(u"table-move-line-close"_s, answer)};
    };
    co_await showTablePanel(from, u"table-move-line-panel"_s, u"Мөр шилжүүлэх"_s, currentName(tables, {}),
                            build);
}

}  // namespace zeq
