#include "app/inventory/ui/supply_form.h"

#include "app/core/text.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/forms/inspector_form.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kit/pickers/option_field.h"
#include "app/kit/stage.h"
#include "app/kit/tables/document_lines.h"
#include "app/kit/tables/list_page.h"

namespace zeq {

namespace {

bool isOrdered(const Product& product) {
    return product.active && product.kind == ItemKind::good;
}

}  // namespace

SupplyForm::SupplyForm(const StockDesk& desk, Words words, Content content, bool countsScans, QWidget* field)
    : desk_(desk),
      words_(std::move(words)),
      content_(std::move(content)),
      countsScans_(countsScans),
      items_(this, [this] { scan_->setItems(itemIndexOf(*desk_.products(), isOrdered)); }),
      refresh_(this, [this] { refresh(); }) {
    note_ = new KitTextField(words_.key + u"-note"_s, {.label = u"Тэмдэглэл"_s});
    note_->setMaxLength(1000);
    note_->setText(content_.note);
    connect(note_, &KitTextField::textEdited, this, [this] { edited(); });
    connect(note_, &KitTextField::submitted, this, [this] { backToScan(); });
    scan_ = new ItemSearchBox(words_.key + u"-line"_s);
    scan_->setAutofocus(true);
    scan_->whenChosen([this](const QString& id) {
        if (const Product* product = desk_.products()->find(id)) add(*product);
    });
    auto* all = column(this);
    all->gap(12).add(new ListHeaderBox({noteText(words_.about), makeParties(field), note_})).add(scan_);
    all->add(new ScrollBox(makeLines()), 1);
    bindKey(this, Qt::Key_Down, [this] { lines_->focusPointed(); });
    items_.watch(desk.products());
    refresh_.watch(desk.suppliers());
    refresh_.watch(desk.storages());
    items_.ask();
    items_.runNow();
    refresh();
}

QWidget* SupplyForm::makeParties(QWidget* field) {
    supplier_ = new OptionField(words_.key + u"-supplier"_s, {.label = u"Нийлүүлэгч"_s});
    supplier_->whenChosen([this](const QString& id) {
        content_.supplierId = id;
        edited();
    });
    storage_ = new KitDropdownField(words_.key + u"-storage"_s, {.label = u"Агуулах"_s});
    storage_->whenChosen([this](int place) {
        content_.storageId = desk_.storages()->at(size_t(place)).id;
        edited();
    });
    std::vector<QWidget*> fields{supplier_, storage_};
    if (field) fields.push_back(field);
    return new KitFieldRow(std::move(fields));
}

QWidget* SupplyForm::makeLines() {
    const QString key = words_.key + u"-line"_s;
    empty_ = new KitEmptyState(
        key + u"-empty"_s,
        {.title = words_.noLines, .message = words_.aboutLines, .icon = KitIconName::barcode});
    lines_ = new DocumentLines(key, {{u"qty"_s, words_.quantity, DocumentColumn::quantity, 136},
                                     {u"cost"_s, u"Нэгж өртөг"_s, DocumentColumn::cost, 152},
                                     {u"amount"_s, u"Дүн"_s, DocumentColumn::figure, 120}});
    lines_->whenTyped([this](int line, const QString& column, const QString& text) {
        EntryLine& typed = content_.lines[size_t(line)];
        (column == u"qty" ? typed.quantity : typed.cost) = text;
        (column == u"qty" ? typed.quantityError : typed.costError).clear();
        edited();
    });
    lines_->whenSubmitted([this] { backToScan(); });
    lines_->whenRemoved([this](int line) {
        content_.lines.erase(content_.lines.begin() + line);
        edited();
        backToScan();
    });
    const TextRole strong{.size = 16, .weight = TextWeight::heavy, .tabular = true};
    total_ = new Label({}, strong);
    total_->setObjectName(words_.key + u"-total"_s);
    auto* sum = row();
    totalRow_ = holder(&sum->insets(8, 12).add(new Label(u"Нийт дүн"_s, strong), 1).add(total_));
    auto* lines = column();
    return holder(&lines->add(empty_, 1).add(lines_).add(totalRow_).stretch(0));
}

QString SupplyForm::storageId() const {
    const auto& storages = *desk_.storages();
    if (desk_.storage(content_.storageId)) return content_.storageId;
    return storages.empty() ? QString() : storages.front().id;
}

void SupplyForm::edited() {
    isTouched_ = true;
    supplier_->setError({});
    storage_->setError({});
    refresh();
}

void SupplyForm::add(const Product& product) {
    const auto known = std::ranges::find_if(
        content_.lines, [&](const EntryLine& line) { return line.product.id == product.id; });
    const int line = known == content_.lines.end() || countsScans_
                         ? addToEntryLines(content_.lines, product, EntryKind::order)
                         : int(known - content_.lines.begin());
    scan_->clear();
    edited();
    lines_->point(line);
    backToScan();
}

std::optional<std::vector<StockQuantityLine>> SupplyForm::checkLines() {
    auto lines = checkEntryLines(content_.lines, EntryKind::order);
    refreshLines();
    return lines;
}

void SupplyForm::refuse(const Refusal& refusal) {
    for (FieldFrame* field : {static_cast<FieldFrame*>(supplier_), static_cast<FieldFrame*>(storage_)})
        field->setError(refusal.field == field->objectName() ? refusal.text : QString());
    showNotice(this, refusal.text, {.isError = true});
}

Task<bool> SupplyForm::mayClose() {
    if (!isTouched_) co_return true;
    const bool isSure =
        co_await ask(this, {.title = u"Хадгалахгүй хаах уу?"_s,
                            .confirm = u"Хадгалахгүй хаах"_s,
                            .message = QString::number(content_.lines.size()) + u" мөр хадгалагдахгүй."_s,
                            .cancel = u"Үргэлжлүүлэх"_s,
                            .danger = true});
    if (!isSure) backToScan();
    co_return isSure;
}

void SupplyForm::backToScan() {
    QMetaObject::invokeMethod(
        scan_, [this] { scan_->input()->setFocus(Qt::OtherFocusReason); }, Qt::QueuedConnection);
}

void SupplyForm::refresh() {
    std::vector<PickerOption> suppliers{{.value = {}, .label = u"Сонгоогүй"_s}};
    for (const Supplier& supplier : *desk_.suppliers()) {
        if (supplier.active || supplier.id == content_.supplierId)
            suppliers.push_back({supplier.id, supplier.name});
    }
    supplier_->setOptions(std::move(suppliers));
    supplier_->setSelected(content_.supplierId);
    std::vector<PopupRow> storages;
    int place = -1;
    for (const Storage& storage : *desk_.storages()) {
        if (storage.id == storageId()) place = int(storages.size());
        storages.push_back({.key = storage_->objectName() + u'-' + storage.id, .text = storage.name});
    }
    storage_->setOptions(std::move(storages));
    storage_->setSelected(place);
    refreshLines();
}

void SupplyForm::refreshLines() {
    std::vector<DocumentLine> lines;
    for (const EntryLine& line : content_.lines) {
        const auto amount = line.amount();
        lines.push_back({line.product.id,
                         orDash(line.product.name),
                         line.product.sku,
                         {{line.quantity, line.quantityError, labelOf(line.product.unit)},
                          {line.cost, line.costError, u"₮"_s},
                          {amount ? formatMoney(*amount) : u"—"_s}}});
    }
    lines_->setLines(lines);
    const auto total = totalOf(content_.lines);
    total_->setText(total ? formatMoney(*total) : u"—"_s);
    setShown(lines_, !lines.empty());
    setShown(totalRow_, !lines.empty());
    setShown(empty_, lines.empty());
}

}  // namespace zeq
