/*
 * Sets up a new count: which storage, what name and which opening date, with a preview of the
 * goods expected there. Changes to storages, catalogue or staff lead to refresh, while a change of
 * stock first asks for the levels again, whose arrival then asks for a refresh. Since refresh
 * writes the fields anew, what the user chose or typed is kept in members and put back from there.
 * Starting hands the name, the date and the storage to the desk.
 */
#include "app/counts/ui/new_count_panel.h"

#include "app/catalog/catalog.h"
#include "app/core/text.h"
#include "app/inventory/stock.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/tables/list_page.h"

namespace zeq {

namespace {

/// Thousands of them: whole products would take the window's time.
struct ExpectedGoods {
    QString id, name, code;
    Thousandths quantity;
};

// The quantity column gives its value twice, as text to show and as a plain number, so 2500
// thousandths become 2.5.
std::vector<ListColumn> previewColumns() {
    using Row = const ExpectedGoods&;
    return {{.key = u"name"_s, .label = u"Бараа"_s, .cell = [](Row row) { return toneTextCell(row.name); }},
            {.key = u"code"_s,
             .label = u"Баркод"_s,
             .cell = [](Row row) { return toneTextCell(row.code, Tone::plain); },
             .filter = FilterKind::none,
             .giveWay = 1},
            {.key = u"expected"_s,
             .label = u"Байх ёстой"_s,
             .cell = [](Row row) { return TextCell{formatThousandths(row.quantity)}; },
             .number = [](Row row) { return std::optional(double(row.quantity.value) / 1000); },
             .filter = FilterKind::none}};
}

// Gathers the levels of the one storage by product first, so that each product needs one lookup
// instead of a search through the whole stock.
std::vector<ExpectedGoods> expectedGoods(const Host& host, const std::vector<StockLevel>& stock,
                                         const QString& storageId) {
    const ProductList& products = *host.answer(CatalogProductsQuery{});
    std::vector<ExpectedGoods> goods;
    QHash<QString, Thousandths> levels;
    goods.reserve(products.size());
    levels.reserve(qsizetype(products.size()));
    for (const StockLevel& level : stock) {
        if (level.storageId == storageId) levels.insert(level.itemId, level.quantity);
    }
    // A tracked product without a level in this storage stays in the list with a quantity of zero,
    // for it can still turn up on the shelf. The code is the first barcode, or the SKU if there is
    // none: no barcodes and the SKU "A-7" give "A-7".
    for (const Product& product : products) {
        if (product.trackStock)
            goods.push_back(
                {product.id, product.name, product.barcodes.value(0, product.sku), levels.value(product.id)});
    }
    return goods;
}

}  // namespace

// makeCard runs inside this list and lays out place_, name_, period_ and reason_, so these must be
// initialised before card_.
NewCountPanel::NewCountPanel(const CountDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      periodFrom_(firstOfMonth(today())),
      place_(new KitDropdownField(u"count-storage"_s, {.label = u"Агуулах"_s})),
      name_(new KitTextField(u"count-name"_s, {.label = u"Тооллогын нэр"_s})),
      period_(new DateField(u"count-period"_s, u"Эхний үлдэгдлийн огноо"_s)),
      reason_(noteText({}, u"count-start-reason"_s)),
      noStorage_(noteText(u"Тоолох агуулах алга. Эхлээд агуулах нэмнэ үү."_s, u"count-no-storage"_s)),
      card_(makeCard()),
      top_(column()),
      side_(column()),
      preview_(new DataTableView(u"count-preview"_s, previewColumns(),
                                 [](const ExpectedGoods& row) { return row.id; })),
      hero_(new KitListHero(u"count-start-hero"_s, u"Тоолох бараа"_s)),
      start_(new PanelPrimaryAction(u"count-start"_s, u"Эхлүүлэх"_s, KitIconName::play)),
      refresh_(this, [this] { refresh(); }),
      stock_(this, [this] { levels_.ask(); }),
      levels_([this] { return desk_.host.carryOut(ReadStockLevelsCommand{}); }, [this] { refresh_.ask(); }) {
    preview_->setFilters(std::make_shared<ListFilterState>());
    start_->whenPressed([this] { start(); });
    hero_->setAction(start_);
    auto* body = column();
    body->add(top_).add(preview_, 1).stretch(0);
    page_ = new KitListPage(
        {.body = holder(body), .sections = {holder(side_)}, .hero = hero_, .narrowSide = true});
    column(this)->add(page_, 1).add(noStorage_);
    for (const Watchable* state : std::initializer_list<const Watchable*>{
             &desk.host.answer(StoragesQuery{}), &desk.host.answer(CatalogProductsQuery{}),
             &desk.host.answer(SignedInStaffQuery{})})
        refresh_.watch(*state);
    stock_.watch(desk.host.answer(StockChangesQuery{}));
    // The levels arrive later. Until then the refresh below fills the form and leaves the preview
    // and the number of goods alone.
    levels_.ask();
    refresh();
}

QWidget* NewCountPanel::makeCard() {
    name_->setMaxLength(120);
    name_->setAutofocus(true);
    // The place is an index into storages_, which refresh fills in the same order as the options.
    // The id is remembered instead of the index, because the list of storages can change.
    place_->whenChosen([this](int place) {
        chosen_ = storages_.at(size_t(place)).id;
        refresh();
    });
    // Once something is typed, refresh shows it in place of the suggested name, even if another
    // storage is chosen.
    connect(name_, &KitTextField::textEdited, this, [this](const QString& text) { typedName_ = text; });
    connect(name_, &KitTextField::submitted, this, [this] { start_->press(); });
    period_->whenChanged([this](QDate day) {
        periodFrom_ = day;
        refresh();
    });
    auto* card = new KitCard(KitCardSize::small, u"count-start-card"_s);
    auto* head = new RowTile({}, rowStyles::side,
                             {.title = u"Шинэ тооллого"_s,
                              .subtitle = u"Сүлжээтэй үед тоолно"_s,
                              .mark = {.icon = KitIconName::check, .tone = &SurfaceTheme::toneGreen}});
    column(card)->insets(16).gap(12).add(head).add(place_).add(name_).add(period_).add(reason_);
    return card;
}

void NewCountPanel::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    const bool isTall = screenLayoutOf(this) == ScreenLayout::tall;
    Box* place = isTall ? top_ : side_;
    // The card gets its first place here, as the constructor leaves it out of both columns.
    if (place->indexOf(card_) < 0) place->add(card_);
    top_->insets(0, 0, 0, isTall ? 12 : 0);
    // What there is to count can be seen later; the fields must be whole.
    const int left = height() - card_->sizeHint().height() - hero_->sizeHint().height();
    // On a tall screen the card and the preview share the height. If the limit comes to 260, a
    // height of 900 with a card of 480 and a hero of 200 leaves 220, and the preview is hidden.
    setShown(preview_, !isTall || left > lookOf(this).px(260 * lookOf(this).textScale));
}

// Falls back to the first storage when nothing is chosen or the chosen one is no longer in use.
// chosen_ keeps its id, so the choice holds again if that storage returns. The pointer leads into
// storages_ and is valid only until refresh replaces the list; with no storages it is null.
const Storage* NewCountPanel::storage() const {
    if (storages_.empty()) return nullptr;
    const auto chosen = std::ranges::find(storages_, chosen_, &Storage::id);
    return chosen == storages_.end() ? &storages_.front() : &*chosen;
}

// Needs at least one storage. refresh calls this only after it has checked for that.
QString NewCountPanel::suggestedName() const {
    return storage()->label + u" · "_s + formatSlashDate(today());
}

void NewCountPanel::refresh() {
    storages_ = storagesInUse(*desk_.host.answer(StoragesQuery{}));
    const Storage* counted = storage();
    setShown(page_, counted);
    setShown(noStorage_, !counted);
    if (!counted) return;
    std::vector<PopupRow> places;
    for (const Storage& storage : storages_)
        places.push_back({.key = u"count-storage-"_s + storage.id, .text = storage.label});
    place_->setOptions(std::move(places));
    // The distance from the first element is the index, which fits the options as they were built
    // in the same order: the third storage gives 2.
    place_->setSelected(int(counted - storages_.data()));
    name_->setText(typedName_.value_or(suggestedName()));
    period_->setBounds({.last = today()});
    period_->setValue(periodFrom_);
    const QString refusal = desk_.refusal();
    reason_->setText(refusal);
    setShown(reason_, !refusal.isEmpty());
    start_->setEnabled(refusal.isEmpty());
    // Without levels every quantity would appear as zero. Their arrival asks for another refresh,
    // which then gets past this point.
    if (!levels_.isThere()) return;
    auto goods = expectedGoods(desk_.host, *levels_, counted->id);
    hero_->setFigure({.value = QString::number(goods.size())});
    preview_->setEmptyText(u"Энэ агуулахад бараа алга."_s);
    preview_->setRows(std::move(goods));
}

void NewCountPanel::start() {
    // If endTyping answers true, this press starts nothing.
    if (endTyping(*this)) return;
    const QString typed = name_->text().trimmed();
    // A name that is empty or only spaces is replaced by the suggested one, so the count gets a
    // name either way.
    const bool isStarted = desk_.change(this, [&] {
        desk_.counts.start(typed.isEmpty() ? suggestedName() : typed, periodFrom_, *storage());
    });
    // The typed name is forgotten only after a start that worked. A failed one keeps it for the
    // next try, and the next new count gets a fresh suggestion.
    if (isStarted) typedName_.reset();
}

}  // namespace zeq
