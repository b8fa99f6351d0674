/*
 * Puts the item editor together and steers it: the parts for basics, prices, components and labels
 * share one ItemEdit, to which changes go. A refresher watches that item and the desk's states,
 * and on a change refresh brings the widgets up to date. Scanned codes and the search in the
 * barcode library come in at the side and fill the same item. The footer saves, archives or
 * leaves, and leaving asks first when there are unsaved edits. editItem shows the whole in an
 * inspector window and waits until it is dismissed.
 */
#include "app/catalog/ui/item_editor.h"

#include "app/catalog/ui/item_barcodes.h"
#include "app/catalog/ui/item_basics.h"
#include "app/catalog/ui/item_components.h"
#include "app/catalog/ui/item_labels.h"
#include "app/catalog/ui/item_prices.h"
#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/forms/inspector.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/input/scans.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/pickers/suggest_field.h"
#include "app/printing/printing.h"

namespace zeq {

namespace {

/// From this width on, what an item is and what it costs stand side by side.
constexpr double wide = 936;
const QString newItem = u"Шинэ бараа"_s;

}  // namespace

ItemEditor::ItemEditor(const CatalogDesk& desk, const Product* product, const ItemEditorStart& start,
                       std::function<void()> close)
    : item_(desk, product, start.code),
      focus_(start.focus),
      close_(std::move(close)),
      refresh_(this, [this] { refresh(); }),
      blocked_(noteText({}, u"item-blocked"_s)),
      basics_(new ItemBasics(item_)),
      prices_(new ItemPrices(item_)),
      components_(new ItemComponents(item_)),
      labelsTitle_(settingsCaption(u"Шошго хэвлэх"_s)),
      labels_(new ItemLabels(item_)),
      noLabels_(noteText(u"Үйлчилгээнд шошго хэвлэхгүй."_s, u"item-service-no-label"_s)),
      parts_(row()) {
    setObjectName(u"items-editor-"_s + (product ? product->id : u"new"_s));
    // Only a new item has the strip with the library search, which is why refresh tests strip_ and
    // filled_ before using them.
    if (!product) strip_ = makeStrip();
    // Has to come before the first refresh, which sets the footer's label and handlers.
    makeFooter();
    // With a scanner: code, price, Enter, next.
    takeCodes(this, [this](const QString& code) { takeCode(code); });
    connect(&prices_->price(), &KitTextField::submitted, this, [this] { footer_->pressSave(); });
    // What a bundle is made of is the reason for it: it stands where its kind was chosen.
    QWidget* beside = holder(&column()->gap(16).add(components_).add(prices_).stretch());
    parts_->add(basics_, 1).add(beside, 1);
    column(this)
        ->insets(0, 0, 0, 10)
        .gap(16)
        .add(blocked_)
        .add(parts_)
        .add(labelsTitle_)
        .add(labels_)
        .add(noLabels_);
    const CatalogStates& states = desk.states();
    // A change in one of these brings a refresh. A part that starts to read another state needs it
    // added here, or it would go on showing old values.
    for (const Watchable* state : std::initializer_list<const Watchable*>{
             &item_, &states.products, &states.categories, &states.tags, &states.taxCategories,
             &states.taxPriceMode, &desk.suppliers(), &desk.storages(), &desk.whoIsSignedIn(),
             &desk.host.answer(LabelPrinterQuery{})})
        refresh_.watch(*state);
    // As if it had been scanned here.
    if (!product && !start.code.isEmpty()) {
        if (const auto known = desk.catalog.library().lookup(start.code)) {
            fillFrom(*known);
            // Otherwise showEvent would move the cursor to wherever the caller asked for, past the
            // fields that have just been filled.
            focus_ = ItemEditorFocus::price;
        }
    }
    refresh();
}

QWidget* ItemEditor::makeStrip() {
    auto* search = new SuggestSearchField(u"item-library"_s, u"Бараа сангаас хайх"_s);
    search->setNoMatchText(u"Бараа санд алга"_s);
    ProductLibrary& library = item_.desk().catalog.library();
    search->setSource([&library](const QString& text) {
        std::vector<Suggestion> found;
        for (const LibraryProduct& product : library.search(text)) {
            // The barcode serves as the suggestion's id, and whenSelected looks the product up
            // again by it.
            found.push_back({.id = product.barcode,
                             .title = product.name,
                             .subtitle = product.shelf + u" · "_s + product.barcode,
                             .mark = {.icon = KitIconName::product, .colourKey = product.shelf, .size = 40}});
        }
        return found;
    });
    search->whenSelected([this, search, &library](const QString& barcode) {
        search->clear();
        if (const auto product = library.lookup(barcode)) fillFrom(*product);
    });
    filled_ = new Label(u"Бараа сангаас бөглөлөө"_s,
                        {.size = 13, .weight = TextWeight::bold, .colour = &AppColors::successText});
    filled_->setObjectName(u"item-library-filled"_s);
    auto* all = column();
    all->gap(6).add(search).add(filled_);
    return holder(all);
}

void ItemEditor::fillFrom(const LibraryProduct& product) {
    // Goes through change, so a filled form counts as edited and leaving it asks first.
    item_.change([&](ItemForm& form) { form.fillFrom(product, *item_.desk().states().categories); });
    prices_->price().setFocus(Qt::OtherFocusReason);
}

// Blank means neither stored nor named. On a blank form a code that the library knows fills the
// item; an unknown one becomes its barcode, and the cursor goes to the name, which is still to be
// typed. On any other item the code is simply taken as a barcode.
void ItemEditor::takeCode(const QString& code) {
    const bool isBlank = !item_.form().saved && item_.draft().name.trimmed().isEmpty();
    const auto known = isBlank ? item_.desk().catalog.library().lookup(code) : std::nullopt;
    if (known) return fillFrom(*known);
    // The cursor stays where the person works.
    basics_->barcodes().take(code);
    if (isBlank) basics_->name().setFocus(Qt::OtherFocusReason);
}

Task<> ItemEditor::leave() {
    // The question is asked only when there are edits. close_ is the last step, because it
    // dismisses the window that this editor belongs to.
    bool mayGo = !item_.hasEdits();
    if (!mayGo) mayGo = co_await askToThrowAway(this);
    if (mayGo) close_();
}

void ItemEditor::makeFooter() {
    // No save handler is set here: refresh gives it one or takes it away, depending on whether the
    // desk refuses.
    footer_ = new InspectorFooter(
        {.cancelKey = u"item-cancel"_s, .saveLabel = u"Үүсгэх"_s, .saveKey = u"item-save"_s});
    archive_ = new KitButton(u"item-delete"_s, u"Архивлах"_s, KitButtonTone::danger);
    archive_->setIcon(KitIconName::trash);
    archive_->whenPressed([this] { return archive(); });
    footer_->setLeading(archive_);
    footer_->whenCancelled([this] { return leave(); });
}

void ItemEditor::refresh() {
    // These two may alter the draft, so they run before the parts read it.
    item_.takeDefaultTax();
    item_.followStored();
    const QString refusal = item_.desk().refusal();
    blocked_->setText(refusal);
    setShown(blocked_, !refusal.isEmpty());
    basics_->refresh();
    prices_->refresh();
    const bool isBundle = item_.draft().kind == ItemKind::composite;
    if (isBundle) components_->refresh();
    setShown(components_, isBundle);
    // Labels are for goods and bundles; a service gets the note in their place.
    const bool hasLabels = item_.draft().kind != ItemKind::service;
    if (hasLabels) labels_->refresh();
    setShown(labelsTitle_, hasLabels);
    setShown(labels_, hasLabels);
    setShown(noLabels_, !hasLabels);

    const auto& saved = item_.form().saved;
    if (filled_) setShown(filled_, item_.form().library.has_value());
    // The editor can stay open after a new item is stored, when its opening stock wasn't kept. It
    // then turns into the editor of a stored item: no strip, an archive button and another save
    // label.
    if (strip_) setShown(strip_, !saved);
    setShown(archive_, saved.has_value());
    // An item that is already inactive can't be archived again.
    archive_->setEnabled(saved && saved->active && refusal.isEmpty());
    footer_->setSaveLabel(saved ? u"Хадгалах"_s : u"Үүсгэх"_s);
    // An empty Work leaves the footer with nothing to do on saving while the desk refuses.
    footer_->whenSaved(refusal.isEmpty() ? Work([this] { return save(); }) : Work());
    footer_->setBusy(item_.isSaving());
    retitleWindowOf(this, saved ? saved->name : newItem);
}

Task<> ItemEditor::save() {
    // Read before the save, which itself gives the form a stored product.
    const bool isNew = !item_.form().saved;
    const ItemEdit::Outcome outcome = co_await item_.save();
    if (!outcome.text.isEmpty()) showNotice(this, outcome.text, {.isError = !outcome.isComplete});
    if (!outcome.isSaved) {
        focusProblem();
    } else if (isNew && outcome.isComplete) {
        close_();
    }
}

void ItemEditor::focusProblem() {
    // Refreshes at once, so that the fields already show what was refused when one of them takes
    // the cursor.
    refresh_.runNow();
    // A wrong opening quantity or an exception leaves no error here, and the cursor stays where it
    // was.
    if (!item_.error()) return;
    const auto focus = [](KitTextField& field) { field.setFocus(Qt::OtherFocusReason); };
    switch (*item_.error()) {
        case ItemValidationError::requiredName:
            return focus(basics_->name());
        case ItemValidationError::duplicateSku:
            return focus(basics_->sku());
        case ItemValidationError::invalidPrice:
            return focus(prices_->price());
        case ItemValidationError::invalidCost:
            return focus(prices_->cost());
        case ItemValidationError::duplicateBarcode:
            // The row is worked out again from the current products, since the error says only
            // that some barcode is taken.
            return basics_->barcodes().focusRow(
                item_.form().duplicateBarcodeRow(*item_.desk().states().products));
        default:
            return;
    }
}

Task<> ItemEditor::archive() {
    Question question{.title = u"Архивлах уу?"_s,
                      .confirm = u"Архивлах"_s,
                      .message =
                          u"Бүтээгдэхүүн кассаас гарч, түүх нь хадгалагдана. «Идэвхтэй»-г асааж "
                          u"буцааж сэргээнэ."_s,
                      .danger = true};
    // Stops without a change unless the person agrees.
    if (!co_await ask(this, std::move(question))) co_return;
    const QString problem = item_.archive();
    // The notice comes before close_, as it is shown from this editor.
    showNotice(this, problem.isEmpty() ? u"Устгагдлаа."_s : problem, {.isError = !problem.isEmpty()});
    if (problem.isEmpty()) close_();
}

void ItemEditor::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Only the first showing places the cursor; when the window is hidden and shown again, it
    // stays where the person left it.
    if (std::exchange(wasShown_, true)) return;
    refresh();
    switch (focus_) {
        case ItemEditorFocus::name:
            return basics_->name().setFocus(Qt::OtherFocusReason);
        case ItemEditorFocus::price:
            return prices_->price().setFocus(Qt::OtherFocusReason);
        case ItemEditorFocus::barcode:
            return basics_->barcodes().focusFree();
    }
}

