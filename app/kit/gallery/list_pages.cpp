/*
 * Builds gallery pages of record lists: full, empty, with a details side, and one put together by
 * hand. members makes the rows, memberList describes how a row is shown, searched, summed and
 * opened, and page joins the two in a RecordListPage. A page can adjust the description through a
 * callback, as addDetails does, before it is handed over.
 */
#include "app/core/text.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/gallery/page.h"
#include "app/kit/kit_button.h"
#include "app/kit/pickers/inspector.h"
#include "app/kit/pill.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/tables/list_page.h"
#include "app/kit/tables/list_toolbar.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq::gallery {

namespace {

struct Member {
    QString id;
    QString name;
    QString phone;
    QString tier;
    int points;
};

// Makes forty repeatable rows by cycling through four names and three tiers. For i = 7 that gives
// the fourth name, phone 99111259, the second tier and 8 750 points.
std::vector<Member> members() {
    const QStringList names{u"Болдбаатарын Сарангэрэл"_s, u"Ганбатын Өлзий"_s, u"Дашийн Үүрийнтуяа"_s,
                            u"Энхбат"_s};
    const QStringList tiers{u"Алт"_s, u"Мөнгө"_s, u"Энгийн"_s};
    std::vector<Member> all;
    for (int i = 0; i < 40; ++i) {
        all.push_back({QString::number(i), names[i % 4], u"9911%1"_s.arg(1000 + i * 37), tiers[i % 3],
                       i % 5 ? i * 1250 : 0});
    }
    return all;
}

// The name is taken by value because a coroutine keeps its parameters in its frame; a reference
// could dangle once it is suspended.
Task<> openMember(QWidget* from, QString name) {
    const auto build = [](const Answer<Done>&) {
        return KitPanelWindow::Content{.body = new Label(u"Энд засна"_s)};
    };
    Inspector inspector{.key = u"customers-inspector"_s, .title = name};
    co_await showInspector<Done>(from, std::move(inspector), build);
}

RecordList memberList(QWidget* from) {
    // The key is the id, which comes from the loop counter and is therefore unique, while names
    // and tiers repeat.
    RecordList list{.name = u"customers"_s, .rowKey = [](const Member& member) { return member.id; }};
    list.columns = {{.key = u"name"_s,
                     .label = u"Нэр"_s,
                     .cell = [](const Member& member) { return toneTextCell(member.name); }},
                    {.key = u"phone"_s,
                     .label = u"Утас"_s,
                     .cell = [](const Member& member) { return toneTextCell(member.phone); },
                     .giveWay = 1},
                    {.key = u"tier"_s,
                     .label = u"Түвшин"_s,
                     .cell =
                         [](const Member& member) {
                             // Gold is told by its text, so the word here must match the one in
                             // members.
                             const bool isGold = member.tier == u"Алт"_s;
                             return TextCell{.text = member.tier,
                                             .tone = isGold ? TextTone::normal : TextTone::quiet,
                                             .badge = true};
                         },
                     .filter = FilterKind::list},
                    {.key = u"points"_s,
                     .label = u"Оноо"_s,
                     .cell =
                         [](const Member& member) {
                             // Zero points become an empty cell, but the number function below
                             // still yields 0 for the sum.
                             return toneTextCell(member.points ? std::optional(groupedDigits(member.points))
                                                               : std::nullopt);
                         },
                     .number = [](const Member& member) { return std::optional<double>(member.points); },
                     .aggregate = ColumnAggregate::sum}};
    list.searchTexts = [](const Member& member) { return QStringList{member.name, member.phone}; };
    // A null member means a new record, which gets the new-member title. The name is copied out,
    // so the panel does not hold on to the row.
    list.open = [from](const Member* member) {
        return openMember(from, member ? member->name : u"Шинэ гишүүн"_s);
    };
    list.newLabel = u"Шинэ гишүүн"_s;
    list.emptyText = u"Гишүүн бүртгэгдээгүй байна."_s;
    list.searchHint = u"Нэр, утсаар хайх"_s;
    return list;
}

// Creates the outer widget first, because the list's open handler needs it as the place to open
// panels from.
QWidget* page(std::vector<Member> rows, const std::function<void(RecordList&)>& change = {}) {
    auto* all = new QWidget;
    RecordList list = memberList(all);
    // Changes must come before the move below, as the page takes the list over there. The default
    // callback is empty, and calling it unchecked would throw.
    if (change) change(list);
    auto* page = new RecordListPage(std::move(list));
    page->setRows(RowList(std::move(rows)));
    column(all)->insets(24).add(page, 1);
    all->setFixedHeight(760);
    return all;
}

const Page plain{"list-page", [] { return page(members()); }};
const Page none{"list-page-empty", [] { return page({}); }};
void addDetails(RecordList& list) {
    list.showsEdit = true;
    // Makes a new FactList on each call, so no widget is shared between members.
    list.details = [](const Member& member) {
        auto* facts = new FactList(u"facts"_s);
        facts->setFacts({{u"Нэр"_s, member.name}, {u"Утас"_s, member.phone}, {u"Түвшин"_s, member.tier}});
        return std::vector<QWidget*>{facts};
    };
    list.summary = [](KitListHero& hero, const RowList& shown, int) {
        hero.setTitle(u"Гишүүд"_s);
        // The figure is the size of the rows passed in as shown, and the last argument is ignored.
        hero.setFigure({.value = groupedDigits(shown.size()), .key = u"count"_s});
    };
}
const Page details{"list-page-details", [] { return page(members(), addDetails); }};

/// A page put together by hand, as the floor's lists are.
const Page parts{
    "list-page-parts", [] {
        // One empty handler serves the buttons, chips and summaries, since nothing on this page is
        // really filtered.
        const auto clear = [] {};
        auto* summary = new FilterSummary(u"halls"_s, clear);
        // The counts 12 and 40 match the 12 free tables in the facts and the 40 in the hero below.
        summary->set(12, 40, true);
        auto* selector = new KitButton(u"hall"_s, u"Бүх танхим"_s, KitButtonTone::tonal);
        auto* add = new KitButton(u"hall-new"_s, u"Шинэ ширээ"_s);
        for (KitButton* button : {selector, add})
            button->whenPressed(clear);
        // The toolbar receives finished widgets, so the buttons and the summary have to exist
        // before it.
        auto* toolbar = new ListToolbar(
            {.search = new KitSearchField(u"hall-search"_s, u"Ширээ хайх"_s),
             .selectors = {selector},
             .actions = {add},
             .summary = summary,
             .chips = {new RemovableChip(u"hall-chip"_s, u"Танхим: Дээд давхар"_s, u"Арилгах"_s, clear)}});
        auto* below = new FilterSummary(u"notes"_s, clear);
        below->set(3, 3, false);
        auto* bar = new ListFilterBar(
            {new RemovableChip(u"note-chip"_s, u"Төлөв: Чөлөөтэй"_s, u"Арилгах"_s, clear)}, below);
        auto* hero = new KitListHero(u"hero"_s, u"Ширээ"_s);
        hero->setFigure({.value = u"40"_s, .key = u"count"_s});
        auto* facts = new FactList(u"facts"_s);
        facts->setFacts({{u"Чөлөөтэй"_s, u"12"_s}, {u"Захиалгатай"_s, u"5"_s}});
        auto* body = column();
        body->gap(12).add(new ListHeaderBox({toolbar})).add(bar).stretch();
        auto* page = new KitListPage(
            {.body = holder(body), .sections = {facts}, .hero = hero, .heroOnTop = true, .narrowSide = true});
        auto* all = holder(&column()->insets(24).add(page, 1));
        // The same 760 as in page, so this hand-made page can be compared with the others at equal
        // height.
        all->setFixedHeight(760);
        return all;
    }};

}  // namespace

}  // namespace zeq::gallery
