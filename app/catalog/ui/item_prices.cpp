/*
 * Edits cost, margin, selling price and taxes of an item, and shows how the price is made up. The
 * widgets hold no figures of their own: what is typed goes to the form through a setter of
 * ItemFigures, and refresh writes the form's figures back into the fields. Taxes go the same way,
 * as a changed list of ids set on the draft. Tax tiles are kept and filled anew, so they stand for
 * a place in that list and not for a certain tax. What is shown of costs depends on whether the
 * desk refuses changes.
 */
#include "app/catalog/ui/item_prices.h"

#include "app/catalog/ui/cost_history.h"
#include "app/catalog/ui/item_tax_code.h"
#include "app/catalog/ui/price_ladder.h"
#include "app/core/text.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/fields/error_line.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/layout/keep_count.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/drawing.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/option_picker.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

/// A tax of the item. It can be taken away, or only changed for another when the item must have one.
class TaxTile : public RowTile {
  public:
    // Both trailing marks are made at once; refreshTaxes shows the bin or the chevron, depending
    // on whether the tax is mandatory. The place goes into the object names, so that tiles can be
    // told apart.
    explicit TaxTile(const QString& place)
        : RowTile(u"item-tax-"_s + place, rowStyles::list, {}),
          remove(iconOnlyButton(u"item-tax-remove-"_s + place, KitIconName::trash, u"Татвар хасах"_s,
                                KitIconButtonStyle::danger, 36)),
          chevron(plainIcon(KitIconName::chevronDown, 20, &SurfaceTheme::inkMuted)) {
        addTrailing(remove);
        addTrailing(chevron);
    }
    KitIconButton* const remove;
    Drawing* const chevron;
};

namespace {

const QString oneTaxEach = itemErrorText(ItemValidationError::taxesNotStorable);

// Starts empty; the refresh methods fill it and hide it when there is nothing to say.
Label* remark() {
    return paragraph({}, {.size = 13, .colour = &SurfaceTheme::inkMuted});
}

/// What a figure is, with a remark, before the controls that hold it.
QWidget* figureRow(const QString& title, Label* note, const std::vector<QWidget*>& controls) {
    auto* texts = column();
    texts->add(new Label(title, {.size = 15, .weight = TextWeight::bold}, {.fit = TextFit::shrink}))
        .add(note);
    auto* line = row();
    // The texts take the spare width, so the controls keep their own size at the end of the line.
    line->gap(10).add(holder(texts), 1, Qt::AlignVCenter);
    for (QWidget* control : controls)
        line->add(control, 0, Qt::AlignTop);
    return holder(line);
}

}  // namespace

ItemPrices::ItemPrices(ItemForm& form)
    : form_(form),
      title_(settingsCaption(u"Үнэ ба татвар"_s)),
      ladder_(new PriceLadder(u"item-ladder"_s)),
      ladderButton_(new KitIconButton(u"item-ladder-details"_s, KitIconName::chevronDown, {},
                                      KitIconButtonStyle::plain, 40)),
      taxRows_(column()),
      addTax_(zeq::addButton(u"items-add-tax"_s, u"Татвар нэмэх"_s)),
      taxCode_(new ItemTaxCode(form)) {
    // Opening the ladder doesn't change the draft, so the form won't call refresh and the ladder
    // is refreshed here.
    ladderButton_->whenPressed([this] {
        isLadderOpen_ = !isLadderOpen_;
        refreshLadder();
    });
    addTax_->whenPressed([this] { addTax(); });
    taxRows_->gap(8);
    // These two make the fields and remarks that the layout below uses; before them the pointers
    // are unset.
    QWidget* block = priceBlock();
    makeFigures();
    auto* figures = column();
    figures->gap(12)
        .add(figureRow(u"Өртөг"_s, costNote_, {costHistory_, cost_}))
        .add(figureRow(u"Ашгийн хувь"_s, marginNote_, {margin_}));
    costs_ = holder(figures);
    column(this)
        ->gap(12)
        .add(title_)
        .add(costs_)
        .add(block)
        .add(ladder_)
        .add(&row()->add(ladderButton_).stretch())
        .add(taxCode_)
        .add(settingsCaption(u"Татвар"_s))
        .add(taxRows_)
        .add(&row()->add(addTax_).stretch())
        .add(noteText(oneTaxEach, u"item-taxes-reason"_s))
        .stretch();
    // The casts give the list one element type, without which the loop doesn't compile: margin_ is
    // declared as a KitTextField, cost_ and price_ as AmountField.
    for (KitTextField* field : {static_cast<KitTextField*>(cost_), margin_,
                                static_cast<KitTextField*>(price_), taxCode_->taxProductCode()})
        form.addToFields(field);
    // Comes last because refresh touches the widgets made above.
    form.show([this](const ItemDraft& draft) { refresh(draft); });
}

