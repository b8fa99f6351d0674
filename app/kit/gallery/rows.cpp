/*
 * Two pages of rows: one for lists, choices, a timeline and settings, one for order lines, totals,
 * cash counts and facts. Small helpers make a row in a given state and return it, so that a page
 * can be written as nested lists: columnOf() stacks rows at a fixed width, beside() puts the
 * columns next to each other, and sheet() adds the titles. The values are fixed texts and the
 * handlers do nothing.
 */
#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/gallery/page.h"
#include "app/kit/icon_button.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/rows/money_rows.h"
#include "app/kit/rows/row_tile.h"

namespace zeq::gallery {

namespace {

// The width given is scaled by 0.8 before it is set: the default 340 becomes 272 pixels. The
// column sits in a holder because a fixed width is set on a widget and not on a layout. The two
// stretches take the spare room, so the rows stay at the top and the holder at the start of its
// row.
QLayout* columnOf(const std::vector<QWidget*>& members, double gap = 10, double width = 340) {
    auto* all = column();
    all->gap(gap);
    for (QWidget* member : members)
        all->add(member);
    all->stretch();
    auto* place = holder(all);
    place->setFixedWidth(qRound(width * 0.8));
    // The chained calls return a reference, so its address gives back the layout.
    return &row()->add(place).stretch();
}

QLayout* beside(const std::vector<QLayout*>& columns) {
    auto* all = row();
    all->gap(28);
    for (QLayout* column : columns)
        all->add(column);
    all->stretch();
    return all;
}

// With works false the tile gets no press handler, as for the timeline rows; otherwise it gets an
// empty one.
RowTile* tile(RowStyle style, RowContent content, bool works = true) {
    auto* tile = new RowTile(u"row"_s, style, std::move(content));
    if (works) tile->whenPressed([] {});
    return tile;
}

// Returns the same tile, so the call can stand inside a list of members; on() does likewise for
// the switched-on state.
RowTile* selected(RowTile* tile) {
    tile->setSelected(true);
    return tile;
}

KitStepper* quantity() {
    auto* stepper = new KitStepper(u"quantity"_s, true);
    stepper->set(u"2"_s, {.less = [] {}, .more = [] {}});
    return stepper;
}

// Only the name, the amount and the selection differ between lines. The subtitle and the stepper
// both say 2, so a change to one needs the other.
RowTile* saleLine(const QString& name, const QString& amount, bool isSelected) {
    auto* line = tile(rowStyles::saleLine, {.title = name, .subtitle = u"2 × 4 500 ₮"_s, .value = amount});
    line->addTrailing(quantity());
    auto* actions = row();
    actions->gap(8)
        .add(new KitIconButton(u"keys"_s, KitIconName::keypad, u"Тоо"_s, KitIconButtonStyle::well, 40), 1)
        .add(new KitIconButton(u"note"_s, KitIconName::note, u"Тэмдэглэл"_s, KitIconButtonStyle::well, 40), 1)
        .add(new KitIconButton(u"remove"_s, KitIconName::trash, u"Хасах"_s, KitIconButtonStyle::danger, 40),
             1);
    // Gives each of the three buttons an empty handler. The cast also yields null for an item that
    // has no widget, such as a spacer, so those are passed over.
    for (int i = 0; i < actions->count(); ++i) {
        if (auto* button = dynamic_cast<Control*>(actions->itemAt(i)->widget())) button->whenPressed([] {});
    }
    line->setBelow(holder(actions));
    line->setSelected(isSelected);
    return line;
}

// reason reaches setBlocked() even when it is empty, as it is for the first two settings on the
// page.
RowTile* setting(bool on, const QString& reason = {}) {
    auto* tile = settingSwitch(u"setting"_s, u"Бүтэн дэлгэц"_s, u"Цонхны хүрээг нууна"_s, [](bool) {});
    tile->setOn(on);
    tile->setBlocked(reason);
    return tile;
}

RowTile* on(RowTile* tile) {
    tile->setOn(true);
    return tile;
}

// All widgets are made inside the function, so each opening builds new ones and no state is kept
// from a page the browser has deleted.
const Page lists{
    "rows", [] {
        // highlighted and off are made ahead of the sheet because their state is set by a further
        // call on the finished tile; the other rows fit in the lists directly.
        auto* highlighted = tile(rowStyles::choice, {.title = u"Сүү 1 л"_s,
                                                     .subtitle = u"4860012345678"_s,
                                                     .mark = {.name = u"Сүү"_s, .size = 36},
                                                     .hint = u"Enter"_s});
        highlighted->setHighlighted(true);
        auto* off = tile(rowStyles::choice, {.title = u"Идэвхгүй"_s});
        off->setEnabled(false);
        return sheet(
            {{u"List, large; choices; timeline"_s,
              beside(
                  {columnOf({tile(rowStyles::list, {.title = u"Шошго хэвлэх"_s,
                                                    .subtitle = u"24 бараа"_s,
                                                    .mark = {.icon = KitIconName::print, .size = 40},
                                                    .value = u"Кодгүй"_s,
                                                    .tone = NoticeTone::problem}),
                             selected(tile(rowStyles::list, {.title = u"Сонгосон"_s, .value = u"12"_s})),
                             tile(rowStyles::largeList, {.title = u"Үндсэн агуулах"_s,
                                                         .subtitle = u"Өргөө салбар"_s,
                                                         .mark = {.name = u"Үндсэн"_s}})}),
                   columnOf({tile(rowStyles::choice, {.title = u"Ундаа"_s, .value = u"34"_s}), highlighted,
                             selected(tile(rowStyles::choice, {.title = u"Сонгосон мөр"_s, .value = u"5"_s})),
                             tile(rowStyles::choice, {.title = u"Доторх бүлэг"_s, .indent = 2}), off},
                            2),
                   columnOf({tile(rowStyles::timeline,
                                  {.title = u"Сүүлд илгээсэн"_s,
                                   .subtitle = u"2026/03/05 14:20"_s,
                                   .mark = {.icon = KitIconName::arrowUp, .size = 36}},
                                  false),
                             tile(rowStyles::timeline,
                                  {.title = u"Эхэлсэн"_s,
                                   .subtitle = u"2026/03/05 14:19"_s,
                                   .mark = {.icon = KitIconName::payment, .size = 36}},
                                  false)},
                            2)})},
             {u"Settings"_s,
              beside({columnOf({setting(true), setting(false), setting(false, u"Хоёр дахь дэлгэц алга."_s)}),
                      columnOf({settingsCaption(u"Үйлчилгээний хураамж"_s),
                                on(radioRow(u"a"_s, u"Авахгүй"_s, u"Тооцоонд нэмэхгүй."_s, [] {})),
                                radioRow(u"b"_s, u"Хувиар"_s, u"Ширээний тооцоонд нэмнэ."_s, [] {}),
                                on(checkRow(u"c"_s, u"Хэрэглэгч зөвшөөрсөн"_s, {}, [](bool) {}))},
                               2),
                      columnOf({on(settingSwitch(u"d"_s, u"Шалтгаан заавал бичнэ"_s, {}, [](bool) {})),
                                noteText(u"Дор хаяж нэг ангилал эсвэл бүтээгдэхүүн сонгоно уу."_s)})})}});
    }};

// count and total are independent: nothing multiplies them, so a caller must pass values that
// match, as 14 notes of 500 ₮ with 7 000 ₮.
CashCountRow* notes(const QString& note, int colour, int count, const QString& total) {
    auto* row = new CashCountRow(u"cash"_s, note, ColourKey(colour));
    // A count of 0 gets no less handler, as in the 50 ₮ row, so that row is given no step below
    // zero. The lambda is wrapped in std::function because a bare lambda and nullptr have no
    // common type for the conditional.
    row->set(count, total,
             {.less = count > 0 ? std::function([] {}) : nullptr, .more = [] {}, .value = [] {}});
    return row;
}

TotalsLine* total(const QString& label, const QString& value, bool removable = false) {
    auto* line = new TotalsLine(u"total"_s);
    line->set(label, value);
    // Of the two totals only the discount can be removed: its 14 580 is a tenth of the 145 800
    // above it.
    if (removable) line->setRemove(u"remove"_s, u"Хөнгөлөлт хасах"_s, [] {});
    return line;
}

const Page sale{"sale-rows", [] {
                    auto* edited = notes(u"10 000 ₮"_s, 4, 12, u"120 000 ₮"_s);
                    edited->setHighlighted(true);
                    auto* facts = new FactList(u"facts"_s);
                    facts->setFacts({{u"Бараа"_s, u"24"_s},
                                     {u"Дэд ангилал"_s, u"Сүү, цагаан идээ, өрөм, ааруул, ээзгий, тараг"_s},
                                     {u"БҮНА код"_s, u"—"_s}});
                    auto* icons = new FactList(u"icons"_s);
                    icons->setFacts({{u"Касст"_s, u"1 250 000 ₮"_s, KitIconName::cash},
                                     {u"Карт"_s, u"840 000 ₮"_s, KitIconName::payment}});
                    auto* tiles = new InfoTiles(u"tiles"_s);
                    tiles->setFacts({{u"Үлдэгдэл"_s, u"24 ш"_s},
                                     {u"Нөөц"_s, u"3 ш"_s},
                                     {u"Ирэх"_s, u"120 ш"_s},
                                     {u"Өртөг"_s, u"3 200 ₮"_s}});
                    // The order columns ask for 440, 300 and 460, which columnOf() turns into 352,
                    // 240 and 368 pixels.
                    return sheet({{u"Order lines, totals, cash"_s,
                                   beside({columnOf({saleLine(u"Сүү 1 л"_s, u"9 000 ₮"_s, false),
                                                     saleLine(u"Үзэмтэй талх"_s, u"12 800 ₮"_s, true),
                                                     saleLine(u"Гэрийн аргаар хийсэн өрөм, 500 гр савтай"_s,
                                                              u"1 124 000 ₮"_s, false)},
                                                    4, 440),
                                           columnOf({total(u"Бараа"_s, u"145 800 ₮"_s),
                                                     total(u"Гишүүний хөнгөлөлт"_s, u"-14 580 ₮"_s, true)},
                                                    4, 300),
                                           columnOf({notes(u"50 ₮"_s, 1, 0, u"0 ₮"_s), edited,
                                                     notes(u"20 000 ₮"_s, 4, 3, u"60 000 ₮"_s),
                                                     notes(u"500 ₮"_s, 2, 14, u"7 000 ₮"_s)},
                                                    6, 460)})},
                                  {u"Facts"_s, beside({columnOf({facts}, 0, 380), columnOf({icons}, 0, 380),
                                                       columnOf({tiles}, 0, 420)})}});
                }};

}  // namespace

}  // namespace zeq::gallery
