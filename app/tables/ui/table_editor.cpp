#include "app/tables/ui/table_editor.h"

#include <QRegularExpressionValidator>

#include "app/core/literals.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/kit_text_field.h"
#include "app/kit/label.h"
#include "app/kit/notices.h"
#include "app/kit/pickers/inspector.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

constexpr int longestName = 120;

KitTextField* textField(const QString& key, const QString& label, const QString& text) {
    auto* field = new KitTextField(key, {.label = label});
    field->setMaxLength(longestName);
    field->setText(text);
    return field;
}

KitTextField* numberField(const QString& key, const QString& label, std::optional<int> number) {
    auto* field = new KitTextField(key, {.label = label});
    field->input()->setValidator(new QRegularExpressionValidator(QRegularExpression(u"\\d{0,6}"_s), field));
    field->setText(number ? QString::number(*number) : QString());
    return field;
}

std::optional<int> numberIn(const KitTextField* field) {
    bool isNumber = false;
    const int number = field->text().trimmed().toInt(&isNumber);
    return isNumber ? std::optional(number) : std::nullopt;
}

class TableForm : public InspectorBody {
  public:
    TableForm(TablesModule& tables, const Host& host, DiningTable table, std::function<void()> done)
        : tables_(tables), table_(std::move(table)), done_(std::move(done)), isNew_(table_.id.isEmpty()) {
        name_ = textField(u"table-name"_s, u"Нэр"_s, table_.name);
        zone_ = textField(u"table-zone"_s, u"Танхим"_s, isNew_ ? u"Үндсэн танхим"_s : table_.zone);
        seats_ = numberField(u"table-seats"_s, u"Суудал"_s, table_.seats);
        position_ = textField(u"table-position"_s, u"Байрлал"_s, QString::number(table_.position));
        x_ = numberField(u"table-x"_s, u"X"_s, table_.x);
        y_ = numberField(u"table-y"_s, u"Y"_s, table_.y);
        width_ = numberField(u"table-width"_s, u"Өргөн"_s, table_.size().width());
        height_ = numberField(u"table-height"_s, u"Өндөр"_s, table_.size().height());
        active_ = switchRow(u"table-active"_s, u"Идэвхтэй"_s,
                            u"Идэвхгүй ширээ захиалгад санал болгогдохгүй."_s, [this](bool on) {
                                table_.active = on;
                                changed();
                            });
        shape_ = new KitSegmentedChoice(u"table-shape"_s);
        std::vector<ChoiceOption> shapes;
        for (const auto& name : namesOf<TableShape>())
            shapes.push_back({u"table-shape-"_s + wireText(name.value), labelOf(name.value)});
        shape_->setOptions(shapes);
        shape_->setExpanded(true);
        shape_->whenChosen([this](int place) { chooseShape(TableShape(place)); });
        for (KitTextField* field : {name_, zone_, seats_, position_, x_, y_, width_, height_})
            connect(field, &KitTextField::textEdited, this, [this] { changed(); });
        if (isNew_) name_->setAutofocus(true);
        refusal_ = permissionRefusal(host, Permission::locationsWrite);
        layOut();
        changed();
    }

    bool isNew() const { return isNew_; }
    const std::optional<QString>& refusal() const { return refusal_; }

    void save() {
        bool isWhole = false;
        const qint64 position = position_->text().trimmed().toLongLong(&isWhole);
        if (!isWhole) return position_->setError(u"Дүнг бүхэл тоогоор оруулна уу."_s);
        DiningTable table = table_;
        table.name = name_->text();
        table.zone = zone_->text();
        table.seats = numberIn(seats_).value_or(0);
        table.position = position;
        table.x = numberIn(x_);
        table.y = numberIn(y_);
        table.width = numberIn(width_);
        table.height = numberIn(height_);
        tell(tables_.store().save(std::move(table)), u"Хадгалагдлаа."_s, isNew_);
    }
    void askToArchive() { setShown(confirm_, true); }

