/*
 * Runs the screen of a count that is under way. A change of state leads to refresh, which takes
 * the lines and the summary from the desk and sets the banner, buttons, cards and table from them.
 * A pressed row, or a key typed on a focused one, opens the number pad; a scanned code only moves
 * the focus to its row. What the pad returns goes to the desk as an entry. Finishing and
 * cancelling ask first, and since the state can change during such a wait, entering and cancelling
 * check again afterwards whether the count may still be edited.
 */
#include "app/counts/ui/count_screen.h"

#include "app/catalog/catalog.h"
#include "app/core/item_unit.h"
#include "app/core/search_words.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/counts/ui/count_columns.h"
#include "app/counts/ui/count_finish.h"
#include "app/counts/ui/count_join.h"
#include "app/counts/ui/count_print.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/input/scans.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/tables/list_page.h"

namespace zeq {

namespace {

// The screen has two of these under one key, and refresh finds both by it. The handler copies the
// desk, so it doesn't depend on the reference passed in here.
KitButton* inviteButton(const CountDesk& desk, KitButtonTone tone) {
    auto* button = new KitButton(u"count-qr"_s, u"Хүн нэмэх"_s, tone);
    button->setIcon(KitIconName::qr);
    button->whenPressed([button, desk] { return inviteToCount(button, desk); });
    return button;
}

/// The catalogue has it, and the count doesn't.
QString notListedText(const Product& product) {
    // A product that tracks stock is missing because it was added after the count began, and its
    // quantity is to be put in later. One that doesn't track stock isn't counted at all.
    const QString why = product.trackStock ? u"«%1» тооллого эхэлсний дараа нэмэгдсэн. Тоог нь дараа нь "
                                             "«Тоо засах»-аар оруулна."_s
                                           : u"«%1» тоологдохгүй: «Нөөц тоолно» унтраалттай."_s;
    return why.arg(product.name);
}

}  // namespace

// makeActions runs inside this list and uses invite_, print_ and cancel_. Members are initialised
// in the order of their declaration, so these three must stay declared before actions_.
CountScreen::CountScreen(const CountDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      search_(new KitSearchField(u"count-search"_s, u"Бараа хайх, уншуулах"_s)),
      beside_(row()),
      below_(row()),
      invite_(inviteButton(desk, KitButtonTone::secondary)),
      print_(countPrintButton(desk, u"Хэвлэх"_s, [this] { return lines_; })),
      cancel_(new KitButton(u"count-cancel"_s, u"Цуцлах"_s, KitButtonTone::danger)),
      actions_(makeActions()),
      banner_(new KitMessageBanner(u"count-banner"_s)),
      reason_(noteText({}, u"count-reason"_s)),
      filters_(std::make_shared<ListFilterState>()),
      table_(new DataTableView(u"count"_s,
                               countColumns(CountTable::sheet, [this] { return summary_.moved > 0; }),
                               [](const StockCountLine& line) { return line.productId; })),
      progress_(new CountProgressCard),
      counters_(new CountCountersCard(inviteButton(desk, KitButtonTone::quiet))),
      hero_(new KitListHero(u"count-hero"_s, {})),
      finish_(new PanelPrimaryAction(u"count-finish"_s, u"Дуусгах"_s, KitIconName::check)),
      refresh_(this, [this] { refresh(); }),
      action_(this) {
    table_->setObjectName(u"count-sheet"_s);
    table_->setFilters(filters_);
    // The line is captured by value, because a refresh can replace the rows while the pad is open.
    table_->whenRowPressed([this](const StockCountLine& line) {
        action_.run([this, line] { return enter(line); }, u"count"_s);
    });
    finish_->whenPressed([this] { return finish(); });
    hero_->setAction(finish_);
    takeCodes(this, [this](const QString& code) { goTo(code); });

    prepareSearch();
    auto* body = column();
    body->gap(12).add(&beside_->gap(12).add(search_, 1)).add(banner_).add(reason_).add(table_, 1).add(below_);
    column(this)->add(new KitListPage({.body = holder(body),
                                       .sections = {progress_},
                                       .filler = counters_,
                                       .hero = hero_,
                                       .narrowSide = true}),
                      1);
    refresh_.watch(desk.counts.state());
    // Who is signed in is watched too, so that the refusal and the buttons that hang on it are
    // worked out again when that changes.
    refresh_.watch(desk.host.answer(SignedInStaffQuery{}));
    refresh();
}

QWidget* CountScreen::makeActions() {
    cancel_->setIcon(KitIconName::close);
    cancel_->whenPressed([this] { return cancel(); });
    return holder(&row()->gap(12).add(invite_).add(print_).add(cancel_));
}

void CountScreen::prepareSearch() {
    search_->showScanButton(u"Бараа хайх, уншуулах"_s);
    search_->whenArrowDown([this] { table_->focusFirstRow(); });
    connect(search_, &KitTextField::textEdited, this, [this] { showRows(); });
    // Enter leads to the first hit just as the down arrow does, so a search can be followed by a
    // quantity without leaving the keyboard.
    connect(search_, &KitTextField::submitted, this, [this] { table_->focusFirstRow(); });
}

void CountScreen::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    const bool isTall = screenLayoutOf(this) == ScreenLayout::tall;
    // The buttons stand below the table on a tall screen and beside the search field otherwise.
    // The constructor doesn't place them; the first resize does.
    Box* place = isTall ? below_ : beside_;
    if (place->indexOf(actions_) < 0) place->add(actions_);
    // Elsewhere it stands among those who count.
    setShown(invite_, isTall);
    table_->setNarrow(hasNarrowRows(this));
    // The title above the total depends on the layout as well as on the summary, so a resize has
    // to set it again.
    showFigures();
}

// Asked anew after the waits in enter and cancel: the count may have been finished or removed
// while a window was open. A count that is finishing is no longer open and so can't be edited,
// although this screen still shows it.
bool CountScreen::mayEdit() const {
    const auto& count = desk_.state().count;
    return count && count->status == StockCountStatus::open && desk_.refusal().isEmpty();
}

void CountScreen::refresh() {
    const StockCountScreenState& state = desk_.state();
    if (!state.count || state.count->isClosed()) return;
    const bool isOpen = state.count->status == StockCountStatus::open;
    const QString refusal = desk_.refusal();
    lines_ = countLinesOf(state);
    summary_ = summarizeCountLines(*lines_);
    // Keeps the record of a line that equals the one at the same place before, so its pointer
    // stays the same. If 1 line of 1000 changes, 999 pointers stay and one is new. Growing adds
    // null pointers, which the check below fills; shrinking drops the records at the end. The
    // comparison goes by place, so a line inserted at the front renews the places behind it
    // wherever neighbours differ.
    rows_.resize(lines_->size());
    for (size_t place = 0; place < rows_.size(); ++place) {
        const StockCountLine& line = (*lines_)[place];
        if (!rows_[place] || *rows_[place] != line)
            rows_[place] = std::make_shared<const StockCountLine>(line);
    }
    showBanner(state);
    reason_->setText(refusal);
    setShown(reason_, isOpen && !refusal.isEmpty());
    cancel_->setEnabled(mayEdit());
    // Whoever has its code counts along.
    for (KitButton* invite : findChildren<KitButton*>(u"count-qr"_s))
        invite->setEnabled(mayEdit());
    print_->setEnabled(!lines_->empty());
    progress_->setCount(*state.count, summary_);
    counters_->setSheet(*state.count, state.sheet.get());
    showFigures();
    // Finishing asks for more than editing does: there must be a sheet, and it must not be this
    // till's own. Until then the banner says that the server has yet to accept the count.
    finish_->setEnabled(isOpen && state.sheet && !state.isOwnSheet && refusal.isEmpty());
    showRows();
}

void CountScreen::showFigures() {
    const bool isTall = screenLayoutOf(this) == ScreenLayout::tall;
    hero_->setTitle(isTall ? countedOfTotalText(summary_.counted, summary_.total) : u"Зөрүү"_s);
    hero_->setFigure({.value = formatMoney(summary_.surplusValue - summary_.shortageValue)});
}

// There is one banner for several troubles, so the order of the branches is their rank. If saving
// failed and the server is away as well, only the failed saving is shown. The branches all set the
// text, which keeps an old message from staying behind.
void CountScreen::showBanner(const StockCountScreenState& state) {
    const QString twice = countedTwiceText(summary_);
    if (state.count->status == StockCountStatus::finishing)
        banner_->setText(
            state.serverUnreachable
                ? u"Сервертэй холбогдож чадсангүй. Холболт сэргэхэд тооллого дуусаж, зөрүү үлдэгдэлд тусна."_s
                : u"Дуусгаж байна… Сервер зөрүүг үлдэгдэлд тусгаж байна."_s,
            Tone::plain);
    else if (!state.isKept)
        banner_->setText(u"Тоолсныг энэ компьютерт хадгалж чадсангүй. Дискний зайг шалгана уу."_s,
                         Tone::problem);
    else if (!state.refusal.isEmpty())
        banner_->setText(u"Сервер хүлээж авсангүй: "_s + state.refusal, Tone::problem);
    else if (state.serverUnreachable)
        banner_->setText(u"Сервертэй холбогдож чадсангүй. Утаснуудын тоолсныг харуулахгүй байна."_s,
                         Tone::problem);
    else if (!twice.isEmpty())
        banner_->setText(twice, Tone::problem);
    else
        banner_->setText(
            state.sheet && !state.isOwnSheet ? QString() : u"Сервер тооллогыг хүлээн авахыг хүлээж байна…"_s,
            Tone::plain);
}

// Called by refresh and on typing in the search field. It starts from the full rows_ each time, so
// a shorter search brings rows back. A line stays if its name, SKU or barcode fits.
void CountScreen::showRows() {
    RowList rows(rows_);
    if (const SearchWords wanted(search_->text()); !wanted.isEmpty()) {
        rows = rows.kept([&](const void* row) {
            const auto& line = *static_cast<const StockCountLine*>(row);
            return wanted.fitAny({line.name, line.sku, line.barcode});
        });
    }
    // Without a sheet the table gives no reason for being empty, since lines may still come.
    table_->setEmptyText(!desk_.state().sheet ? QString()
                         : lines_->empty()    ? u"Энэ агуулахад бараа алга."_s
                                              : nothingFoundText);
    table_->setRows(std::move(rows));
}

// The server knows one barcode of a product, the catalogue knows all.
void CountScreen::goTo(const QString& code) {
    QString id;
    // Several products can carry the same code. Those that the count doesn't list are passed over,
    // and if it lists more than one, the last of them is taken, because the loop runs to the end.
    const auto known = desk_.host.answer(CatalogProductsQuery{})->withCode(code);
    for (const Product* product : known) {
        if (std::ranges::find(*lines_, product->id, &StockCountLine::productId) != lines_->end())
            id = product->id;
    }
    if (id.isEmpty()) {
        // What is typed next isn't the count of the row that was last.
        search_->setFocus(Qt::OtherFocusReason);
        // A code that the catalogue doesn't know is refused as such. One that it knows but the
        // count doesn't list gets a notice with the reason, told for the first product found.
        if (known.empty()) return refuseCode(this, code);
        QApplication::beep();
        return showNotice(this, notListedText(*known.front()), {.isError = true});
    }
    // Fails when the search or a filter hides the row. Both are then cleared and the rows set
    // again before the second try, which could not find the row otherwise.
    if (table_->focusRow(id)) return;
    search_->setText({});
    filters_->clearAllFilters();
    showRows();
    table_->focusRow(id);
}

// A key is offered to the pad first, but only if a row has the focus, then to the search field,
// and what neither takes goes on to the base class. The line is looked up by its id and copied for
// the pad.
void CountScreen::keyPressEvent(QKeyEvent* event) {
    const QString row = table_->focusedRow();
    const auto open = [&] {
        const auto line = std::ranges::find(*lines_, row, &StockCountLine::productId);
        if (line != lines_->end()) action_.run([this, line = *line] { return enter(line); }, u"count"_s);
    };
    const bool isCount = !row.isEmpty() && typeIntoPad(this, *event, open);
    if (!isCount && !search_->typeOn(*event)) QWidget::keyPressEvent(event);
}

// Asks for the quantity of one line, records it and moves the focus to the next row. The line is a
// parameter by value, so it outlives the wait even if a refresh replaces the lines.
Task<> CountScreen::enter(StockCountLine line) {
    if (!mayEdit()) co_return;
    // A unit that can't be read counts as pieces, and for pieces the pad takes no decimals.
    const ItemUnit unit = fromWire<ItemUnit>(line.unit).value_or(ItemUnit::piece);
    setEditing(line.productId);
    NumberPrompt prompt{
        .title = line.name,
        .initial = mineQuantityText(line),
        .isDecimal = unit != ItemUnit::piece,
        .unit = labelOf(unit),
        .hint = line.mine ? u"Өмнө тоолсон %1 оронд"_s.arg(quantityText(*line.mine, unit)) : QString(),
        .mayBeNone = line.mine.has_value(),
        .endsWithCode = true};
    const auto text = co_await promptText(this, std::move(prompt));
    setEditing({});
    // The focus stays on this row unless an entry is recorded, so a dismissed pad or a wrong
    // number leaves the user where they were.
    QString next = line.productId;
    // After a dismissal this parses an empty text. The result isn't used then, since the branches
    // below ask for text first.
    const auto quantity = parseQuantityThousandths(text.value_or(QString()), unit);
    // Somebody else has ended the count meanwhile.
    if (text && !mayEdit())
        co_return showNotice(this, line.name + u": тооллого дууссан тул бүртгэгдсэнгүй."_s,
                             {.isError = true});
    // An empty text is a valid answer: it takes back what was counted before. Zero is valid too
    // and means that none were found. Text that gives no quantity fails the comparison and ends in
    // the notice below.
    if (text && (text->isEmpty() || quantity >= Thousandths())) {
        // The next row is looked up before the entry is recorded, as recording may change the
        // lines and with them the order of the rows shown.
        next = rowAfter(line.productId);
        desk_.counts.recordEntry(line, quantity);
    } else if (text) {
        showNotice(this, u"Тоо буруу байна"_s, {.isError = true});
    }
    table_->focusRow(next);
}

// Goes by the rows as the table shows them, not by lines_. With A, B and C shown, A leads to B,
// while C leads to itself, as does a row that isn't shown.
QString CountScreen::rowAfter(const QString& id) const {
    const RowList& shown = table_->shownRows();
    for (int place = 0; place + 1 < shown.size(); ++place) {
        if (shown.at<StockCountLine>(place).productId == id)
            return shown.at<StockCountLine>(place + 1).productId;
    }
    return id;
}

// An empty id fits no line and so clears the mark.
void CountScreen::setEditing(const QString& id) {
    table_->markRows([id](const StockCountLine& line) { return !id.isEmpty() && line.productId == id; });
}

Task<> CountScreen::finish() {
    // The window shares the lines as they are now. A refresh meanwhile puts a new list into lines_
    // and leaves the window's list as it was. No answer leaves the count running.
    const auto mode = co_await askHowToFinish(this, *desk_.state().count, lines_);
    if (mode) desk_.change(this, [&] { desk_.counts.finish(*mode); });
}

Task<> CountScreen::cancel() {
    const bool isMeant = co_await ask(
        this, {.title = u"Тооллогыг цуцлах уу?"_s,
               .confirm = u"Цуцлах"_s,
               .message = u"Тоолсон бүх мөр хаягдана, үлдэгдэл өөрчлөгдөхгүй. Утаснууд QR уншуулах "
                          "руу буцна."_s,
               .cancel = u"Үргэлжлүүлэх"_s,
               .danger = true});
    if (!isMeant) co_return;
    // Its differences are in the books already.
    if (!mayEdit()) co_return showNotice(this, u"Тооллого дууссан тул цуцлагдсангүй."_s, {.isError = true});
    desk_.change(this, [&] { desk_.counts.cancel(); });
}

}  // namespace zeq
