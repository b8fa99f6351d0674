/*
 * Shows a window in which one service or one of the goods is picked from the catalog. The picker
 * fills its list from the catalog or, as text is typed, from the goods index. A chosen row, a
 * submitted search or a scanned code gives a copy of the product to the answer, which
 * pickVisitItem() passes on to its caller.
 */
#include "app/bookings/ui/pick_item.h"

#include "app/catalog/goods_index.h"
#include "app/core/text.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/input/scans.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/overlays/popup_list.h"
#include "app/kit/stage.h"
#include "app/sale/sale.h"
#include "app/sale/sale_texts.h"

namespace zeq {

namespace {

/// Before anything is typed. Who doesn't find it among these types.
constexpr size_t mostShown = 60;

class ItemPicker : public QWidget {
  public:
    ItemPicker(const Host& host, bool isService, const Answer<Product>& answer)
        : items_(*host.answer(CatalogProductsQuery{})),
          index_(host.answer(GoodsIndexQuery{})),
          prices_(priceRules(host)),
          isService_(isService),
          answer_(answer),
          refresh_(this, [this] { fill(); }) {
        setObjectName(u"visit-picker"_s);
        search_ = new KitSearchField(u"visit-picker-search"_s, u"Хайх"_s);
        search_->setAutofocus(true);
        connect(search_, &KitTextField::textEdited, this, [this] { fill(); });
        // currentPart() can be below zero, and cast to size_t that would be a huge index; max()
        // turns -1 into 0, the first row.
        connect(search_, &KitTextField::submitted, this, [this] {
            // The first one, unless the arrows went to another.
            if (!shown_.empty()) answer_(Product(*shown_[size_t(std::max(list_->currentPart(), 0))]));
        });
        // list_ is made only further down; these handlers read the member when a key is pressed,
        // not now.
        bindKey(
            this, Qt::Key_Down, [this] { list_->moveCurrent(1); }, true);
        bindKey(
            this, Qt::Key_Up, [this] { list_->moveCurrent(-1); }, true);
        list_ = new PopupList(u"visit-picker-list"_s);
        list_->setLedFromOutside(true);
        list_->whenChosen([this](int place) { answer_(Product(*shown_[size_t(place)])); });
        takeCodes(this, [this](const QString& code) { takeCode(code); });
        column(this)->gap(10).add(search_).add(new ScrollBox(list_), 1);
        // Only the index is followed. items_ stays as it was when the window opened, so an id that
        // it doesn't know is passed over by isOffered().
        refresh_.watch(index_);
        fill();
    }

  private:
    bool isOffered(const Product* item) const {
        // Null is refused, so results of find() can be passed straight in. Comparing the two flags
        // lets services through for a service picker and all other kinds for a goods picker.
        return item && item->active && (item->kind == ItemKind::service) == isService_;
    }

    void takeCode(const QString& code) {
        // Several products can share a code. The first that is offered here answers and leaves the
        // method; if there is none, the code is refused.
        for (const Product* item : items_.withCode(code)) {
            if (isOffered(item)) return answer_(Product(*item));
        }
        refuseCode(this, code);
    }

    void fill() {
        shown_.clear();
        if (search_->text().trimmed().isEmpty()) {
            for (const Product& item : items_) {
                if (isOffered(&item)) shown_.push_back(&item);
                // Checked after each product, so the loop ends at exactly 60 rows.
                if (shown_.size() == mostShown) break;
            }
        }
        // The filter keeps out ids that items_ doesn't have, so the pointers put into shown_ below
        // aren't null.
        const auto mayFind = [this](const IndexedItem& item) { return isOffered(items_.find(item.id)); };
        for (const IndexedItem* found : index_.value()->search(search_->text(), mayFind))
            shown_.push_back(items_.find(found->id));
        std::vector<PopupRow> rows;
        for (const Product* item : shown_)
            rows.push_back(
                {.key = u"visit-pick-"_s + item->id, .text = item->name, .note = priceLabel(*item, prices_)});
        // This row has no product behind it in shown_, so it must stay disabled: choosing place 0
        // would read past the end.
        if (rows.empty()) rows.push_back({.text = u"Олдсонгүй"_s, .enabled = false});
        list_->setRows(std::move(rows));
    }

    // shown_ points into this list, so it is const and lives as long as the picker.
    const ProductList items_;
    const GoodsIndex& index_;
    const PriceRules prices_;
    const bool isService_;
    Answer<Product> answer_;
    std::vector<const Product*> shown_;
    KitSearchField* search_;
    PopupList* list_;
    Refresh refresh_;
};

}  // namespace

Task<std::optional<Product>> pickVisitItem(const QWidget* from, const Host& host, bool isService) {
    const PanelWindow window{
        .key = u"visit-picker-window"_s,
        .head = {.title = isService ? u"Үйлчилгээ"_s : u"Бараа"_s, .icon = KitIconName::plus},
        .width = 480,
        .bodyScrollsItself = true};
    // Capturing by reference holds because the coroutine waits below until the window is done.
    const auto build = [&](const Answer<Product>& answer) {
        return KitPanelWindow::Content{new ItemPicker(host, isService, answer)};
    };
    co_return co_await showPanelWindow<Product>(from, window, build);
}

}  // namespace zeq