  private:
    QString zonesText() const {
        QStringList zones;
        for (const DiningTable& table : tablesOfBranch(*tables_.open().tables(), table_.branchId)) {
            if (!zones.contains(table.zone)) zones << table.zone;
        }
        return zones.isEmpty() ? QString() : u" Одоогийн танхим: "_s + zones.join(u", "_s) + u'.';
    }
    void layOut() {
        confirm_ = new KitConfirmStrip(
            u"table-delete"_s,
            u"Архивлах уу? Ширээ идэвхгүй болж, түүх нь хадгалагдана. «Идэвхтэй»-г асааж буцааж нээнэ."_s,
            u"Архивлах"_s, [this] { setShown(confirm_, false); }, [this] { archive(); });
        setShown(confirm_, false);
        auto* section = new InspectorSection(
            u"Ширээ"_s,
            u"Нэр салбартаа давхардахгүй. Ижил танхимын нэр бичвэл нэг бүлэгт орно."_s + zonesText());
        section->add(name_).add(zone_).add(new KitFieldRow({seats_, position_})).add(active_).add(shape_);
        section->add(new KitFieldRow({x_, y_})).add(new KitFieldRow({width_, height_}));
        if (refusal_) section->add(noteText(*refusal_, u"table-save-reason"_s));
        add(confirm_).add(section);
    }
    void chooseShape(TableShape shape) {
        table_.shape = shape;
        const QSize size = defaultSizeOf(shape);
        width_->setText(QString::number(size.width()));
        height_->setText(QString::number(size.height()));
        changed();
    }
    void changed() {
        for (KitTextField* field : {name_, zone_, seats_, position_})
            field->setError({});
        setShown(confirm_, false);
        active_->setOn(table_.active);
        shape_->setSelected(int(table_.shape));
    }
    void archive() {
        setShown(confirm_, false);
        tell(tables_.store().archive(table_.id), u"Устгагдлаа."_s, true);
    }
    void tell(const DiningTableStore::Result& refusal, const QString& success, bool closes) {
        showNotice(this, refusal ? refusal->text : success, {.isError = refusal.has_value()});
        if (refusal) {
            const std::pair<QString, KitTextField*> fields[] = {
                {u"name"_s, name_}, {u"zone"_s, zone_}, {u"seats"_s, seats_}};
            for (const auto& [name, field] : fields)
                field->setError(refusal->field == name ? refusal->text : QString());
        } else if (closes) {
            done_();
        }
    }

    TablesModule& tables_;
    DiningTable table_;
    std::function<void()> done_;
    bool isNew_;
    std::optional<QString> refusal_;
    QWidget* confirm_;
    KitTextField *name_, *zone_, *seats_, *position_, *x_, *y_, *width_, *height_;
    RowTile* active_;
    KitSegmentedChoice* shape_;
};

}  // namespace

Task<> openTableEditor(const QWidget* from, TablesModule& tables, const Host& host, DiningTable table) {
    const bool isNew = table.id.isEmpty();
    Inspector inspector{.key = u"floor-inspector"_s,
                        .title = isNew ? u"Шинэ ширээ"_s : table.name,
                        .subtitle = isNew ? QString() : table.zone,
                        .icon = KitIconName::floorPlan,
                        .width = 720};
    const auto build = [&](const Answer<Done>& answer) -> KitPanelWindow::Content {
        auto* form = new TableForm(tables, host, table, [answer] { answer({}); });
        auto* footer = new InspectorFooter({.cancelKey = u"table-cancel"_s,
                                            .saveLabel = isNew ? u"Ширээ нэмэх"_s : u"Өөрчлөлт хадгалах"_s,
                                            .saveKey = u"table-save"_s});
        const bool mayChange = !form->refusal();
        footer->whenCancelled([answer] { answer.dismiss(); });
        footer->whenSaved(mayChange ? Work([form] { form->save(); }) : Work());
        if (!isNew) {
            auto* archive = new KitButton(u"table-delete"_s, u"Ширээ архивлах"_s, KitButtonTone::quiet);
            archive->whenPressed(mayChange ? Work([form] { form->askToArchive(); }) : Work());
            footer->setLeading(archive);
        }
        return {.body = form, .footer = footer};
    };
    co_await showInspector<Done>(from, std::move(inspector), build);
}

}  // namespace zeq