QWidget* ItemPrices::priceBlock() {
    price_ = new AmountField(u"item-price"_s, {.suffix = u"₮"_s}, AmountField::Size::large);
    price_->input()->setAccessibleName(u"Борлуулах үнэ"_s);
    // The block says below it what is wrong.
    price_->setErrorInside(true);
    addNumberPad(price_, {.title = u"Борлуулах үнэ"_s, .isMoney = true});
    connect(price_, &KitTextField::textEdited, this,
            [this] { form_.type(&ItemFigures::setPrice, price_->text()); });
    priceTaxes_ = remark();
    priceError_ = new InlineErrorText({}, u"item-price-error"_s);
    // The field doesn't show its message as usual, so the line below it in the block follows the
    // field's error.
    connect(price_, &FieldFrame::errorChanged, priceError_, &InlineErrorText::setText);
    auto* block = new KitCard(KitCardSize::none, u"item-price-block"_s);
    column(block)
        ->insets(16)
        .gap(6)
        .add(new Label(u"Борлуулах үнэ"_s, {.size = 16, .weight = TextWeight::heavy}))
        .add(priceTaxes_)
        .add(price_)
        .add(priceError_);
    return block;
}

// Makes the widgets but places none of them; the constructor puts them in rows with their titles.
void ItemPrices::makeFigures() {
    cost_ = new AmountField(u"item-cost"_s, {.suffix = u"₮"_s}, AmountField::Size::line);
    cost_->input()->setAccessibleName(u"Өртөг"_s);
    // Kept, so that refreshFigures can hide the number pad's button while the cost is locked.
    costKeys_ = addNumberPad(cost_, {.title = u"Өртөг"_s, .isMoney = true});
    connect(cost_, &KitTextField::textEdited, this,
            [this] { form_.type(&ItemFigures::setCost, cost_->text()); });
    costNote_ = remark();
    costHistory_ = new KitIconButton(u"item-cost-history"_s, KitIconName::history, u"Өртгийн түүх"_s,
                                     KitIconButtonStyle::tonal, 40);
    // The figure's name comes before the button's.
    whenReshaped(this, [this] {
        const Look& look = lookOf(this);
        // The limit grows with the text: at a scale of 1 the button loses its words below 520
        // units, at 1.5 below 630.
        costHistory_->setIconOnly(look.units(width()) < 300 + 220 * look.textScale);
    });
    costHistory_->whenPressed([this] { return showCostHistory(this, form_.desk(), form_.record().id); });
    // Signed, since a price below the cost gives a margin below zero.
    margin_ = new NumberField(u"item-margin"_s, {.suffix = u"%"_s}, {.isDecimal = true, .isSigned = true});
    margin_->input()->setAccessibleName(u"Ашгийн хувь"_s);
    connect(margin_, &KitTextField::textEdited, this,
            [this](const QString& text) { form_.type(&ItemFigures::setMargin, text); });
    marginNote_ = remark();
}

void ItemPrices::setTitleShown(bool shown) {
    setShown(title_, shown);
}

void ItemPrices::refresh(const ItemDraft& draft) {
    refreshFigures(draft);
    refreshLadder();
    refreshTaxes(draft);
    // A cashier looks up prices, not what the shop earns.
    const bool maySeeCosts = form_.desk().refusal().isEmpty();
    setShown(costs_, maySeeCosts);
    setShown(ladderButton_, maySeeCosts);
}

