/*
 * Shows one order to the customer in two halves: the lines under a heading, and beside them the
 * member, the sums and the amount due. The constructor builds the frame once; after that
 * showSnapshot() refills it from a whole state, so a caller can hand over any snapshot without
 * regard to the one before. Line tiles and sum lines are kept from call to call and refilled by
 * place; surplus tiles are deleted, surplus sum lines just hidden. A resize turns the halves from
 * side by side to stacked when the width falls short.
 */
#include "app/shell/ui/customer_order.h"

#include "app/core/text.h"
#include "app/kit/brand/brand_marks.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/layout/box.h"
#include "app/kit/look/fade_edge.h"
#include "app/kit/marks/label.h"
#include "app/kit/motion/entrance.h"
#include "app/kit/rows/row_tile.h"
#include "app/kit/rows/totals_line.h"

namespace zeq {

namespace {

// In the look's units, not pixels: at 760 the halves still stand side by side, at 759 they are
// stacked.
constexpr double widthForTwo = 760;

struct CustomerFigure {
    QString key;
    QString label;
    QString value;
};

// The order of the calls is the order on the screen. With a discount and no added tax an open
// order gives two figures, items and discount; the same order while it is paid gives four:
// discount, paid, remaining, change. Discount and points are held as positive amounts, and the
// minus is put in front as text.
std::vector<CustomerFigure> figuresOf(const CustomerSnapshot& snapshot) {
    std::vector<CustomerFigure> figures;
    const auto add = [&](const char16_t* key, const char16_t* label, const QString& value) {
        figures.push_back({QString::fromUtf16(key), QString::fromUtf16(label), value});
    };
    const bool isPaying = snapshot.phase == CustomerPhase::paying;
    if (!isPaying) add(u"customer-items", u"Бараа", formatMoney(snapshot.itemsTotal));
    // Without them the lines don't come to what is to be paid.
    if (snapshot.discount > Tugriks())
        add(u"customer-discount", u"Хөнгөлөлт", u'-' + formatMoney(snapshot.discount));
    if (snapshot.addedTax > Tugriks())
        add(u"customer-tax", u"Нэмэгдэх татвар", u'+' + formatMoney(snapshot.addedTax));
    // Points and credit need an amount above zero, while paid, remaining and change stand there
    // even at zero, so these three don't come and go during a payment.
    if (isPaying) {
        if (snapshot.pointsValue > Tugriks())
            add(u"customer-points", u"Оноогоор", u'-' + formatMoney(snapshot.pointsValue));
        if (snapshot.credit > Tugriks()) add(u"customer-loan", u"Кредитээр", formatMoney(snapshot.credit));
        add(u"customer-paid", u"Төлсөн", formatMoney(snapshot.paid));
        add(u"customer-remaining", u"Үлдэгдэл төлбөр", formatMoney(snapshot.remaining));
        add(u"customer-change", u"Хариулт", formatMoney(snapshot.change));
    }
    return figures;
}

}  // namespace

CustomerOrder::CustomerOrder() {
    halves_ = row(this);
    // Stretch factors, which share the width 7 to 5, and the height likewise once the halves are
    // stacked.
    halves_->gap(20).add(makeLines(), 7).add(makeFigures(), 5);
}

QWidget* CustomerOrder::makeLines() {
    waiting_ = new BrandSymbolLoop(u"customer-waiting"_s);
    title_ = new Label({}, {.size = 22, .weight = TextWeight::heavy, .lineHeight = 1.3}, {.lines = 2});
    count_ = kitStatusPill({});
    auto* head = row();
    head->gap(14).add(waiting_).add(title_, 1).add(count_);
    rows_ = column();
    rows_->gap(4);
    auto* card = new KitCard(KitCardSize::large, u"customer-lines"_s);
    // The head stays outside the scroll box, so it remains in view while the tiles scroll. The
    // stretch under rows_ takes the spare height and keeps a short order at the top.
    column(card)->insets(20).gap(14).add(head).add(
        new FadingScrollBox(holder(&column()->add(rows_).stretch())), 1);
    return card;
}

// Texts start out empty and totals_ has no lines yet; showFigures() fills both. The stretch before
// the amount due pushes it to the bottom, where it stays as sum lines appear above.
QWidget* CustomerOrder::makeFigures() {
    memberMark_ = monogram({}, 44);
    memberName_ = new Label({}, {.size = 15, .weight = TextWeight::heavy, .lineHeight = 1.3}, {.lines = 2});
    memberName_->setObjectName(u"customer-member"_s);
    auto* name = column();
    name->add(new Label(u"Гишүүн"_s, {.size = 13, .colour = &SurfaceTheme::inkMuted})).add(memberName_);
    member_ = new KitCard(KitCardSize::small, u"customer-member-panel"_s);
    row(member_)->insets(16, 12).gap(14).add(memberMark_).add(name, 1);

    totals_ = column();
    totals_->gap(6);
    figures_ = new KitCard(KitCardSize::small);
    column(figures_)->insets(6, 14).add(totals_);

    due_ = new KitListHero(u"customer-due-panel"_s, u"Төлөх дүн"_s);
    auto* all = column();
    all->gap(14).add(member_).add(figures_).stretch().add(due_);
    QWidget* panel = holder(all);
    panel->setObjectName(u"customer-figures"_s);
    return panel;
}

// Any phase but paying gets the texts of an open order, so an empty snapshot can be used to clear
// the view.
void CustomerOrder::showSnapshot(const CustomerSnapshot& snapshot) {
    const bool isPaying = snapshot.phase == CustomerPhase::paying;
    setObjectName(isPaying ? u"customer-paying"_s : u"customer-order"_s);
    setShown(waiting_, isPaying);
    title_->setText(isPaying ? u"Төлбөр хийгдэж байна"_s : u"Таны захиалга"_s);
    count_->setText(QString::number(snapshot.lines.size()) + u" бараа"_s, Tone::plain);
    showLines(snapshot);
    showFigures(snapshot);
}

void CustomerOrder::showLines(const CustomerSnapshot& snapshot) {
    // What stands there when the order comes up stands still.
    const bool isGrowing = !tiles_.empty() && isVisible();
    // Tiles go from the back, which is the top of the screen; a deleted widget leaves its layout
    // by itself. When B is taken out of A, B, C, it is the third tile that goes, and the second is
    // refilled with C below.
    while (tiles_.size() > snapshot.lines.size()) {
        delete tiles_.back();
        tiles_.pop_back();
    }
    for (size_t i = 0; i < snapshot.lines.size(); ++i) {
        if (i == tiles_.size()) {
            auto* tile = new RowTile(u"customer-line-"_s + QString::number(i), rowStyles::saleLine, {});
            // New tiles go in at place 0, so tiles_ holds A, B, C while the screen reads C, B, A.
            rows_->insertWidget(0, tile);
            // The flag was read before the loop. Read here, it would find the first tile of a
            // fresh order already there, and the second would slide in.
            if (isGrowing) slideInFromEnd(tile);
            tiles_.push_back(tile);
        }
        const CustomerLine& line = snapshot.lines[i];
        tiles_[i]->setContent({.title = line.name,
                               .subtitle = formatThousandths(line.quantity) + u' ' + labelOf(line.unit),
                               .value = formatMoney(line.amount)});
        // With three lines this holds for i = 2; the tile that was the newest before loses its
        // mark in the same pass.
        tiles_[i]->setHighlighted(i + 1 == snapshot.lines.size());
    }
}

void CustomerOrder::showFigures(const CustomerSnapshot& snapshot) {
    setShown(member_, !snapshot.memberName.isEmpty());
    memberMark_->setMark({.name = snapshot.memberName, .size = 44});
    memberName_->setText(snapshot.memberName);
    figures_->setObjectName(snapshot.phase == CustomerPhase::paying ? u"customer-payment-panel"_s
                                                                    : u"customer-summary-panel"_s);
    const std::vector<CustomerFigure> figures = figuresOf(snapshot);
    // The pool of sum lines grows to the largest number needed so far and doesn't shrink.
    while (totalsLines_.size() < figures.size()) {
        totalsLines_.push_back(new TotalsLine({}));
        totals_->add(totalsLines_.back());
    }
    // Runs over the pool and not over the figures, so that lines left from a longer list get
    // hidden.
    for (size_t i = 0; i < totalsLines_.size(); ++i) {
        setShown(totalsLines_[i], i < figures.size());
        if (i >= figures.size()) continue;
        totalsLines_[i]->setObjectName(figures[i].key);
        totalsLines_[i]->set(figures[i].label, figures[i].value);
    }
    due_->setFigure({.value = formatMoney(snapshot.due),
                     .key = u"customer-due"_s,
                     .target = snapshot.due.value,
                     .format = [](qint64 amount) { return formatMoney(Tugriks(amount)); }});
}

void CustomerOrder::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    const bool hasRoom = lookOf(this).units(double(width())) >= widthForTwo;
    halves_->setDirection(hasRoom ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
}

}  // namespace zeq
