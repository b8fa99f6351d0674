/*
 * Joins a search field, a typed count, a button for the items and a row for an unknown code into
 * one widget. The code is read from the field whenever it is needed, and the field's signal leads
 * to showUnknown(). The caller's hooks move into the field and the buttons, while take(),
 * leaveUnknown() and keepUnknown() let the caller steer the field.
 */
#include "app/sale/ui/sell_search.h"

#include "app/catalog/goods_index.h"
#include "app/checkout/ui/unsold_codes.h"
#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kit/pickers/typed_count.h"
#include "app/kit/rows/row_tile.h"
#include "app/sale/sale.h"
#include "app/sale/sale_texts.h"
#include "app/server/staff_access.h"
#include "app/server/terminal_device.h"

namespace zeq {

/// Given anew, they are asked anew, also by a list that stands open.
static void showPrices(ItemSearchBox* field, const Host& host) {
    // The function refers to the host, so the host must outlive it. An id that the catalogue
    // doesn't have gets an empty label.
    field->setValueOf([&host](const QString& id) {
        const Product* product = host.answer(CatalogProductsQuery{})->find(id);
        return product ? priceLabel(*product, priceRules(host)) : QString();
    });
}

SellSearch::SellSearch(const Host& host, Hooks hooks, QWidget* parent)
    : QWidget(parent),
      host_(host),
      field_(new ItemSearchBox(u"sell"_s, u"Бараа хайх"_s)),
      count_(new TypedCount(field_)),
      toggle_(
          iconOnlyButton(u"sell-toggle-items"_s, KitIconName::catalog, {}, KitIconButtonStyle::tonal, 48)),
      unknown_(new RowTile(u"sell-not-found"_s, rowStyles::list, {})),
      prices_(this, [this] { showPrices(field_, host_); }) {
    toggle_->whenPressed(std::move(hooks.toggleItems));
    addItem_ = new KitIconButton(u"sell-add-item"_s, KitIconName::plus, u"Бараа нэмэх"_s,
                                 KitIconButtonStyle::tonal, 44);
    addItem_->whenPressed(std::move(hooks.addItem));
    unknown_->addTrailing(addItem_);
    // None of them takes the focus: the next code is on its way.
    for (Control* each : std::initializer_list<Control*>{toggle_, addItem_})
        each->setFocusPolicy(Qt::NoFocus);

    field_->showScanButton(u"Уншуулах"_s);
    field_->setAutofocus(true);
    field_->whenChosen(std::move(hooks.chosen));
    field_->whenUnknown(std::move(hooks.unknown));
    connect(field_, &ItemSearchBox::unknownChanged, this, &SellSearch::showUnknown);
    connect(field_, &ItemSearchBox::leftBehind, this,
            [&host](const QString& code) { noteUnsoldCode(host, code); });
    auto* line = row();
    line->gap(8).add(count_).add(field_, 1).add(toggle_);
    column(this)->gap(8).add(line).add(unknown_);
    // Called once by hand, so that the row and its button have a state before the first signal.
    showUnknown();
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);

    field_->follow(host.answer(GoodsIndexQuery{}));
    prices_.watch(host.answer(CatalogProductsQuery{}));
    showPrices(field_, host);
}

// Selects the text only while an unknown code stands there; a half-typed search isn't marked for
// replacement here.
void SellSearch::focusField() {
    field_->input()->setFocus(Qt::OtherFocusReason);
    // The next code takes its place.
    if (!unknownCode().isEmpty()) field_->input()->selectAll();
}

void SellSearch::focusAnew() {
    field_->focusAnew();
}

bool SellSearch::typeOn(const QKeyEvent& event) {
    return field_->typeOn(event);
}

int SellSearch::take() {
    // Read before the field is emptied: the count was built on the same field, and setText()
    // clears what was typed.
    const int count = count_->take();
    field_->forgetUnknown();
    field_->setText({});
    return count;
}

void SellSearch::leaveUnknown() {
    field_->leaveUnknown();
}

void SellSearch::keepUnknown(const QString& code) {
    field_->keepUnknown(code);
}

QString SellSearch::unknownCode() const {
    return field_->unknownCode();
}

bool SellSearch::mayAddItem() const {
    // Both must hold: the terminal has the catalogue, and the person isn't refused the right to
    // write to it.
    return mayUse(host_, TerminalCapability::catalog) && !permissionRefusal(host_, Permission::catalogWrite);
}

void SellSearch::showUnknown() {
    const QString code = unknownCode();
    unknown_->setContent({.title = u"Бараа олдсонгүй"_s,
                          .subtitle = code,
                          .mark = {.icon = KitIconName::alert, .tone = &SurfaceTheme::toneOrange}});
    // The person's refusal comes first. Where there is none and adding is still barred, the
    // terminal must be the cause, which is what the fixed text says.
    addItem_->setBlocked(mayAddItem() ? QString()
                                      : permissionRefusal(host_, Permission::catalogWrite)
                                            .value_or(u"Хаалттай: энэ кассанд бараа бүртгэхгүй."_s));
    setShown(unknown_, !code.isEmpty());
}

void SellSearch::setItemsShown(bool shown) {
    // The label names what a press will do, so it is the reverse of the state given. Nothing here
    // remembers that state.
    toggle_->setLabel(shown ? u"Бараа нуух"_s : u"Бараа харуулах"_s);
    toggle_->setStyle(shown ? KitIconButtonStyle::tonal : KitIconButtonStyle::raised);
}

}  // namespace zeq
