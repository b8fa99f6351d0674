/*
 * Edits one table, new or existing, in a side form and saves or archives it through the module's
 * store. openTableEditor() first fills in what a new table lacks, then shows a TableEditor on that
 * copy. Most fields write straight into the form's record through set() or a member pointer, and
 * refresh() writes the record back into the widgets. The position is the exception: it stays as
 * typed text until save() parses it.
 */
#include "app/tables/ui/table_editor.h"

#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/marks/label.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

// Limits both the table's name and its hall's name.
constexpr int longestName = 120;

// The form itself. Someone without the right to write locations can open it and read the reason,
// but saving and archiving are disabled by the same refusal_.
class TableEditor : public FormOf<DiningTable> {
  public:
    TableEditor(TablesModule& tables, const Host& host, const DiningTable& table, std::function<void()> close)
        : FormOf({.newLabel = table.id.isEmpty() ? u"Ширээ нэмэх"_s : QString(), .key = u"table"_s},
                 presentIn(tables.open().tables(), table), std::move(close)),
          tables_(tables),
          refusal_(permissionRefusal(host, Permission::locationsWrite)) {
        // makeFields() creates the widgets that refresh() writes to, so it has to come before
        // anything that could refresh the form. It also reads tables_ and refusal_, which are set
        // by then.
        body().add(makeFields(table.branchId));
        setSave([this] { return atOnce(save()); }, !refusal_);
        setNames([](const DiningTable& table) {
            return RecordNames{.title = table.name, .subtitle = table.zone};
        });
        follow(tables.open().tables());
        // Archiving goes by id, which a new table doesn't have yet.
        if (!isNew()) addArchiving(table.id);
    }

  private:
    QWidget* makeFields(const QString& branchId) {
        auto* name = textField(u"table-name"_s, u"Нэр"_s, &DiningTable::name, longestName);
        auto* zone = textField(u"table-zone"_s, u"Танхим"_s, &DiningTable::zone, longestName);
        // An empty or unreadable entry counts as 0 seats, and refresh() shows 0 as an empty field
        // again.
        seats_ = numberField(u"table-seats"_s, u"Суудал"_s, [this](std::optional<int> seats) {
            set(&DiningTable::seats, seats.value_or(0));
        });
        position_ = new NumberField(u"table-position"_s, {.label = u"Байрлал"_s}, {.isSigned = true});
        // The text is kept as it is, so a half-typed "-" survives until saving. As no set() is
        // called for it, edited() is called here instead.
        connect(position_, &KitTextField::textEdited, this, [this](const QString& text) {
            positionText_ = text;
            edited();
        });
        addToFields(position_);
        shape_ = new KitSegmentedChoice(u"table-shape"_s);
        std::vector<ChoiceOption> shapes;
        for (const auto& shape : namesOf<TableShape>())
            shapes.push_back({u"table-shape-"_s + wireText(shape.value), labelOf(shape.value)});
        shape_->setOptions(shapes);
        shape_->setExpanded(true);
        // The place in the row is taken as the enum's value, and refresh() converts the other way.
        // The names must therefore come in the order of the enum, counted from 0 without gaps.
        shape_->whenChosen([this](int place) { chooseShape(TableShape(place)); });
        auto* section = new InspectorSection(
            u"Ширээ"_s,
            u"Нэр салбартаа давхардахгүй. Ижил танхимын нэр бичвэл нэг бүлэгт орно."_s + zonesText(branchId));
        section->add(name).add(zone).add(new KitFieldRow({seats_, position_}));
        section->add(toggle(settingSwitch, u"table-active"_s, u"Идэвхтэй"_s,
                            u"Идэвхгүй ширээ захиалгад санал болгогдохгүй."_s, &DiningTable::active));
        section->add(shape_);
        section->add(new KitFieldRow({placeField(u"table-x"_s, u"X"_s, &DiningTable::x),
                                      placeField(u"table-y"_s, u"Y"_s, &DiningTable::y)}));
        section->add(new KitFieldRow({placeField(u"table-width"_s, u"Өргөн"_s, &DiningTable::width),
                                      placeField(u"table-height"_s, u"Өндөр"_s, &DiningTable::height)}));
        if (refusal_) section->add(noteText(*refusal_, u"table-save-reason"_s));
        return section;
    }

    // Passes on each edit as a number, or as none when the text isn't one: " 12 " gives 12, ""
    // gives none. Six digits at most fit an int.
    KitTextField* numberField(const QString& key, const QString& label,
                              std::function<void(std::optional<int>)> changed) {
        auto* field = new NumberField(key, {.label = label}, {.mostDigits = 6});
        connect(field, &KitTextField::textEdited, this, [changed = std::move(changed)](const QString& text) {
            bool isNumber = false;
            const int number = text.trimmed().toInt(&isNumber);
            changed(isNumber ? std::optional(number) : std::nullopt);
        });
        addToFields(field);
        return field;
    }
    // One function serves x, y, width and height: the member pointer says which of them to write
    // and to show. None is shown as an empty field, so it can be told from 0.
    KitTextField* placeField(const QString& key, const QString& label,
                             std::optional<int> DiningTable::*place) {
        auto* field =
            numberField(key, label, [this, place](std::optional<int> number) { set(place, number); });
        show([field, place](const DiningTable& table) {
            field->setText(table.*place ? QString::number(*(table.*place)) : QString());
        });
        return field;
    }

