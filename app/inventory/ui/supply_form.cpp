#include "app/inventory/ui/supply_form.h"

#include "app/core/text.h"
#include "app/inventory/ui/scanned_lines.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/forms/inspector_form.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/pickers/option_field.h"
#include "app/kit/tables/list_page.h"

namespace zeq {

static const QString refusalKey = u"supply-refusal"_s;

SupplyForm::SupplyForm(const StockDesk& desk, Words words, Content content, bool countsScans, QWidget* field)
    : desk_(desk),
      words_(std::move(words)),
      content_(std::move(content)),
      refresh_(this, [this] { refresh(); }) {
    makeLines(countsScans);
    note_ = new KitTextField(words_.key + u"-note"_s, {.label = u"Тэмдэглэл"_s});
    note_->setMaxLength(1000);
    note_->setText(content_.note);
    connect(note_, &KitTextField::textEdited, this, [this] { edited(); });
    connect(note_, &KitTextField::submitted, goods_, &ScannedLines::backToScan);
    column(this)
        ->gap(12)
        .add(new ListHeaderBox({noteText(words_.about), makeParties(field), note_}))
        .add(goods_, 1);
    refresh_.watch(desk.suppliers());
    refresh_.watch(desk.storages());
    refresh();
}

QWidget* SupplyForm::makeParties(QWidget* field) {
    supplier_ = new OptionField(words_.key + u"-supplier"_s, {.label = u"Нийлүүлэгч"_s});
    supplier_->whenChosen([this](const QString& id) {
        content_.supplierId = id;
        edited();
        refresh_.ask();
    });
    storage_ = new KitDropdownField(words_.key + u"-storage"_s, {.label = u"Агуулах"_s});
    storage_->whenChosen([this](int place) {
        content_.storageId = storagesInUse(*desk_.storages(), storageId()).at(size_t(place)).id;
        edited();
        refresh_.ask();
    });
    std::vector<QWidget*> fields{supplier_, storage_};
    if (field) fields.push_back(field);
    return new KitFieldRow(std::move(fields));
}

void SupplyForm::makeLines(bool countsScans) {
    const QString key = words_.key + u"-line"_s;
    goods_ = new ScannedLines(desk_,
                              {.scanKey = key,
                               .linesKey = key,
                               .emptyKey = key + u"-empty"_s,
                               .title = words_.noLines,
                               .message = words_.aboutLines,
                               .quantity = words_.quantity},
                              EntryKind::order, isGood);
    if (!countsScans) goods_->setScansOnce();
    connect(goods_, &ScannedLines::edited, this, [this] { edited(); });
    const TextRole strong{.size = 16, .weight = TextWeight::heavy, .tabular = true};
    total_ = new Label({}, strong);
    total_->setObjectName(words_.key + u"-total"_s);
    auto* sum = row();
    goods_->addBelow(holder(&sum->insets(8, 12).add(new Label(u"Нийт дүн"_s, strong), 1).add(total_)));
    goods_->setLines(std::move(content_.lines));
}

QString SupplyForm::storageId() const {
    const auto storages = storagesInUse(*desk_.storages());
    if (desk_.storage(content_.storageId)) return content_.storageId;
    return storages.empty() ? QString() : storages.front().id;
}

void SupplyForm::edited() {
    touch();
    supplier_->setError({});
    storage_->setError({});
    refreshTotal();
}

std::optional<std::vector<StockQuantityLine>> SupplyForm::checkLines() {
    return goods_->check();
}

void SupplyForm::refuse(const Refusal& refusal) {
    for (FieldFrame* field : {static_cast<FieldFrame*>(supplier_), static_cast<FieldFrame*>(storage_)})
        field->setError(refusal.field == field->objectName() ? refusal.text : QString());
    showNotice(this, refusal.text, {.isError = true, .key = refusalKey});
}

void SupplyForm::stored() {
    unsaved_.set(false);
    showNotice(this, {});
}

Task<bool> SupplyForm::mayClose() {
    const bool mayClose = !unsaved_.isThere() || co_await goods_->mayGo();
    if (mayClose) showNotice(this, {}, {.isError = true, .key = refusalKey});
    co_return mayClose;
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
    for (const Storage& storage : storagesInUse(*desk_.storages(), storageId())) {
        if (storage.id == storageId()) place = int(storages.size());
        storages.push_back({.key = storage_->objectName() + u'-' + storage.id, .text = storage.label});
    }
    storage_->setOptions(std::move(storages));
    storage_->setSelected(place);
    refreshTotal();
}

void SupplyForm::refreshTotal() {
    const auto total = totalOf(goods_->lines());
    total_->setText(total ? formatMoney(*total) : u"—"_s);
}

}  // namespace zeq