void ItemEditor::resizeEvent(QResizeEvent*) {
    // The width is compared in the look's own units and not in pixels. At 936 units the two halves
    // stand side by side with a gap of 32; at 935 they are stacked with a gap of 16, and the
    // prices lose their title.
    const bool isWide = lookOf(this).units(width()) >= wide;
    parts_->setDirection(isWide ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
    parts_->gap(isWide ? 32 : 16);
    prices_->setTitleShown(isWide);
}

// The desk and the start are taken by value: build refers to them, and they must last in the
// coroutine until the inspector has closed.
Task<> editItem(const QWidget* from, CatalogDesk desk, const Product* product, ItemEditorStart start) {
    Inspector inspector{.key = u"items-inspector"_s,
                        .title = product ? product->name : newItem,
                        .icon = KitIconName::product,
                        .width = 1160};
    const auto build = [&](const Answer<Done>& answer) {
        // The answer is copied into the handler, because it is needed long after build has
        // returned.
        auto* editor = new ItemEditor(desk, product, start, [answer] { answer.dismiss(); });
        return KitPanelWindow::Content{
            .body = editor, .footer = editor->footer(), .strip = editor->strip(), .close = [editor] {
                // Closing the window takes the same path as the cancel button, so it too asks
                // about unsaved edits.
                editor->footer()->pressCancel();
            }};
    };
    co_await showInspector<Done>(from, std::move(inspector), build);
}

}  // namespace zeq
