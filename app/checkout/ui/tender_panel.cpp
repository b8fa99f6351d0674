/*
 * The panel shows the amounts that the desk's model holds. A typed amount, a button or a note tile
 * is written to the model, its entries change, and showAmounts brings rows and tiles up to date.
 * rows_ and methods() run in step, place by place, while the credit line stands apart. last_
 * remembers the row chosen last, for digits typed where no field has the focus, and arrange fits
 * names, fields and tiles into the room there is.
 */
#include "app/checkout/ui/tender_panel.h"

#include "app/checkout/ui/payment_parts.h"
#include "app/core/text.h"
#include "app/kit/layout/scroll_box.h"
#include "app/receipts/ui/payment_icon.h"

namespace zeq {

/// Of a sum of banknotes; and what stands around them and the ways to pay.
static constexpr double roomyNote = 48, roomAround = 110;
/// Millions are read at a glance; as wide as this only where the names leave the room.
static constexpr double roomyAmount = 170, leastAmount = 100;

TenderPanel::TenderPanel(PaymentDesk& desk, QWidget* parent)
    : KitCard(KitCardSize::small, {}, parent), desk_(desk), credit_(new CreditLine(desk)) {
    // notesPart has to run before showAmounts and any arrange, since it makes the label and tiles
    // they use. The credit row is followed like the others but isn't in rows_, or showAmounts
    // would look for a method it doesn't have.
    auto* lines = column();
    lines->stretch();
    for (int i = 0; i < int(methods().size()); ++i) {
        rows_.push_back(methodRow(methods()[size_t(i)], i));
        lines->add(rows_.back()).stretch();
    }
    lines->add(credit_).stretch();
    follow(credit_->row());
    connect(credit_, &CreditLine::heightChanged, this, &TenderPanel::arrange);
    auto* scroll = new ScrollBox(holder(lines));
    scroll->setObjectName(u"payment-tenders"_s);
    auto* all = column(this);
    all->insets(14).gap(8).add(cardTitle(u"Төлбөрийн хэлбэр"_s)).add(scroll, 1).add(notesPart());
    if (!rows_.empty()) rows_.front()->field()->setAutofocus(true);
    desk.model.entries().watch(this, [this] { showAmounts(); });
    showAmounts();
}

void TenderPanel::showAmounts() {
    for (size_t i = 0; i < rows_.size(); ++i)
        rows_[i]->setAmount(desk_.model.amountOf(methods()[i].id));
    showNotes();
}

// Of what is to be paid in cash.
void TenderPanel::showNotes() {
    const auto cash = std::ranges::find(methods(), PaymentKind::cash, &PaymentMethod::kind);
    if (cash == methods().end()) return;
    const Tugriks rest = desk_.model.restFor(cash->id);
    // Once nothing is left for cash, the tiles go by the whole sum due.
    std::vector<Tugriks> sums = likelyCash(rest.isZero() ? desk_.model.summary()->due : rest);
    if (sums == sums_) return;
    sums_ = std::move(sums);
    std::vector<PresetTiles::Tile> tiles;
    for (const Tugriks sum : sums_)
        tiles.push_back({u"payment-note-%1"_s.arg(sum.value), groupedDigits(sum.value)});
    notes_->setTiles(std::move(tiles));
}

// Places 0 to 2 show F1 to F3; later rows have no key. Edits and both buttons go to the model, and
// the amount comes back through showAmounts.
TenderRow* TenderPanel::methodRow(const PaymentMethod& method, int place) {
    auto* row = new TenderRow({.fieldKey = u"payment-amount-"_s + method.id,
                               .fullKey = u"payment-full-"_s + method.id,
                               .clearKey = u"payment-clear-"_s + method.id,
                               .icon = iconOf(method.kind),
                               .label = method.name,
                               .shortcut = place < 3 ? u"F%1"_s.arg(place + 1) : QString()});
    const QString id = method.id;
    connect(row->field(), &AmountField::amountEdited, this,
            [this, id](Tugriks amount) { desk_.model.setAmount(id, amount); });
    row->whenFilled([this, id] { desk_.model.payRest(id); });
    row->whenCleared([this, id] { desk_.model.setAmount(id, {}); });
    follow(row);
    return row;
}

void TenderPanel::follow(TenderRow* row) {
    connect(row, &TenderRow::chosen, this, [this, row] { last_ = row; });
    connect(row, &TenderRow::confirmed, this, &TenderPanel::confirmed);
}

QWidget* TenderPanel::notesPart() {
    notesTitle_ = new Label(u"Бэлэн дэвсгэрт"_s,
                            {.size = 13, .weight = TextWeight::bold, .colour = &SurfaceTheme::inkMuted});
    notes_ = new PresetTiles(u"payment-notes"_s, 6);
    notes_->whenChosen([this](int place) { takeNote(place); });
    auto* all = column();
    all->gap(6).add(notesTitle_).add(notes_);
    QWidget* part = holder(all);
    setShown(part, std::ranges::any_of(methods(), [](const PaymentMethod& method) {
                 return method.kind == PaymentKind::cash;
             }));
    return part;
}

// The tile's sum takes the place of the cash amount, it isn't added to it. Cash is found whenever
// a tile can be pressed: without it, showNotes sets none.
void TenderPanel::takeNote(int place) {
    const auto cash = std::ranges::find(methods(), PaymentKind::cash, &PaymentMethod::kind);
    desk_.model.setAmount(cash->id, sums_[size_t(place)]);
    rows_[size_t(cash - methods().begin())]->field()->setFocus();
}

void TenderPanel::chooseMethod(int place) {
    if (place >= int(rows_.size())) return;
    choose(rows_[size_t(place)]->field(), methods()[size_t(place)].id);
}

void TenderPanel::chooseCredit() {
    if (credit_->isUsable()) choose(credit_->row()->field(), byCredit);
}

// What is typed next takes its place; what was typed before stays until the second press.
void TenderPanel::choose(AmountField* field, const QString& way) {
    // Asked before the focus moves, or the first press would look like the second. With 5000 in
    // the field one press keeps it and the next puts all that is left there; an empty field gets
    // it at once.
    const bool isAgain = field->hasFocus();
    field->setFocus();
    if (isAgain || field->amount().isZero()) desk_.model.payRest(way);
}

void TenderPanel::focusLast() {
    if (TenderRow* row = last_ ? last_.data() : rows_.empty() ? nullptr : rows_.front())
        row->field()->setFocus();
}

void TenderPanel::typeDigit(QChar digit) {
    focusLast();
    // Focusing by code makes the row report `chosen`, which fills last_ even at the first digit.
    // If the field didn't get the focus, the digit is dropped.
    if (last_ && last_->field()->hasFocus()) last_->field()->typeKey(digit);
}

void TenderPanel::setCompact(bool compact) {
    isCompact_ = compact;
    arrange();
}

void TenderPanel::arrange() {
    const Look& look = this->look();
    const double width = look.units(this->width());
    const bool isTall = look.layout() == ScreenLayout::tall;
    std::vector<TenderRow*> rows = rows_;
    rows.push_back(credit_->row());
    const int room = this->width() - 2 * look.px(14);
    const auto allHaveRoom = [&](bool forIcon, bool forShortcut) {
        return std::ranges::all_of(
            rows, [&](const TenderRow* row) { return row->hasRoom(room, forIcon, forShortcut); });
    };
    // Names stay whole: the keys give way first, then the amounts' room, then the icons.
    // Large letters would be shrunk to nothing there.
    double field = qBound(roomyAmount, 0.3 * width, 200.0) * (1 + look.textScale) / 2;
    const double least = leastAmount * look.textScale;
    // Each turn sets a width and then tests it: in a panel 500 units wide, with text scale 1, the
    // fields start at 170 and shrink by 10 to 100 at the least. When the loop ends, `field` is
    // already 10 below what the rows have.
    do {
        for (TenderRow* row : rows)
            row->setFieldWidth(field);
        field -= 10;
    } while (field >= least && !allHaveRoom(true, false));
    const bool showsIcons = allHaveRoom(true, false), showsKeys = !isTall && allHaveRoom(true, true);
    for (TenderRow* row : rows)
        row->setMarksShown(showsIcons, showsKeys);
    // Every way to pay stands in sight.
    double needed = 2 * roomyNote + roomAround * look.textScale;
    for (const QWidget* line : rows_)
        needed += look.units(line->sizeHint().height());
    // The whole credit line counts here, not just its row as for the width; when its height
    // changes, heightChanged arranges again.
    needed += look.units(credit_->sizeHint().height());
    const bool isCrowded = isCompact_ || (!isTall && needed > look.units(height()));
    setShown(notesTitle_, !isTall && !isCrowded);
    // In a square or crowded panel six tiles go side by side from 328 units on: (328 - 40) / 6 is
    // 48. Otherwise they stand three to a row.
    const bool fitsOneRow = (isCrowded || look.layout() == ScreenLayout::square) && (width - 40) / 6 >= 48;
    notes_->setShape(fitsOneRow ? 6 : 3, isTall || isCrowded ? 40 : roomyNote);
}

void TenderPanel::resizeEvent(QResizeEvent* event) {
    KitCard::resizeEvent(event);
    arrange();
}

}  // namespace zeq