void ItemPrices::refreshFigures(const ItemDraft& draft) {
    const ItemFigures& figures = form_.figures();
    const ItemTaxes taxes = form_.taxes();
    QStringList names;
    // One rate above zero is enough for the words that say whether taxes are added or included. If
    // the rates are all zero, the names stand alone.
    bool isTaxed = false;
    for (const TaxCategory* tax : taxes.taxes()) {
        names << tax->name;
        isTaxed |= tax->rate > BasisPoints();
    }
    const QString how = !isTaxed ? QString() : taxes.areAdded() ? u" нэмэгдэнэ"_s : u" багтсан"_s;
    priceTaxes_->setText(names.join(u", "_s) + how);
    setShown(priceTaxes_, !names.isEmpty());
    price_->setText(figures.price);

    cost_->setText(figures.cost);
    // A locked cost is worked out elsewhere, from the parts of a composite or from receipts, and
    // the remark says which. The field is then read-only and its number pad goes away, as that
    // would be another way to type.
    cost_->setReadOnly(figures.isCostLocked);
    setShown(costKeys_, !figures.isCostLocked);
    costNote_->setText(draft.kind == ItemKind::composite ? u"Бүрэлдэхүүний өртгийн нийлбэр"_s
                                                         : u"Орлогоос тооцно"_s);
    setShown(costNote_, figures.isCostLocked);
    // Goods that are already stored have a cost history; a new item or another kind doesn't get
    // the button.
    setShown(costHistory_, form_.stored() && form_.stored()->kind == ItemKind::good);

    const auto cost = parseWholeAmount(figures.cost);
    // The profit is counted from the price at the till: 1000 there and a cost of 700 show 300. If
    // either can't be read, the remark is hidden.
    const auto tillPrice = form_.tillPrice();
    margin_->setText(figures.margin);
    marginNote_->setText(cost && tillPrice ? u"Ашиг "_s + formatMoney(*tillPrice - *cost) : QString());
    setShown(marginNote_, cost && tillPrice);
}

void ItemPrices::refreshLadder() {
    ladderButton_->setLabel(isLadderOpen_ ? u"Задаргааг хаах"_s : u"Үнийн задаргаа"_s);
    ladderButton_->setIcon(isLadderOpen_ ? KitIconName::chevronUp : KitIconName::chevronDown);
    setShown(ladder_, isLadderOpen_);
    // The steps are worked out only while they can be seen, so opening the ladder has to come
    // through here.
    if (isLadderOpen_) ladder_->setSteps(priceSteps(form_.figures(), form_.taxes()));
}

// The handlers keep the place and look up the tax there when pressed. A tile can therefore be used
// again for another tax without connecting it anew.
TaxTile* ItemPrices::makeTaxTile(int place) {
    auto* tile = new TaxTile(QString::number(place));
    tile->whenPressed([this, place] { return chooseTax(place); });
    tile->remove->whenPressed(
        [this, place] { setTaxes([place](QStringList& ids) { ids.removeAt(place); }); });
    taxRows_->add(tile);
    // A widget added to a parent that is already visible stays hidden until it is shown.
    setShown(tile, true);
    return tile;
}

// The change gets a copy of the form's current list, not the one last drawn, and the result is set
// as a whole.
void ItemPrices::setTaxes(const std::function<void(QStringList&)>& change) {
    QStringList ids = form_.record().taxCategoryIds;
    change(ids);
    form_.set(&ItemDraft::taxCategoryIds, ids);
}

