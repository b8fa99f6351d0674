/*
 * Edits the barcodes of an item's draft, one row of fields for each. The draft holds the codes: a
 * change copies its list, alters the copy and sets it back, and refresh() then fits the rows to
 * the draft. A row is known by its place and not by its code. Scans, Enter and the first focus
 * share freeBarcodeRow() to find where the next code goes.
 */
#include "app/catalog/ui/item_barcodes.h"

#include "app/catalog/ui/internal_barcodes.h"
#include "app/core/excise_stamp.h"
#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/input/scans.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/keep_count.h"
#include "app/kit/overlays/notices.h"

namespace zeq {

ItemBarcodes::ItemBarcodes(ItemForm& form) : form_(form), rows_(column()) {
    auto* more = zeq::addButton(u"items-add-barcode"_s, u"Баркод нэмэх"_s);
    more->whenPressed([this] { add(); });
    rows_->gap(8);
    column(this)->gap(8).add(rows_).add(&row()->add(more).stretch());
    form.show([this](const ItemDraft& draft) { refresh(draft); });
}

// The handlers keep the place, not the code. When an earlier code is removed, refresh() writes the
// later ones into the rows before them, and each button still acts on what its row shows.
ItemBarcodes::Row* ItemBarcodes::makeRow(int place) {
    const QString number = QString::number(place);
    auto* line = new Row;
    line->setObjectName(u"item-barcode-row-"_s + number);
    line->code = new KitTextField(u"item-barcode-"_s + number,
                                  {.label = place == 0 ? u"Үндсэн баркод"_s : u"Баркод"_s});
    line->code->setMaxLength(128);
    line->code->input()->setInputMethodHints(Qt::ImhPreferNumbers);
    connect(line->code, &KitTextField::textEdited, this, [this, place](const QString& text) {
        put(place, text);
        // A Tab that follows at once doesn't stop at a button that is about to go.
        refresh(form_.record());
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
    // A child made after its parent is visible doesn't appear at once by itself, and focusRow()
    // may need the row within the same call.
    setShown(line, true);
    return line;
}

void ItemBarcodes::refresh(const ItemDraft& draft) {
    const QStringList& codes = draft.barcodes;
    // Read before anything below changes the rows, because fewer codes can cost the focused row
    // and setText() can replace its text.
    const auto typing = std::ranges::find_if(shown_, [](Row* row) { return row->code->input()->hasFocus(); });
    const QString typed = typing == shown_.end() ? QString() : (*typing)->code->text();
    const int cursor = typing == shown_.end() ? 0 : (*typing)->code->input()->cursorPosition();
    keepCount(shown_, codes.size(), [this](int place) { return makeRow(place); });
    for (int row = 0; row < codes.size(); ++row) {
        Row& line = *shown_[size_t(row)];
        line.code->setText(codes[row]);
        // Only an empty row offers a new code, and a service never does.
        setShown(line.generate, draft.kind != ItemKind::service && codes[row].trimmed().isEmpty());
    }
    // A colleague's code may have taken the place of the one that is being typed.
    const int place = typed.isEmpty() ? -1 : int(codes.indexOf(typed));
    // Nothing moves if no text was being typed, if the typed code is gone, or if its row still has
    // the focus. Otherwise the focus follows the code: typed in row 0 and now found in row 1, it
    // goes on in row 1 with the cursor where it was.
    if (place < 0 || shown_[size_t(place)]->code->input()->hasFocus()) return;
    shown_[size_t(place)]->code->setFocus(Qt::OtherFocusReason);
    shown_[size_t(place)]->code->input()->setCursorPosition(cursor);
}

// The row must be in the draft; the list doesn't grow here.
void ItemBarcodes::put(int row, const QString& code) {
    QStringList all = codes();
    all[row] = code;
    form_.set(&ItemDraft::barcodes, all);
}

void ItemBarcodes::focusRow(int row) {
    const ItemDraft draft = form_.record();
    if (row < 0 || row >= draft.barcodes.size()) return;
    // The rows may still lag behind a draft that was just changed, so they are brought up to date
    // before one is picked by its place.
    refresh(draft);
    shown_[size_t(row)]->code->setFocus(Qt::OtherFocusReason);
}

void ItemBarcodes::focusFree() {
    // Starting after -1 looks at row 0 first. With no codes at all this ends in focusRow(-1),
    // which does nothing.
    const int free = freeBarcodeRow(codes(), -1);
    focusRow(free < 0 ? int(codes().size()) - 1 : free);
}

void ItemBarcodes::add(const QString& code) {
    // An empty code is kept too: it is the empty row to be filled in.
    form_.set(&ItemDraft::barcodes, codes() << code);
    focusRow(int(codes().size()) - 1);
}

void ItemBarcodes::take(const QString& code) {
    QStringList all = codes();
    // Scanning the same code again leaves the draft as it is.
    if (all.contains(code)) return;
    const int free = freeBarcodeRow(all, -1);
    free < 0 ? all.push_back(code) : all.replace(free, code);
    form_.set(&ItemDraft::barcodes, all);
}

void ItemBarcodes::remove(int row) {
    QStringList all = codes();
    all.removeAt(row);
    form_.set(&ItemDraft::barcodes, all);
    // The focus goes to the code that moved up, or to the new last row: after row 2 of three goes,
    // to row 1.
    focusRow(std::min(row, int(codes().size()) - 1));
}

void ItemBarcodes::submit(int row) {
    // Enter on an empty row does nothing, so it can't pile up empty rows.
    if (codes()[row].trimmed().isEmpty()) return;
    const int next = freeBarcodeRow(codes(), row);
    next < 0 ? add() : focusRow(next);
}

void ItemBarcodes::generate(int row) {
    const CatalogDesk& desk = form_.desk();
    // The draft's own codes count as taken, as the stored products may not hold them yet.
    const QString code =
        InternalBarcodes(desk.catalog.ownBarcodes(), *desk.states().products, codes()).next();
    put(row, code);
    form_.chooseLabelCode(code);
    focusRow(row);
}

// Looks at the rows after `after`, then from the top, and leaves out `after` itself. With three
// rows and `after` 1 the order is 2, 0. An empty list skips the loop, so nothing is divided by
// zero.
int freeBarcodeRow(const QStringList& barcodes, int after) {
    const int count = int(barcodes.size());
    for (int step = 1; step <= count; ++step) {
        const int row = (after + step) % count;
        if (row != after && barcodes[row].trimmed().isEmpty()) return row;
    }
    return -1;
}

bool refuseTakenCode(const QWidget* from, const ProductList& products, const QString& code,
                     const QString& ownId) {
    if (isExciseStamp(code)) {
        refuseCode(from, code);
        return true;
    }
    for (const Product* other : products.withCode(code)) {
        // An item may keep its own code. The first other holder ends the search, so there is one
        // notice even if several have it.
        if (other->id == ownId) continue;
        showNotice(from, u"«%1» бараанд энэ баркод бүртгэлтэй байна."_s.arg(other->name), {.isError = true});
        return true;
    }
    return false;
}

}  // namespace zeq
