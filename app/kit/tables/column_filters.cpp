/*
 * Builds the control that edits one column's filter: a text field, an operator with one or two
 * numbers, or a field that opens a list or a calendar. Each control writes what a person enters
 * into the model's filter state and also watches that state. A refresh step copies the state back
 * into what is shown; it runs once at the start too, because a filter may already be set. The
 * controls hold the model or its filter state by reference or pointer, not as a copy.
 */
#include "app/kit/tables/column_filters.h"

#include "app/core/literals.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/date_pickers.h"
#include "app/kit/pickers/option_picker.h"

namespace zeq {

namespace {

QString keyOf(const TableModel& model, const ListColumn& column) {
    // For a model "orders" and a column "price" this gives "orders-filter-price"; the inner
    // controls add endings such as "-rule", "-to" or "-clear", so keys differ within one column.
    return model.name + u"-filter-"_s + column.key;
}

template <typename Field>
Field* filterField(Field* field, const QString& name, FilterPlace place) {
    field->setCompact(place == FilterPlace::head);
    field->input()->setAccessibleName(name);
    return field;
}

QWidget* textFilter(const TableModel& model, const ListColumn& column, FilterPlace place) {
    auto* field =
        filterField(new KitTextField(keyOf(model, column), {.hint = u"Хайх"_s}), column.label, place);
    ListFilterState* filters = model.filters.get();
    // The key is copied into the lambdas, as the column is only a reference that may end before
    // the field does.
    const auto refresh = [field, filters, key = column.key] {
        field->setText(filters->textFilter(key));
        field->setMarked(filters->columnHasFilter(key));
    };
    QObject::connect(field, &KitTextField::textEdited, field,
                     [filters, key = column.key](const QString& text) { filters->setTextFilter(key, text); });
    filters->watch(field, refresh);
    refresh();
    return field;
}

/// The symbol of a number rule's operator.
class OperatorButton : public Control {
  public:
    OperatorButton(const QString& key, const ListFilterState& filters, const QString& column,
                   FilterPlace place)
        : Control(key), filters_(filters), column_(column), height_(place == FilterPlace::head ? 32 : 48) {
        setToolTip(u"Шүүх дүрэм"_s);
        setAccessibleName(u"Шүүх дүрэм"_s);
        setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    }
    QString accessibleValue() const override {
        // Uses the operator's value as a position, so numberOperators() must list the operators in
        // the order of the enum.
        return numberOperators()[static_cast<size_t>(filters_.columnFilter(column_).comparison)].name;
    }

  protected:
    void paint(Canvas& canvas, QRectF box) override {
        const SurfaceTheme& theme = canvas.surface();
        canvas.fill(box, radius(), mixed(theme.well, theme.accentTint, hover()));
        const TextStyle style{14, TextWeight::bold, theme.ink};
        // The symbol is centred in what the arrow leaves free: it ends 16 before the right edge,
        // and the arrow begins 17 before it.
        canvas.text({box.left() + 4, 0, box.width() - 20, box.height()},
                    symbolOf(filters_.columnFilter(column_).comparison), style,
                    {.alignment = Qt::AlignCenter, .fit = TextFit::overflow});
        canvas.icon({box.right() - 17, box.center().y() - 6, 12, 12}, KitIconName::chevronDown,
                    theme.inkMuted);
    }
    // Only the symbol's 16 grow in width, while the whole height grows: in a table's head it is 40
    // by 32 at text scale 1 and 56 by 64 at 2.
    QSizeF wishedSize() const override { return {24 + 16 * look().textScale, height_ * look().textScale}; }
    double radius() const override { return 10; }

  private:
    const ListFilterState& filters_;
    QString column_;
    double height_;
};

/// An operator and one or two numbers.
class NumberRuleEditor : public QWidget {
  public:
    NumberRuleEditor(const TableModel& model, const ListColumn& column, FilterPlace place)
        : filters_(*model.filters),
          column_(column.key),
          key_(keyOf(model, column)),
          operator_(new OperatorButton(key_ + u"-rule"_s, filters_, column_, place)),
          first_(filterField(new NumberField(key_, {}, form), column.label, place)),
          dash_(new Label(u"–"_s)),
          second_(filterField(new NumberField(key_ + u"-to"_s, {}, form), column.label, place)) {
        operator_->whenPressed([this] { return chooseOperator(); });
        connect(first_, &KitTextField::textEdited, this,
                [this](const QString& text) { store([&text](NumberRule& rule) { rule.first = text; }); });
        connect(second_, &KitTextField::textEdited, this,
                [this](const QString& text) { store([&text](NumberRule& rule) { rule.second = text; }); });
        row(this)->gap(4).add(operator_).add(first_, 1).add(dash_).add(second_, 1);
        filters_.watch(this, [this] { refresh(); });
        refresh();
    }

  private:
    static constexpr NumberForm form{.mostDigits = 12, .isDecimal = true, .isSigned = true};

    // Reads the present rule, changes one piece and writes the whole back, so that typing one
    // number keeps the operator and the other number.
    void store(const std::function<void(NumberRule&)>& change) {
        NumberRule rule = filters_.columnFilter(column_);
        change(rule);
        filters_.setNumberRule(column_, rule);
    }