    // Names each hall of the branch once, in the order of its first table. The text starts with a
    // space because it is appended to a sentence; without halls it is empty and the sentence
    // stands alone.
    QString zonesText(const QString& branchId) const {
        QStringList zones;
        for (const DiningTable& table : tablesOfBranch(*tables_.open().tables(), branchId)) {
            if (!zones.contains(table.zone)) zones << table.zone;
        }
        return zones.isEmpty() ? QString() : u" Одоогийн танхим: "_s + zones.join(u", "_s) + u'.';
    }

    // The id is copied into the handler, which runs after the question is confirmed.
    void addArchiving(const QString& id) {
        Question question{
            .title = u"Архивлах уу?"_s,
            .confirm = u"Архивлах"_s,
            .message = u"Ширээ идэвхгүй болж, түүх нь хадгалагдана. «Идэвхтэй»-г асааж буцааж нээнэ."_s,
            .danger = true,
            .cancelKey = u"table-delete-cancel"_s,
            .confirmButtonKey = u"table-delete-confirm"_s};
        addRemoval(
            u"table-delete"_s, u"Ширээ архивлах"_s, std::move(question),
            [this, id] { return atOnce(tables_.store().archive(id)); }, u"Устгагдлаа."_s)
            ->setEnabled(!refusal_);
    }

    // A new shape brings its default size and replaces any width and height entered before.
    void chooseShape(TableShape shape) {
        const QSize size = defaultSizeOf(shape);
        set(&DiningTable::width, size.width());
        set(&DiningTable::height, size.height());
        set(&DiningTable::shape, shape);
    }

    // Works on a copy of the record. If the position was touched, it must be a whole number: "-3"
    // passes, while "1.5" and "" are refused under the key of the field, before the store is
    // called. If it wasn't touched, the record's position goes through unchanged.
    std::optional<Refusal> save() {
        DiningTable table = record();
        if (positionText_) {
            bool isWhole = false;
            table.position = positionText_->trimmed().toLongLong(&isWhole);
            if (!isWhole) return Refusal{u"Байрлалыг бүхэл тоогоор бичнэ үү."_s, u"table-position"_s};
        }
        return tables_.store().save(std::move(table));
    }
    // The typed text is dropped first, so that a refresh from the base class shows the stored
    // position.
    void saved() override {
        positionText_.reset();
        FormOf::saved();
    }

    void refresh() override {
        FormOf::refresh();
        const DiningTable table = record();
        seats_->setText(table.seats == 0 ? QString() : QString::number(table.seats));
        // Typed text wins over the record, otherwise a refresh in the middle of editing would wipe
        // it out.
        position_->setText(positionText_.value_or(QString::number(table.position)));
        shape_->setSelected(int(table.shape));
    }

    TablesModule& tables_;
    // Why this person can't write; none: they can.
    std::optional<QString> refusal_;
    /// As typed; none: the person left it as it is.
    std::optional<QString> positionText_;
    KitTextField* seats_;
    KitTextField* position_;
    KitSegmentedChoice* shape_;
};

}  // namespace

// The table is a copy that is completed here before the form sees it. It lives in the coroutine
// until the form closes, which is why make can refer to it.
Task<> openTableEditor(const QWidget* from, TablesModule& tables, const Host& host, DiningTable table) {
    const bool isNew = table.id.isEmpty();
    Inspector inspector{.key = u"floor-inspector"_s,
                        .title = isNew ? u"Шинэ ширээ"_s : table.name,
                        .subtitle = isNew ? QString() : table.zone,
                        .icon = KitIconName::floorPlan,
                        .width = 720};
    if (isNew) {
        const auto halls = tablesByZone(tables.branchTables());
        // A new table without a hall joins the first one, or a main hall if the branch has none
        // yet. For halls whose last tables stand at 4 and 9, the loop below gives position 10. It
        // relies on each hall having at least one table.
        if (table.zone.isEmpty()) table.zone = halls.empty() ? u"Үндсэн танхим"_s : halls.front().name;
        // The halls stand as their first tables do: a new one mustn't bring its hall to the front.
        for (const Hall& hall : halls)
            table.position = std::max(table.position, hall.tables.back().position + 1);
    }
    // The size is written into the table so that the form starts with numbers in both fields.
    const QSize size = table.size();
    table.width = size.width();
    table.height = size.height();
    const auto make = [&](std::function<void()> close) {
        return new TableEditor(tables, host, table, std::move(close));
    };
    co_await showRecordForm(from, std::move(inspector), make);
}

}  // namespace zeq
