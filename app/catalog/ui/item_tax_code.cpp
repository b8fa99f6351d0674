/*
 * Shows which classification code an item will be sold under and where it comes from, and lets the
 * user pick another. The code is worked out from the draft on each refresh, so a changed barcode
 * or category can change it before anything is stored. For a stored item the choice goes through
 * the editor; for a new one it waits in the draft. Items free of VAT also get a field for a second
 * code, which is hidden for the others.
 */
#include "app/catalog/ui/item_tax_code.h"

#include "app/catalog/classification.h"
#include "app/catalog/ui/classification_editor.h"
#include "app/core/literals.h"
#include "app/fiscal/classification_rows.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

/// As it will apply once what is typed is stored.
ClassificationRow codeOf(const ItemForm& form) {
    const ItemDraft draft = form.record();
    const QStringList barcodes = codesOf(draft);
    // Asks with the typed category and barcodes, not the stored ones.
    ClassificationRow row =
        form.desk().host.answer(ItemClassificationQuery{{}, draft.id, draft.categoryId, barcodes});
    // A new product brings the library's own code with it.
    if (form.stored()) return row;
    // For a new item a code picked in the draft comes first, then the first one that the library
    // knows for a barcode, then the host's answer. If the first barcode is unknown and the second
    // has a code, the second's is taken. The library isn't asked when the answer is already the
    // item's own code.
    QString code = draft.classificationCode;
    for (const QString& barcode : barcodes) {
        if (!code.isEmpty() || row.source == ClassificationSource::own) break;
        if (const auto known = form.desk().catalog.library().lookup(barcode)) code = known->code;
    }
    if (code.isEmpty()) return row;
    row.code = code;
    // It will be stored with the item, so it is shown as the item's own.
    row.source = ClassificationSource::own;
    return row;
}

QString sourceText(ClassificationSource source) {
    switch (source) {
        case ClassificationSource::own:
            return u"Барааны өөрийн код"_s;
        case ClassificationSource::barcodeTable:
            return u"Баркодоор олдсон"_s;
        case ClassificationSource::category:
            return u"Ангиллын код"_s;
        case ClassificationSource::none:
            // Falls out of the switch to the text that asks for a code.
            break;
    }
    return u"Кодгүй барааг зарахгүй. Дарж сонгоно уу."_s;
}

}  // namespace

ItemTaxCode::ItemTaxCode(ItemForm& form)
    : form_(form),
      row_(new RowTile(u"item-tax-code"_s, rowStyles::list, {})),
      taxProductCode_(new KitTextField(u"item-tax-product-code"_s, {.label = u"Татварын код"_s})),
      reason_(noteText(u"НӨАТ-гүй барааг энэ кодгүйгээр зарахгүй. "_s + taxProductCodeSource,
                       u"item-tax-product-reason"_s)) {
    column(this)->gap(8).add(settingsCaption(u"БҮНА код"_s)).add(row_).add(taxProductCode_).add(reason_);
    row_->whenPressed([this] { return choose(); });
    taxProductCode_->setMaxLength(10);
    connect(taxProductCode_, &KitTextField::textEdited, this,
            [this](const QString& text) { form_.set(&ItemDraft::taxProductCode, text); });
    form.show([this](const ItemDraft& draft) {
        refresh();
        taxProductCode_->setText(draft.taxProductCode);
        taxProductCode_->setReadOnly(!form_.desk().refusal().isEmpty());
        setShown(taxProductCode_, isFreeOfVat());
        // The reason stays while the typed code isn't valid, even if the field isn't empty; spaces
        // around it don't count.
        setShown(reason_, isFreeOfVat() && !isTaxProductCode(draft.taxProductCode.trimmed()));
    });
}

bool ItemTaxCode::isFreeOfVat() const {
    // Without the namespace the name would find this method, which takes no argument, and the call
    // wouldn't compile.
    return zeq::isFreeOfVat(taxTypeOf(form_.taxes().taxes()));
}

// True for an empty code only; one that is filled in but malformed doesn't count as lacking.
bool ItemTaxCode::lacksTaxProductCode() const {
    return isFreeOfVat() && form_.record().taxProductCode.trimmed().isEmpty();
}

bool ItemTaxCode::isMissing() const {
    return codeOf(form_).code.isEmpty();
}

void ItemTaxCode::refresh() {
    const ClassificationRow code = codeOf(form_);
    row_->setContent(
        {.title = code.code.isEmpty() ? u"Код алга"_s : code.code,
         .subtitle = sourceText(code.source),
         .mark = {
             .icon = KitIconName::fiscal, .colourKey = ColourKey(code.code.isEmpty() ? 3 : 1), .size = 40}});
    row_->setBlocked(form_.desk().refusal());
}

Task<> ItemTaxCode::choose() {
    ClassificationRow row = codeOf(form_);
    // The name as typed, which may not be stored yet.
    row.name = form_.record().name;
    if (form_.stored()) {
        co_await editClassification(this, form_.desk(), std::move(row));
    } else {
        // It is stored with the rest.
        const auto take = [this](const QString& code) { form_.set(&ItemDraft::classificationCode, code); };
        co_await pickClassification(this, form_.desk(), std::move(row), take);
    }
    // Editing a stored item's code doesn't go through the draft here, so the row is brought up to
    // date by hand.
    refresh();
}

}  // namespace zeq
