#include "app/bookings/ui/pick_item.h"

#include <algorithm>

#include "app/core/search_text.h"
#include "app/core/text.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/input/scans.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/overlays/popup_list.h"

namespace zeq {

namespace {

/// Who doesn't find it among these types on.
constexpr size_t mostShown = 60;

class ItemPicker : public QWidget {
  public:
    ItemPicker(std::vector<Product> items, const Answer<Product>& answer)
        : items_(std::move(items)), answer_(answer) {
        setObjectName(u"visit-picker"_s);
        search_ = new KitSearchField(u"visit-picker-search"_s, u"Хайх"_s);
        search_->setAutofocus(true);
        connect(search_, &KitTextField::textEdited, this, [this] { fill(); });
        connect(search_, &KitTextField::submitted, this, [this] {
            if (!shown_.empty()) answer_(*shown_.front());
        });
        list_ = new PopupList(u"visit-picker-list"_s);
        list_->setLedFromOutside(true);
        list_->whenChosen([this](int place) { answer_(Product(*shown_[size_t(place)])); });
        takeCodes(this, [this](const QString& code) { takeCode(code); });
        column(this)->gap(10).add(search_).add(new ScrollBox(list_), 1);
        fill();
    }

  private:
    void takeCode(const QString& code) {
        for (const Product& item : items_) {
            if (item.barcodes.contains(code) || item.sku == code) return answer_(item);
        }
        refuseCode(this, code);
    }

    void fill() {
        const QString wanted = normalizedText(search_->text());
        const auto matches = [&](const Product& item) {
            return wanted.isEmpty() || normalizedText(item.name).contains(wanted) ||
                   normalizedText(item.sku).contains(wanted) ||
                   std::ranges::any_of(item.barcodes,
                                       [&](const QString& code) { return code.contains(wanted); });
        };
        shown_.clear();
        std::vector<PopupRow> rows;
        for (const Product& item : items_) {
            if (shown_.size() == mostShown) break;
            if (!matches(item)) continue;
            shown_.push_back(&item);
            rows.push_back(
                {.key = u"visit-pick-"_s + item.id, .text = item.name, .note = formatMoney(item.price)});
        }
        if (rows.empty()) rows.push_back({.text = u"Олдсонгүй"_s, .enabled = false});
        list_->setRows(std::move(rows));
    }

    std::vector<Product> items_;
    Answer<Product> answer_;
    std::vector<const Product*> shown_;
    KitSearchField* search_;
    PopupList* list_;
};

}  // namespace

Task<std::optional<Product>> pickVisitItem(const QWidget* from, std::vector<Product> items, QString title) {
    const PanelWindow window{.key = u"visit-picker-window"_s,
                             .head = {.title = title, .icon = KitIconName::plus},
                             .width = 480,
                             .bodyScrollsItself = true};
    const std::function<KitPanelWindow::Content(const Answer<Product>&)> build =
        [&](const Answer<Product>& answer) {
            return KitPanelWindow::Content{new ItemPicker(std::move(items), answer)};
        };
    co_return co_await showPanelWindow<Product>(from, window, build);
}

}  // namespace zeq
