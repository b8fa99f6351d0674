#include "app/catalog/ui/item_tax_code.h"

#include "app/catalog/ui/classification_editor.h"
#include "app/core/literals.h"
#include "app/fiscal/classification_rows.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

/// As it will apply once what is typed is stored.
ClassificationRow codeOf(const ItemEdit& item) {
    const ItemForm& form = item.form();
    const auto& category = form.draft.categoryId;
    ClassificationRow row =
        item.desk().host.answer(ItemClassificationQuery{{},
                                                        form.saved ? form.saved->id : QString(),
                                                        category == shelfCategory ? std::nullopt : category,
                                                        form.codes()});
    // A new product brings the library's own code with it.
    if (!form.saved && !form.draft.classificationCode.isEmpty()) {
        row.code = form.draft.classificationCode;
        row.source = ClassificationSource::own;
    } else if (row.source != ClassificationSource::own && !form.saved) {
        for (const QString& barcode : form.codes()) {
            const auto known = item.desk().catalog.library().lookup(barcode);
            if (!known || known->code.isEmpty()) continue;
            row.code = known->code;
            row.source = ClassificationSource::own;
            break;
        }
    }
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
            break;
    }
    return u"Кодгүй барааг зарахгүй. Дарж сонгоно уу."_s;
}

}  // namespace

ItemTaxCode::ItemTaxCode(ItemEdit& item)
    : item_(item), row_(new RowTile(u"item-tax-code"_s, rowStyles::list, {})) {
    column(this)->gap(8).add(settingsCaption(u"БҮНА код"_s)).add(row_);
    row_->whenPressed([this] { return choose(); });
}

void ItemTaxCode::refresh() {
    const ClassificationRow code = codeOf(item_);
    row_->setContent(
        {.title = code.code.isEmpty() ? u"Код алга"_s : code.code,
         .subtitle = sourceText(code.source),
         .mark = {
             .icon = KitIconName::fiscal, .colourKey = ColourKey(code.code.isEmpty() ? 3 : 1), .size = 40}});
    row_->setBlocked(item_.desk().refusal());
}

Task<> ItemTaxCode::choose() {
    ClassificationRow row = codeOf(item_);
    row.name = item_.draft().name;
    if (item_.form().saved) {
        co_await editClassification(this, item_.desk(), std::move(row));
    } else {
        // It is stored with the rest.
        const auto take = [this](const QString& code) {
            item_.change([&code](ItemForm& form) { form.draft.classificationCode = code; });
        };
        co_await pickClassification(this, item_.desk(), std::move(row), take);
    }
    refresh();
}

}  // namespace zeq
