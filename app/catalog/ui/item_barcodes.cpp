#include "app/catalog/ui/item_barcodes.h"

#include "app/catalog/ui/internal_barcodes.h"
#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/keep_count.h"

namespace zeq {

ItemBarcodes::ItemBarcodes(ItemEdit& item) : item_(item), rows_(column()) {
    auto* more = zeq::addButton(u"items-add-barcode"_s, u"Баркод нэмэх"_s);
    more->whenPressed([this] { add(); });
    rows_->gap(8);
    column(this)->gap(8).add(rows_).add(&row()->add(more).stretch());
}

ItemBarcodes::Row* ItemBarcodes::makeRow(int place) {
    const QString number = QString::number(place);
    auto* line = new Row;
    line->setObjectName(u"item-barcode-row-"_s + number);
    line->code = new KitTextField(u"item-barcode-"_s + number,
                                  {.label = place == 0 ? u"Үндсэн баркод"_s : u"Баркод"_s});
    line->code->setMaxLength(128);
    connect(line->code, &KitTextField::textEdited, this, [this, place](const QString& text) {
        item_.change([&](ItemForm& form) { form.draft.barcodes[place] = text; });
    });
    connect(line->code, &KitTextField::submitted, this, [this, place] { submit(place); });
    line->generate = new KitIconButton(u"item-barcode-generate-"_s + number, KitIconName::barcode,
                                       u"Баркод үүсгэх"_s, KitIconButtonStyle::raised, 48);
    line->generate->standBeside(FieldShape::labelled);
    line->generate->whenPressed([this, place] { generate(place); });
    auto* taker = iconOnlyButton(u"item-barcode-remove-"_s + number, KitIconName::trash, u"Баркод устгах"_s);
    taker->whenPressed([this, place] { remove(place); });
    row(line)
        ->gap(8)
        .add(line->code, 1)
        .add(line->generate, 0, Qt::AlignVCenter)
        .add(taker, 0, Qt::AlignVCenter);
    rows_->add(line);
    setShown(line, true);
    return line;
}

void ItemBarcodes::refresh() {
    const QStringList& codes = item_.draft().barcodes;
    keepCount(shown_, codes.size(), [this](int place) { return makeRow(place); });
    const bool hasDuplicate = item_.error() == ItemValidationError::duplicateBarcode;
    const int duplicate =
        hasDuplicate ? item_.form().duplicateBarcodeRow(*item_.desk().states().products) : -1;
    const bool canGenerate = item_.draft().kind != ItemKind::service;
    for (int row = 0; row < codes.size(); ++row) {
        Row& line = *shown_[size_t(row)];
        line.code->setText(codes[row]);
        line.code->setError(row == duplicate ? itemErrorText(ItemValidationError::duplicateBarcode)
                                             : QString());
        setShown(line.generate, canGenerate && codes[row].trimmed().isEmpty());
    }
}

void ItemBarcodes::focusRow(int row) {
    if (row < 0 || row >= item_.draft().barcodes.size()) return;
    refresh();
    shown_[size_t(row)]->code->setFocus(Qt::OtherFocusReason);
}

void ItemBarcodes::focusFree() {
    const int free = item_.form().freeBarcodeRow(-1);
    focusRow(free < 0 ? int(item_.draft().barcodes.size()) - 1 : free);
}

void ItemBarcodes::add(const QString& code) {
    item_.change([&code](ItemForm& form) { form.draft.barcodes << code; });
    focusRow(int(item_.draft().barcodes.size()) - 1);
}

void ItemBarcodes::take(const QString& code) {
    if (item_.draft().barcodes.contains(code)) return;
    item_.change([&](ItemForm& form) {
        const int free = form.freeBarcodeRow(-1);
        free < 0 ? form.draft.barcodes.push_back(code) : form.draft.barcodes.replace(free, code);
    });
}

void ItemBarcodes::remove(int row) {
    item_.change([row](ItemForm& form) { form.draft.barcodes.removeAt(row); });
    focusRow(std::min(row, int(item_.draft().barcodes.size()) - 1));
}

void ItemBarcodes::submit(int row) {
    if (item_.draft().barcodes[row].trimmed().isEmpty()) return;
    const int next = item_.form().freeBarcodeRow(row);
    next < 0 ? add() : focusRow(next);
}

void ItemBarcodes::generate(int row) {
    const QString code = InternalBarcodes(item_.desk().catalog.ownBarcodes(), *item_.desk().states().products,
                                          item_.draft().barcodes)
                             .next();
    item_.change([&](ItemForm& form) {
        form.draft.barcodes[row] = code;
        form.labelCode = code;
    });
    focusRow(row);
}

}  // namespace zeq