    void refresh() {
        const NumberRule rule = filters_.columnFilter(column_);
        const bool isPair = rule.comparison == NumberOperator::between;
        first_->setText(rule.first);
        second_->setText(rule.second);
        first_->setMarked(rule.counts());
        second_->setMarked(rule.counts());
        // The second number is only hidden here, not emptied.
        dash_->setHidden(!isPair);
        second_->setHidden(!isPair);
        // The button reads the operator from the filter state when it paints, so a repaint is
        // enough.
        operator_->update();
    }

    Task<> chooseOperator() {
        std::vector<PopupRow> rows;
        for (const NumberOperatorName& each : numberOperators()) {
            rows.push_back({.key = key_ + u'-' + QString::fromLatin1(each.key),
                            .text = each.symbol + u"  "_s + each.name,
                            .checked = each.value == filters_.columnFilter(column_).comparison});
        }
        const auto choice = co_await chooseFromList(operator_, std::move(rows), key_ + u"-rules"_s);
        if (choice) {
            store([&choice](NumberRule& rule) {
                // The choice is a position in the rows, which were added in the order of
                // numberOperators(). store() reads the rule only now, so what changed while the
                // list was open is kept.
                rule.comparison = numberOperators()[static_cast<size_t>(*choice)].value;
            });
        }
    }

    // The order of these members matters: the operator's button and the fields are built from
    // filters_, column_ and key_, and members are initialised as they are declared.
    ListFilterState& filters_;
    QString column_;
    QString key_;
    Control* operator_;
    KitTextField* first_;
    Control* dash_;
    KitTextField* second_;
};

// The column is taken by value, because the coroutine waits for a person and a reference to it
// might not last that long. The options carry counts unless the model grows. Without a chosen
// value the entry for everything is the selected one.
Task<> chooseValue(SelectField* field, const TableModel& model, ListColumn column) {
    const QString key = field->objectName();
    PickerMenu menu{.options = model.grows ? choiceOptions(column, model.source, key)
                                           : choiceOptionsWithCounts(*model.filters, model.columns, column,
                                                                     model.source, key),
                    .selected = model.filters->selectedValue(column.key).value_or(everyValue())};
    const auto choice = co_await showPickerMenu(field, std::move(menu));
    // Closing the menu without a choice leaves the filter as it was.
    if (!choice) co_return;
    std::optional<QString> value;
    // The entry for everything is not a value of the column: it is stored as no value, which is
    // how a list filter is cleared.
    if (choice->value != everyValue()) value = choice->value;
    model.filters->setSelectedValue(column.key, value);
}

Task<> chooseDays(SelectField* field, const TableModel& model, ListColumn column) {
    const QDate day = today();
    // Without a filter the picker opens on today as both first and last day; otherwise on the
    // range in force.
    DateRange range{day, day};
    if (const auto now = model.filters->selectionFor(column.key)) range = *now;
    DatePrompt prompt{.title = column.label};
    const auto choice = co_await showDateRangePicker(field, range, prompt);
    if (choice) model.filters->setDateRange(column.key, choice);
}

/// A field that opens something to choose from.
QWidget* chosenFilter(const TableModel& model, const ListColumn& column, FilterPlace place) {
    // The hint shows while nothing is filtered, since refresh then leaves the text empty.
    auto* field = new SelectField(keyOf(model, column), {.hint = u"Бүгд"_s});
    field->setAccessibleName(column.label);
    field->setCompact(place == FilterPlace::head);
    if (column.filterKind() == FilterKind::date) {
        field->setMark(KitIconName::calendar, &SurfaceTheme::inkMuted);
        field->whenPressed([field, &model, column] { return chooseDays(field, model, column); });
        // A calendar has no entry for everything as the list has, so a date field gets a button of
        // its own to clear it.
        field->addClear(field->objectName() + u"-clear"_s, u"Арилгах"_s,
                        [&model, column] { model.filters->clearColumnFilter(column); });
    } else {
        field->whenPressed([field, &model, column] { return chooseValue(field, model, column); });
    }
    const auto refresh = [field, filters = model.filters.get(), column] {
        const bool isFiltered = filters->columnHasFilter(column.key);
        field->setText(isFiltered ? filterChipLabel(*filters, column) : QString());
        field->setMarked(isFiltered);
    };
    model.filters->watch(field, refresh);
    refresh();
    return field;
}

}  // namespace

QWidget* buildColumnFilterControl(const TableModel& model, const ListColumn& column, FilterPlace place) {
    switch (column.filterKind()) {
        case FilterKind::none:
            break;
        case FilterKind::text:
            return textFilter(model, column, place);
        case FilterKind::number:
            return new NumberRuleEditor(model, column, place);
        case FilterKind::list:
        case FilterKind::date:
            return chosenFilter(model, column, place);
    }
    // A column without a filter gets an empty widget, so the caller can place the result without
    // asking for null.
    return new QWidget;
}

}  // namespace zeq
