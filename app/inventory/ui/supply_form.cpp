/*
 * Puts the supplier and storage fields, a note and the scanned lines into one form and keeps a
 * running total below the lines. Edits to any of these pass through edited(), which marks the form
 * unsaved, clears old refusals and sums up again. The owner takes the values out with the getters
 * and checkLines(), then reports back with refuse() or stored().
 */
#include "app/inventory/ui/supply_form.h"

#include "app/core/text.h"
#include "app/inventory/ui/scanned_lines.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/forms/inspector_form.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/pickers/option_field.h"
#include "app/kit/tables/list_page.h"

namespace zeq {

// Shared by refuse() and mayClose(), so that closing addresses the very notice that the refusal
// put up.
static const QString refusalKey = u"supply-refusal"_s;

// parties_ keeps references to the ids in content_ and writes choices straight into them, so
// content_ must be declared before it. A choice also asks for a refresh, because an inactive
// supplier is offered just as long as it is the chosen one.
SupplyForm::SupplyForm(const StockDesk& desk, Words words, Content content, bool countsScans, QWidget* field)
    : desk_(desk),
      words_(std::move(words)),
      content_(std::move(content)),
      parties_(desk, words_.key, content_.supplierId, content_.storageId,
               [this] {
                   edited();
                   refresh_.ask();
               }),
      refresh_(this, [this] { refresh(); }) {
    // Comes first, since the note's connection below needs goods_.
    makeLines(countsScans);
    note_ = new KitTextField(words_.key + u"-note"_s, {.label = u"Тэмдэглэл"_s});
    note_->setMaxLength(1000);
    note_->setText(content_.note);
    connect(note_, &KitTextField::textEdited, this, [this] { edited(); });
    connect(note_, &KitTextField::submitted, goods_, &ScannedLines::backToScan);
    std::vector<QWidget*> fields{parties_.supplier(), parties_.storage()};
    if (field) fields.push_back(field);
    column(this)
        ->gap(12)
        .add(new ListHeaderBox({noteText(words_.about), new KitFieldRow(std::move(fields)), note_}))
        .add(goods_, 1);
    refresh_.watch(desk.suppliers());
    refresh_.watch(desk.storages());
    refresh();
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
    // From here on goods_ owns the lines; content_ goes on holding the ids.
    goods_->setLines(std::move(content_.lines));
}

void SupplyForm::edited() {
    touch();
    parties_.refuse({});
    refreshTotal();
}

std::optional<std::vector<StockQuantityLine>> SupplyForm::checkLines(bool tells) {
    return goods_->check(tells);
}

void SupplyForm::refuse(const Refusal& refusal) {
    parties_.refuse(refusal);
    showNotice(this, refusal.text, {.isError = true, .key = refusalKey});
}

void SupplyForm::stored() {
    unsaved_.set(false);
    showNotice(this, {});
}

// Asks just when something is unsaved. If the person stays, the refusal notice stays too.
Task<bool> SupplyForm::mayClose() {
    const bool mayClose = !unsaved_.isThere() || co_await goods_->mayGo();
    if (mayClose) showNotice(this, {}, {.isError = true, .key = refusalKey});
    co_return mayClose;
}

void SupplyForm::refresh() {
    parties_.refresh();
    refreshTotal();
}

void SupplyForm::refreshTotal() {
    const auto total = totalOf(goods_->lines());
    // Without a total a dash stands there, not a zero.
    total_->setText(total ? formatMoney(*total) : u"—"_s);
}

}  // namespace zeq
