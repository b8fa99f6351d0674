/*
 * Builds the form of a catalogue item and takes its draft to the catalogue. present() gives the
 * draft as it is stored, or as a new item opens; the parts change it through set(), type(),
 * setKind() and setComponents(), and save() checks it and hands it over. figures_ holds the price,
 * cost and margin beside the draft, and followFigures() brings them back in line when the draft or
 * the taxes change from elsewhere. An empty id_ means a new item; the first successful save fills
 * it, and from then on stored() finds the item.
 */
#include "app/catalog/ui/item_form.h"

#include "app/catalog/new_item_tax.h"
#include "app/catalog/ui/category_options.h"
#include "app/catalog/ui/item_barcodes.h"
#include "app/catalog/ui/item_basics.h"
#include "app/catalog/ui/item_components.h"
#include "app/catalog/ui/item_labels.h"
#include "app/catalog/ui/item_opening.h"
#include "app/catalog/ui/item_prices.h"
#include "app/catalog/ui/item_tax_code.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/fiscal/classification_rows.h"
#include "app/inventory/stock.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/input/scans.h"
#include "app/kit/layout/narrow.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/suggest_field.h"
#include "app/printing/printing.h"

namespace zeq {

namespace {

/// From this width on, what an item is and what it costs stand side by side.
constexpr double wide = 936;
const QString newItem = u"Шинэ бараа"_s;

/// With a code that somebody scanned, or a name that they searched for in vain.
ItemDraft newDraft(const ItemFormStart& start) {
    const QString& code = start.code;
    // An empty code counts as a code, so that it isn't taken for a name: the draft then keeps the
    // kind that was asked for and one empty barcode row. A product code goes into that row and
    // makes the item a good; anything else becomes its name.
    const bool isCode = code.isEmpty() || isProductCode(code);
    ItemDraft draft;
    // What bears a code stands on a shelf.
    draft.kind = isCode && !code.isEmpty() ? ItemKind::good : start.kind;
    draft.typedPrice = start.price;
    draft.trackStock = draft.kind == ItemKind::good;
    draft.barcodes = QStringList{isCode ? code : QString()};
    if (!isCode) draft.name = code;
    return draft;
}

/// Empty: it belongs to none.
QString fieldOf(ItemValidationError error, const ItemDraft& draft, const ProductList& products) {
    using enum ItemValidationError;
    switch (error) {
        case requiredName:
            return u"item-name"_s;
        case duplicateSku:
            return u"item-sku"_s;
        case invalidDuration:
            return u"item-duration"_s;
        case invalidPrice:
            return u"item-price"_s;
        case invalidCost:
            return u"item-cost"_s;
        case invalidTaxProductCode:
            return u"item-tax-product-code"_s;
        case duplicateBarcode:
            // The error doesn't tell which barcode is taken, so it is looked up again in the same
            // draft.
            return u"item-barcode-%1"_s.arg(takenBarcode(draft, products));
        case invalidComponent:
            return ItemComponents::wrongField(draft, products);
        default:
            return {};
    }
}

}  // namespace

QString itemErrorText(ItemValidationError error) {
    using enum ItemValidationError;
    // An error without a case here would give an empty text.
    switch (error) {
        case requiredName:
            return fillInText;
        case invalidDuration:
            return u"5–1440 минут"_s;
        case requiredTax:
            return u"Татвар заавал"_s;
        case invalidPrice:
        case invalidCost:
            return wholeAmountText;
        case invalidTaxProductCode:
            return u"Татварын бүтээгдэхүүний код 3–10 оронтой тоо."_s;
        case duplicateBarcode:
            return u"Энэ баркод өөр бүтээгдэхүүнд бүртгэлтэй байна."_s;
        case requiredComponent:
            return u"Бүрэлдэхүүн нэмээгүй байна. Дор хаяж нэг бүтээгдэхүүн нэмнэ үү."_s;
        case invalidComponent:
            return u"Бүрэлдэхүүний тоо буруу байна. Ширхэгийг бүхлээр бичнэ."_s;
        case usedInComposite:
            return u"Энэ бүтээгдэхүүн багцад орсон тул устгах эсвэл багц болгох боломжгүй."_s;
        case duplicateSku:
            return u"Ийм кодтой бараа бүртгэлтэй байна."_s;
        case compositeUnavailable:
            return u"Багц барааг сервер хадгалдаггүй тул кассанд үүсгэхгүй."_s;
        case taxesNotStorable:
            return u"Бараанд нэг үндсэн татвар, нэг НХАТ (CITY) л сонгоно."_s;
    }
    return {};
}

// Replaces the name and the category, but leaves the price, the kind and the taxes of the draft as
// they are.
ItemDraft filledFrom(const LibraryProduct& product, ItemDraft draft,
                     const std::vector<ProductCategory>& categories) {
    draft.name = product.name;
    // A barcode that the draft already has isn't entered twice. Otherwise it takes a free row, and
    // a new one is added only when the row found is negative, which means that none is free.
    if (!codesOf(draft).contains(product.barcode)) {
        const int row = freeBarcodeRow(draft.barcodes, -1);
        row < 0 ? draft.barcodes.push_back(product.barcode) : draft.barcodes.replace(row, product.barcode);
    }
    // Both category fields are set in either case, so that nothing of an earlier fill stays
    // behind: a known shelf gives an id and no new name, an unknown one a new name and no id.
    const ProductCategory* known = categoryNamed(categories, product.shelf);
    draft.categoryId = known ? std::optional(known->id) : std::nullopt;
    draft.newCategoryName = known ? QString() : product.shelf.trimmed();
    return draft;
}

ItemForm::ItemForm(const CatalogDesk& desk, const Product* product, const ItemFormStart& start,
                   std::function<void()> close)
    : FormOf(
          {.newLabel = product ? QString() : u"Үүсгэх"_s, .saveLabel = u"Хадгалах"_s, .key = u"item"_s},
          [this] { return present(); }, std::move(close)),
      desk_(desk),
      focus_(start.focus),
      needsTaxCode_(start.needsTaxCode),
      id_(product ? product->id : QString()),
      blank_(newDraft(start)),
      known_(product ? *product : Product()),
      blocked_(noteText({}, u"item-blocked"_s)) {
    setObjectName(u"items-editor-"_s + (product ? product->id : u"new"_s));
    if (!product) setStrip(makeStrip());
    makeParts();
    makeArchiving();
    setSave([this] { return save(); });
    // With a scanner: code, price, Enter, next.
    takeCodes(this, [this](const QString& code) { takeCode(code); });
    const CatalogStates& states = desk.states();
    for (const Watchable* state : std::initializer_list<const Watchable*>{
             &states.products, &states.categories, &states.tags, &states.taxCategories, &states.taxPriceMode,
             &desk.suppliers(), &desk.storages(), &desk.whoIsSignedIn(),
             &desk.host.answer(LabelPrinterQuery{})})
        follow(*state);
    // As if it had been scanned here.
    if (!product && !start.code.isEmpty()) {
        if (const auto known = desk.catalog.library().lookup(start.code)) {
            fillFrom(*known);
            // fillFrom() has already put the cursor in the price, but showEvent() places it again
            // by focus_ when the form first appears.
            focus_ = ItemFormFocus::price;
        }
    }
    // Comes last, since it uses the parts, the strip and the archive button. The class is named
    // because a call from a constructor wouldn't reach an override further down anyway.
    ItemForm::refresh();
}

void ItemForm::makeParts() {
    body().setWide(true);
    basics_ = new ItemBasics(*this);
    prices_ = new ItemPrices(*this);
    components_ = new ItemComponents(*this);
    labelsTitle_ = settingsCaption(u"Шошго хэвлэх"_s);
    labels_ = new ItemLabels(*this);
    noLabels_ = noteText(u"Үйлчилгээнд шошго хэвлэхгүй."_s, u"item-service-no-label"_s);
    // What a bundle is made of is the reason for it: it stands where its kind was chosen.
    QWidget* beside = holder(&column()->gap(16).add(components_).add(prices_).stretch());
    auto* parts = row();
    parts->add(basics_, 1).add(beside, 1);
    auto* all = column();
    all->gap(16).add(blocked_).add(parts).add(labelsTitle_).add(labels_).add(noLabels_);
    body().add(holder(all));
    whenReshaped(this, [this, parts] {
        // At 936 units the two halves stand side by side, 32 apart; at 935 they are stacked, 16
        // apart, and the prices lose their title.
        const bool isWide = lookOf(this).units(width()) >= wide;
        parts->setDirection(isWide ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
        parts->gap(isWide ? 32 : 16);
        prices_->setTitleShown(isWide);
    });
}

QWidget* ItemForm::makeStrip() {
    auto* search = new SuggestSearchField(u"item-library"_s, u"Бараа сангаас хайх"_s);
    search->setNoMatchText(u"Бараа санд алга"_s);
    ProductLibrary& library = desk_.catalog.library();
    search->setSource([this, &library](const QString& text) {
        const ProductList& own = *desk_.states().products;
        std::vector<Suggestion> found;
        for (const LibraryProduct& product : library.search(text)) {
            // A product that the shop already has stays among the suggestions, under the name it
            // bears here; choosing it is refused below.
            const auto known = own.withCode(product.barcode);
            found.push_back({.id = product.barcode,
                             .title = product.name,
                             .subtitle = known.empty() ? product.shelf + u" · "_s + product.barcode
                                                       : u"Бүртгэлтэй: "_s + known.front()->name,
                             .mark = {.icon = KitIconName::product, .colourKey = product.shelf, .size = 40}});
        }
        return found;
    });
    search->whenSelected([this, search, &library](const QString& barcode) {
        search->clear();
        // Asked before anything is filled in, so that a barcode of another product doesn't reach
        // the draft.
        if (refuseTakenCode(this, *desk_.states().products, barcode)) return;
        if (const auto product = library.lookup(barcode)) fillFrom(*product);
    });
    filled_ = new Label(u"Бараа сангаас бөглөлөө"_s,
                        {.size = 13, .weight = TextWeight::bold, .colour = &AppColors::successText});
    filled_->setObjectName(u"item-library-filled"_s);
    // Hidden until fillFrom() has filled something in.
    setShown(filled_, false);
    auto* all = column();
    all->gap(6).add(search).add(filled_);
    return library_ = holder(all);
}

void ItemForm::makeArchiving() {
    Question question{.title = u"Архивлах уу?"_s,
                      .confirm = u"Архивлах"_s,
                      .message =
                          u"Бүтээгдэхүүн кассаас гарч, түүх нь хадгалагдана. «Идэвхтэй»-г асааж "
                          u"буцааж сэргээнэ."_s,
                      .danger = true};
    archive_ = addRemoval(
        u"item-delete"_s, u"Архивлах"_s, std::move(question), [this] { return atOnce(archive()); },
        u"Архивлагдлаа."_s);
}

const Product* ItemForm::stored() const {
    if (id_.isEmpty()) return nullptr;
    // The list may not hold the product, for instance when it is gone meanwhile. known_ then
    // stands in, so an item with an id never looks like a new one. The pointer is into the list or
    // this form: copy the product before waiting for anything.
    const Product* product = desk_.states().products->find(id_);
    return product ? product : &known_;
}

// What the form compares with and starts from. It is worked out anew at each call, so it follows
// changes made elsewhere.
ItemDraft ItemForm::present() const {
    const Product* product = stored();
    ItemDraft draft = product ? ItemDraft(*product) : blank_;
    if (product)
        draft.taxProductCode =
            desk_.host.answer(ItemClassificationQuery{{}, product->id, {}, {}}).taxProductCode;
    // An item without taxes gets the one that new items have. The answer may be empty, so empty
    // ids are taken out on the next line.
    if (draft.taxCategoryIds.isEmpty()) draft.taxCategoryIds << desk_.host.answer(NewItemTaxQuery{});
    draft.taxCategoryIds.removeAll(QString());
    // A restaurant's dishes are free of VAT for the same reason.
    const bool isFree = isFreeOfVat(taxTypeOf(desk_.taxesOf(draft.taxCategoryIds).taxes()));
    // Only a new item gets the usual code; a stored one keeps the code answered for it above, even
    // when that is empty.
    if (!product && isFree) draft.taxProductCode = *desk_.states().usualTaxCode;
    return draft;
}

std::optional<Tugriks> ItemForm::tillPrice() const {
    const auto price = parseWholeAmount(figures_.price);
    return price ? std::optional(taxes().tillPrice(*price)) : std::nullopt;
}

// The figures change first, then the draft takes the results. The price is written even when the
// cost was typed, because a new cost can give a price too.
void ItemForm::type(void (ItemFigures::*figure)(const QString&, const ItemTaxes&), const QString& text) {
    (figures_.*figure)(text, taxes());
    set(&ItemDraft::typedPrice, figures_.price);
    // A locked cost comes from receipts or parts, so it isn't written into the draft as if it had
    // been typed.
    if (!figures_.isCostLocked) set(&ItemDraft::typedCost, figures_.cost);
}

// Stock is kept for goods only. Going back to a good doesn't turn tracking on again: the person
// does that.
void ItemForm::setKind(ItemKind kind) {
    set(&ItemDraft::kind, kind);
    if (kind != ItemKind::good) set(&ItemDraft::trackStock, false);
    // The parts may have been entered before. Setting them again locks the cost and works it out
    // from them.
    if (kind == ItemKind::composite) setComponents(record().typedComponents);
}

// Empty when a part can't be read or the parts give no cost; setCost() then clears the margin.
QString ItemForm::costOfParts(const ItemDraft& draft) const {
    const ProductList& products = *desk_.states().products;
    const auto parts = parseComponents(draft.typedComponents, products);
    const auto cost = parts ? costOfComponents(*parts, products) : std::nullopt;
    return cost ? groupedDigits(cost->value) : QString();
}

void ItemForm::setComponents(std::vector<ItemDraft::Component> components) {
    set(&ItemDraft::typedComponents, std::move(components));
    // Has to come before type(), which would otherwise write the sum of the parts into the draft
    // as a typed cost. The typed one stays there for when the item stops being a bundle.
    figures_.isCostLocked = true;
    type(&ItemFigures::setCost, costOfParts(record()));
}

void ItemForm::chooseLabelCode(const QString& code) {
    labels_->choose(code);
}

void ItemForm::focusPrice() {
    prices_->price().setFocus(Qt::OtherFocusReason);
}

// Takes over just the four fields that the library knows, so whatever else was typed stays.
void ItemForm::fillFrom(const LibraryProduct& product) {
    const ItemDraft filled = filledFrom(product, record(), *desk_.states().categories);
    set(&ItemDraft::name, filled.name);
    set(&ItemDraft::barcodes, filled.barcodes);
    set(&ItemDraft::categoryId, filled.categoryId);
    set(&ItemDraft::newCategoryName, filled.newCategoryName);
    setShown(filled_, true);
    focusPrice();
}

void ItemForm::takeCode(const QString& code) {
    // The item's own id is passed along, so that its own barcodes can be told from those of
    // others.
    if (refuseTakenCode(this, *desk_.states().products, code, id_)) return;
    // Only a new item without a name is filled from the library: a scan must not replace a name
    // that somebody typed.
    const bool isBlank = !stored() && record().name.trimmed().isEmpty();
    const auto known = isBlank ? desk_.catalog.library().lookup(code) : std::nullopt;
    if (known) return fillFrom(*known);
    // The cursor stays where the person works.
    basics_->barcodes().take(code);
    // The library didn't know the code, so the name is the next thing to type.
    if (isBlank) basics_->name().setFocus(Qt::OtherFocusReason);
}

// What a colleague changed, or the taxes, which may come after the form was opened.
void ItemForm::followFigures() {
    const ItemDraft draft = record();
    const Product* product = stored();
    const bool isBundle = draft.kind == ItemKind::composite;
    const bool isGood = product && product->kind == ItemKind::good && draft.kind == ItemKind::good;
    // A stored good's cost is locked once it has one. Before that it can be typed, and it can also
    // be typed when the draft is changed to a service.
    figures_.isCostLocked = isBundle || (isGood && product->cost);
    const QString cost = isBundle ? costOfParts(draft) : draft.typedCost;
    // A sample price shows whether the taxes changed. If 10 000 at the till turns into 11 000, the
    // margin is worked out again though price and cost are the same.
    const Tugriks taxed = taxes().tillPrice(Tugriks(10'000));
    // Leaves the margin as it was typed while nothing else moved. At a till price of 1000, a
    // margin of 30 gives a cost of 769; worked out again from that, it would come to a little over
    // 30 and change under the person's hands.
    if (figures_.price == draft.typedPrice && figures_.cost == cost && taxed_ == taxed) return;
    figures_.price = draft.typedPrice;
    figures_.cost = cost;
    taxed_ = taxed;
    figures_.updateMargin(taxes());
}

void ItemForm::refresh() {
    // Before the parts are redrawn, as they show these figures.
    followFigures();
    FormOf::refresh();
    const ItemDraft draft = record();
    const Product* product = stored();
    const QString refusal = desk_.refusal();
    blocked_->setText(refusal);
    setShown(blocked_, !refusal.isEmpty());
    const bool hasLabels = draft.kind != ItemKind::service;
    setShown(labelsTitle_, hasLabels);
    setShown(noLabels_, !hasLabels);
    // The strip exists only if the form was opened for a new item, and it goes away once that item
    // is stored.
    if (library_) setShown(library_, !product);
    setShown(archive_, product);
    // An archived item can't be archived again, and nothing can be while the desk refuses changes.
    archive_->setEnabled(product && product->active && refusal.isEmpty());
    allowSaving(refusal.isEmpty());
    retitleWindowOf(this, product ? product->name : newItem);
}

void ItemForm::problemChanged(const std::optional<Refusal>& problem) {
    // Redraws when a problem appears, changes or goes away, but not when there was none and still
    // is none. problem_ is set before that, as the parts read it through problem().
    const bool isOther = problem || problem_;
    problem_ = problem;
    if (isOther) FormOf::refresh();
}

// Checks the opening stock and the tax code first, then stores the item, and only then its first
// stock, which needs the item's id. A refusal before saveItem() leaves the catalogue untouched.
Task<std::optional<Refusal>> ItemForm::save() {
    const ItemOpening& opening = basics_->opening();
    if (const auto problem = opening.problem()) co_return problem;
    const std::optional<ReceiveStockCommand> firstStock = opening.receipt();
    // Asks for the missing code right away, then looks again, since the person may close the
    // choice without making one.
    if (needsTaxCode_ && prices_->taxCode().isMissing()) {
        co_await prices_->taxCode().choose();
        if (prices_->taxCode().isMissing())
            co_return Refusal{u"БҮНА код эсвэл кодтой ангилал сонгоно уу: кодгүй бол баримт гарахгүй."_s, {}};
    }
    if (needsTaxCode_ && prices_->taxCode().lacksTaxProductCode())
        co_return Refusal{fillInText, u"item-tax-product-code"_s};
    // Read after the waiting above, so that it holds what was just chosen.
    ItemDraft draft = record();
    // Where the field doesn't show, the code stays as it is.
    if (!prices_->taxCode().isFreeOfVat())
        draft.taxProductCode = stored() ? present().taxProductCode : QString();
    const auto saved = desk_.catalog.saveItem(draft);
    if (const auto* error = std::get_if<ItemValidationError>(&saved))
        co_return Refusal{itemErrorText(*error), fieldOf(*error, draft, *desk_.states().products)};
    // Both are set before anything else is awaited: from here on stored() gives this item, even if
    // the list doesn't have it yet.
    known_ = std::get<Product>(saved);
    id_ = known_.id;
    if (isNew()) setCreated(id_);
    if (!firstStock) {
        // The customer may stand at another till with it.
        syncBeside(desk_.host, u"tell of a product"_s);
        co_return std::nullopt;
    }
    const QString missing = co_await keepFirstStock(desk_, *firstStock, id_);
    syncBeside(desk_.host, u"tell of a product"_s);
    if (missing.isEmpty()) co_return std::nullopt;
    settle();
    // The item is stored although its first stock isn't, so the message belongs to no field.
    co_return Refusal{missing, {}};
}

// Refuses while a bundle contains the item or a supply still holds it, as the bundle or supply
// would be left with an archived item.
std::optional<Refusal> ItemForm::archive() {
    if (isInBundle(id_, *desk_.states().products))
        return Refusal{itemErrorText(ItemValidationError::usedInComposite), {}};
    const QString supply = desk_.host.answer(ProductInSupplyQuery{{}, id_});
    if (!supply.isEmpty()) return Refusal{supply, {}};
    desk_.catalog.products().deactivate(id_);
    return {};
}

void ItemForm::showEvent(QShowEvent* event) {
    FormOf::showEvent(event);
    // The cursor is placed at the first showing only; later ones leave it where the person had it.
    if (std::exchange(wasShown_, true)) return;
    switch (focus_) {
        case ItemFormFocus::name:
            return basics_->name().setFocus(Qt::OtherFocusReason);
        case ItemFormFocus::price:
            return focusPrice();
        case ItemFormFocus::barcode:
            return basics_->barcodes().focusFree();
    }
}

Task<QString> editItem(const QWidget* from, CatalogDesk desk, const Product* product, ItemFormStart start) {
    Inspector inspector{.key = u"items-inspector"_s,
                        .title = product ? product->name : newItem,
                        .icon = KitIconName::product,
                        .width = 1160};
    // The lambda borrows the parameters. That holds because this coroutine, which owns the desk
    // and the start, waits until the form is closed. The product is only pointed to, so it must
    // live until the form has copied it.
    co_return co_await showRecordForm(from, std::move(inspector), [&](std::function<void()> close) {
        return new ItemForm(desk, product, start, std::move(close));
    });
}

}  // namespace zeq