void ItemPrices::refreshTaxes(const ItemDraft& draft) {
    const QStringList& ids = draft.taxCategoryIds;
    const auto& all = *form_.desk().states().taxCategories;
    const ItemTaxes taxes = form_.taxes();
    const auto price = parseWholeAmount(draft.typedPrice);
    // Runs before the loop, which needs a tile for every id.
    keepCount(taxTiles_, ids.size(), [this](int place) { return makeTaxTile(place); });
    for (int place = 0; place < ids.size(); ++place) {
        const auto tax = std::ranges::find(all, ids[place], &TaxCategory::id);
        const bool mandatory = isMandatory(place);
        // An id that the catalogue doesn't know still gets a tile, with a dash for its name, so
        // that it can be changed.
        RowContent content{.title = tax == all.end() ? u"—"_s : tax->name,
                           .subtitle = taxes.areAdded() ? u"Үнэн дээр нэмэгдэнэ"_s : u"Үнэд багтсан"_s,
                           .mark = {.icon = KitIconName::taxCategory, .colourKey = ids[place], .size = 40}};
        if (mandatory) content.subtitle += u" · заавал"_s;
        // The breakdown is in the order of taxes.taxes(), which needn't be that of the ids, so the
        // amount is found by the tax's id. Without a readable price no amount is shown.
        for (size_t i = 0; price && i < taxes.taxes().size(); ++i) {
            const TaxBreakdown breakdown = taxes.breakdown(*price);
            if (taxes.taxes()[i]->id == ids[place])
                content.value = taxAmountText((taxes.areAdded() ? breakdown.added : breakdown.included)[i]);
        }
        TaxTile& tile = *taxTiles_[size_t(place)];
        tile.setContent(std::move(content));
        setShown(tile.remove, !mandatory);
        setShown(tile.chevron, mandatory);
    }
    // An item has at most two taxes, one of each kind, so a second one can be added only if its
    // kind is still missing.
    addTax_->setEnabled(ids.size() < 2 && !addableTaxes().empty());
}

// A tax is mandatory when it is the last one that isn't a city tax. With an ordinary tax and a
// city tax, the first is mandatory and the second can go; with two ordinary ones, either can go.
bool ItemPrices::isMandatory(int place) const {
    const auto& all = *form_.desk().states().taxCategories;
    const QStringList ids = form_.record().taxCategoryIds;
    const auto isOwnTax = [&all](const QString& id) {
        const auto tax = std::ranges::find(all, id, &TaxCategory::id);
        // An unknown id counts as an ordinary tax.
        return tax == all.end() || !isCityTax(*tax);
    };
    return isOwnTax(ids[place]) && std::ranges::count_if(ids, isOwnTax) < 2;
}

// Offers the taxes whose kind, city or not, the item doesn't have yet. An item with an ordinary
// tax is offered city taxes; one without taxes is offered everything.
std::vector<const TaxCategory*> ItemPrices::addableTaxes() const {
    std::vector<const TaxCategory*> addable;
    const ItemTaxes taxes = form_.taxes();
    for (const TaxCategory& tax : *form_.desk().states().taxCategories) {
        const auto isSameKind = [&tax](const TaxCategory* chosen) {
            return isCityTax(*chosen) == isCityTax(tax);
        };
        if (std::ranges::none_of(taxes.taxes(), isSameKind)) addable.push_back(&tax);
    }
    return addable;
}

// Needs something to offer, as front() fails on an empty list; refreshTaxes disables the button
// when nothing can be added. An item without taxes gets the default one, otherwise the first that
// fits is taken and can be changed on its tile.
void ItemPrices::addTax() {
    std::vector<TaxCategory> offered;
    for (const TaxCategory* tax : addableTaxes())
        offered.push_back(*tax);
    const QString id =
        form_.record().taxCategoryIds.isEmpty() ? defaultTaxCategoryId(offered) : offered.front().id;
    setTaxes([&id](QStringList& ids) { ids << id; });
}

Task<> ItemPrices::chooseTax(int place) {
    // A copy, which still says after the menu closes which tax was meant when it opened.
    const QStringList ids = form_.record().taxCategoryIds;
    PickerMenu menu{.selected = ids[place]};
    for (const TaxCategory& tax : *form_.desk().states().taxCategories) {
        const bool isOwn = tax.id == ids[place];
        // The present tax is listed so that it can be shown as selected. Others already on the
        // item are left out, and so are city taxes at a mandatory place, which would leave the
        // item without an ordinary tax.
        if (isOwn || (!ids.contains(tax.id) && !(isMandatory(place) && isCityTax(tax))))
            menu.options.push_back({.value = tax.id, .label = tax.name});
    }
    const auto choice = co_await showPickerMenu(taxTiles_[size_t(place)], std::move(menu));
    if (!choice || choice->value == ids[place]) co_return;
    // A colleague may have changed the list meanwhile.
    setTaxes([&](QStringList& now) {
        // Looks for the tax itself, as its place may have moved. If it is gone, or the new one is
        // already there, the list stays as it is.
        const auto meant = now.indexOf(ids[place]);
        if (meant >= 0 && !now.contains(choice->value)) now.replace(meant, choice->value);
    });
}

}  // namespace zeq
