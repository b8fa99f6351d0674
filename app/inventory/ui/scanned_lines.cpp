/*
 * Holds the lines of a stock document while goods are scanned into it and quantities and costs are
 * typed. A chosen item goes through add() into lines_, and refresh() rebuilds the table from
 * lines_, so lines_ is the one source and the table just shows it. Typing and removing come back
 * from the table by the place of the line, change lines_ and emit edited(). Before saving, a
 * document can have check() turn the typed text into quantities and askAboutCosts() confirm
 * unusual costs. Most paths end in backToScan(), which returns the keyboard to the scan field.
 */
#include "app/inventory/ui/scanned_lines.h"

#include "app/catalog/goods_index.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kit/pickers/typed_count.h"
#include "app/kit/stage.h"

namespace zeq {

ScannedLines::ScannedLines(const StockDesk& desk, Words words, EntryKind kind,
                           bool (*offered)(const Product&))
    : desk_(desk),
      words_(std::move(words)),
      kind_(kind),
      scan_(new ItemSearchBox(words_.scanKey)),
      count_(new TypedCount(scan_)),
      scanRow_(row()) {
    scan_->follow(desk.host.answer(GoodsIndexQuery{}));
    // The search index and the product list are separate answers of the host, so an indexed item
    // is offered only if the product list has it too and the document accepts it.
    scan_->setOffered([this, offered](const IndexedItem& item) {
        const Product* product = desk_.products()->find(item.id);
        return product && offered(*product);
    });
    scan_->setAutofocus(true);
    scan_->whenChosen([this](const QString& id) {
        if (const Product* product = desk_.products()->find(id)) add(*product);
    });
    scanRow_->gap(12).add(count_, 0, Qt::AlignTop).add(scan_, 1);
    makeLines();
    column(this)->gap(12).add(holder(scanRow_)).add(new ScrollBox(holder(content_)), 1);
    bindKey(this, Qt::Key_Down, [this] { table_->focusPointed(); });
    refresh();
}

// The order and number of columns must match the cells that shown() builds: two for a transfer,
// three for the other kinds.
std::vector<DocumentColumn> ScannedLines::columns() const {
    if (kind_ == EntryKind::transfer) {
        return {{u"known"_s, u"Үлдэгдэл"_s, DocumentColumn::figure, 120},
                {u"qty"_s, words_.quantity, DocumentColumn::quantity, 152}};
    }
    return {{u"qty"_s, words_.quantity, DocumentColumn::quantity, 152},
            {u"cost"_s, u"Нэгж өртөг"_s, DocumentColumn::cost, 184},
            {u"amount"_s, u"Дүн"_s, DocumentColumn::figure, 120}};
}

void ScannedLines::makeLines() {
    empty_ = new KitEmptyState(
        words_.emptyKey, {.title = words_.title, .message = words_.message, .icon = KitIconName::barcode});
    table_ = new DocumentLines(words_.linesKey, columns());
    // The text is stored as typed, even when it isn't a valid number; check() judges it later.
    // Typing clears the error of that field alone, and the other field of the line keeps its own.
    table_->whenTyped([this](int place, const QString& column, const QString& text) {
        EntryLine& line = lines_[size_t(place)];
        const bool isQuantity = column == u"qty";
        (isQuantity ? line.quantity : line.cost) = text;
        (isQuantity ? line.quantityError : line.costError).clear();
        refresh();
        emit edited();
    });
    table_->whenSubmitted([this] { backToScan(); });
    // A count typed in the table moves to the scan field as a multiplier: "24" becomes "24*",
    // ready for the next scan.
    table_->whenCounted([this](const QString& count) {
        scan_->setText(count + u'*');
        backToScan();
    });
    table_->whenRemoved([this](int place) {
        lines_.erase(lines_.begin() + place);
        refresh();
        emit edited();
        backToScan();
    });
    content_ = column();
    content_->add(empty_, 1).add(table_).stretch(0);
}

// The widget goes right after the table and so before the closing stretch, which refresh() expects
// to be the last item.
void ScannedLines::addBelow(QWidget* widget) {
    below_ = widget;
    content_->insertWidget(content_->indexOf(table_) + 1, widget);
    refresh();
}

// Doesn't emit edited(), since the lines come from code and not from a person.
void ScannedLines::setLines(std::vector<EntryLine> lines) {
    lines_ = std::move(lines);
    refresh();
}

// Takes the count even when it isn't used, so a multiplier left from this scan can't reach the
// next one.
void ScannedLines::add(const Product& product) {
    const int count = count_->take();
    const auto known = std::ranges::find(lines_, product.id, [](auto& line) { return line.product.id; });
    // For a product that isn't there yet this is the size of the list; the loop below then
    // replaces it with the place that addToEntryLines() returns.
    int place = int(known - lines_.begin());
    // With setScansOnce() a product already listed skips the loop and is merely pointed at.
    // Otherwise "24*" before a scan makes 24 calls, each adding to the same entry lines.
    const bool isCounted = known == lines_.end() || countsScans_;
    for (int i = 0; isCounted && i < count; ++i)
        place = addToEntryLines(lines_, product, kind_);
    scan_->clear();
    refresh();
    emit edited();
    table_->point(place);
    backToScan();
}

std::optional<std::vector<StockQuantityLine>> ScannedLines::check(bool tells) {
    auto checked = checkEntryLines(lines_, kind_);
    // Refreshes on failure and success alike, so the marks in the table match the lines after the
    // check.
    refresh();
    if (!checked && tells) {
        const QString problem = kind_ == EntryKind::transfer ? u"Тоо буруу эсвэл давхардсан мөр байна."_s
                                                             : invalidEntryLine().text;
        showNotice(this, problem, {.isError = true});
        table_->focusFault();
    }
    return checked;
}

Task<bool> ScannedLines::askAboutCosts() {
    for (int place = 0; place < int(lines_.size()); ++place) {
        // A copy, because the question below suspends this coroutine and lines_ may change before
        // the answer comes. The loop reads the size again on each pass for the same reason.
        const EntryLine line = lines_[size_t(place)];
        if (!line.hasOddCost()) continue;
        const bool isMeant =
            co_await ask(this, {.title = u"Өртөг %1. Зөв үү?"_s.arg(formatMoney(*line.readCost())),
                                .confirm = u"Зөв"_s,
                                .message = line.product.name});
        if (isMeant) continue;
        table_->focusField(place, u"cost"_s);
        co_return false;
    }
    co_return true;
}

// The reason is written into quantityError, so it shows like a typing error and disappears once
// that quantity is edited.
void ScannedLines::refuse(const QStringList& productIds, const QString& why) {
    if (productIds.isEmpty()) return;
    for (EntryLine& line : lines_)
        if (productIds.contains(line.product.id)) line.quantityError = why;
    refresh();
    table_->focusFault();
}

void ScannedLines::backToScan() {
    // Queued, so the focus moves after the current event is handled and isn't taken back by the
    // widget that is still handling it. With scan_ as the context, the call is dropped if the
    // field is destroyed first.
    QMetaObject::invokeMethod(
        scan_, [this] { scan_->input()->setFocus(Qt::OtherFocusReason); }, Qt::QueuedConnection);
}

Task<bool> ScannedLines::mayGo(std::optional<Question> question) {
    bool isSure = false;
    if (question) {
        // Replaces any message the caller set: with three lines it reads "3 мөр хадгалагдахгүй."
        question->message = QString::number(lines_.size()) + u" мөр хадгалагдахгүй."_s;
        isSure = co_await ask(this, std::move(*question));
    } else {
        isSure = co_await askToThrowAway(this);
    }
    if (!isSure) backToScan();
    co_return isSure;
}

DocumentLine ScannedLines::shown(const EntryLine& line, const QString& known) const {
    const Product& product = line.product;
    // The first barcode identifies the line; a product without barcodes shows its sku.
    DocumentLine shown{product.id, orDash(product.name), product.barcodes.value(0, product.sku), {}};
    const DocumentCell quantity = DocumentCell::quantity(line.quantity, line.quantityError, product.unit);
    if (kind_ == EntryKind::transfer) {
        shown.cells = {{known}, quantity};
    } else {
        const auto amount = line.amount();
        shown.cells = {
            quantity, {line.cost, line.costError, u"₮"_s}, {amount ? formatMoney(*amount) : u"—"_s}};
    }
    return shown;
}

void ScannedLines::refresh() {
    // known_ is asked once for all lines together, and a product missing from its answer gets a
    // dash.
    const auto known = known_ ? known_(lines_) : QHash<QString, QString>();
    std::vector<DocumentLine> shownLines;
    shownLines.reserve(lines_.size());
    for (const EntryLine& line : lines_)
        shownLines.push_back(shown(line, known.value(line.product.id, u"—"_s)));
    table_->setLines(shownLines);
    setShown(table_, !lines_.empty());
    if (below_) setShown(below_, !lines_.empty());
    setShown(empty_, lines_.empty());
    // The last item takes the room that the lines leave.
    content_->setStretchFactor(empty_, lines_.empty() ? 1 : 0);
    // That item is the stretch from makeLines(). Exactly one of it and the empty state has a
    // factor of 1, so the empty state fills the area without lines and the lines stay at the top
    // otherwise.
    content_->setStretch(content_->count() - 1, lines_.empty() ? 0 : 1);
}

}  // namespace zeq
