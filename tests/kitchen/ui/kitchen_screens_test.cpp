/*
 * Plays the kitchen screens the way staff use them. The tests fill a KitchenTill, show a widget on
 * a ShownStage and find its parts by spot key, then compare field texts, saved routes or the order
 * with what the presses should have done. Where the till changes from outside of the screen,
 * settle() comes before the next look at the widgets. Questions that end in an answer are started
 * first and awaited only after the press that answers them.
 */
#include <gtest/gtest.h>

#include "app/kit/fields/search_field.h"
#include "app/kit/fields/select_field.h"
#include "app/kitchen/order_numbers_module.h"
#include "app/kitchen/ui/kitchen_problems.h"
#include "app/kitchen/ui/kitchen_routes_page.h"
#include "app/kitchen/ui/numbering_page.h"
#include "app/kitchen/ui/unsent_lines.h"
#include "tests/kit/shown_stage.h"
#include "tests/kitchen/kitchen_till.h"
#include "tests/support/pictures.h"

using namespace zeq;

// Goes through one edit from the first texts to the saved routes, then takes the rights away. Both
// a category and a single dish get a station of their own.
TEST(KitchenRoutesPage, ChangesWhereDishesGo) {
    KitchenTill till;
    till.staff.set(StaffAccess{.staffId = u"saraa"_s, .roles = {u"owner"_s}});
    till.printers.set({KitchenTill::printer(u"Гал тогоо"_s)});
    ShownStage shown(new KitchenRoutesPage(till.kitchen, till.host), {1366, 768});
    // Gives "no field" where the spot is missing or holds another kind of widget, so that a
    // comparison fails with readable text and no null pointer is followed.
    const auto station = [&](const QString& key) {
        auto* field = qobject_cast<KitDropdownField*>(shown.spot(key).widget);
        return field ? field->text() : u"no field"_s;
    };
    // Three kinds of text: soups has its station from the category above it, drinks names a
    // station for which this till has no printer, and bread is sent nowhere. Only the printer of
    // Гал тогоо was set above.
    EXPECT_EQ(station(u"kitchen-category-soups"_s), u"Дээд ангиллаар · Гал тогоо"_s);
    EXPECT_EQ(station(u"kitchen-category-drinks"_s), u"Бар · Энэ кассанд принтер алга"_s);
    EXPECT_EQ(station(u"kitchen-category-bread"_s), u"Илгээхгүй"_s);
    EXPECT_FALSE(shown.spot(u"kitchen-save"_s).widget->isEnabled());

    shown.press(u"kitchen-category-bread"_s);
    // An entry of the opened list has the key of its field, a dash and the station's name, or
    // "none" for no station.
    shown.press(u"kitchen-category-bread-Бар"_s);
    EXPECT_EQ(station(u"kitchen-category-bread"_s), u"Бар · Энэ кассанд принтер алга"_s);
    auto* search = qobject_cast<KitSearchField*>(shown.spot(u"kitchen-item-code"_s).widget);
    ASSERT_TRUE(search);
    // The letters are sent to the input itself, but Return goes out without naming a widget, so
    // the input has to hold the focus.
    search->input()->setFocus();
    QTest::keyClicks(search->input(), u"soup"_s);
    shown.key(Qt::Key_Return);
    // Nobody chose a station for soup: this is the one the page fills in when a dish is added.
    EXPECT_EQ(station(u"kitchen-item-soup-station"_s), u"Гал тогоо"_s);
    keepPictures(u"kitchen-routes"_s, shown.stage, shown.theme);

    shown.press(u"kitchen-save"_s);
    EXPECT_EQ(till.kitchen.routes()->size(), 4u);
    EXPECT_FALSE(shown.spot(u"kitchen-save"_s).widget->isEnabled());
    // Leaves an edit unsaved. Without it, the disabled save button at the end could simply mean
    // that there is nothing to save.
    shown.press(u"kitchen-item-soup-remove"_s);
    EXPECT_FALSE(shown.spot(u"kitchen-item-soup-name"_s));

    // Someone without roles takes over while the page is open, so the page has to lock its fields
    // without being built anew.
    till.staff.set(StaffAccess{.staffId = u"bat"_s});
    settle();
    EXPECT_FALSE(shown.spot(u"kitchen-save"_s).widget->isEnabled());
    EXPECT_FALSE(shown.spot(u"kitchen-category-bread"_s).widget->isEnabled());
}

/// A new restaurant has twenty categories, and whoever overlooks one has dishes that nobody cooks.
TEST(KitchenRoutesPage, OneChoiceServesAllThatHaveNoStation) {
    KitchenTill till;
    till.staff.set(StaffAccess{.staffId = u"saraa"_s, .roles = {u"owner"_s}});
    // Takes the station from food, so the page has categories that lack one and offers
    // kitchen-lacking.
    till.database.run("DELETE FROM mirror_kitchen_routes WHERE category_id = 'food'");
    till.category(u"salads"_s, {});
    ShownStage shown(new KitchenRoutesPage(till.kitchen, till.host), {1366, 768});
    keepPictures(u"kitchen-routes-new"_s, shown.stage, shown.theme);
    shown.press(u"kitchen-lacking"_s);
    shown.press(u"kitchen-lacking-Гал тогоо"_s);
    EXPECT_FALSE(shown.spot(u"kitchen-lacking"_s));
    // Bread and soft drinks go nowhere after all, and the list stays where it is.
    for (const QString& id : {u"food"_s, u"bread"_s}) {
        shown.press(u"kitchen-category-"_s + id);
        shown.press(u"kitchen-category-%1-none"_s.arg(id));
    }
    // Choosing "none" by hand does not bring the offer back while the page is unsaved; it returns
    // after the save, when food and bread lack a station again.
    EXPECT_FALSE(shown.spot(u"kitchen-lacking"_s));
    shown.press(u"kitchen-save"_s);
    shown.press(u"kitchen-lacking"_s);
    shown.press(u"kitchen-lacking-Гал тогоо"_s);
    shown.press(u"kitchen-save"_s);
    const KitchenStations& stations = *till.host.answer(KitchenStationsQuery{});
    // The second offer filled food and bread, which serve soup and loaf. Tea keeps Бар, because
    // the shared choice leaves categories with a station as they are.
    for (const auto& [dish, station] :
         {std::pair{u"soup"_s, u"Гал тогоо"_s}, {u"loaf"_s, u"Гал тогоо"_s}, {u"tea"_s, u"Бар"_s}})
        EXPECT_EQ(stations.of(*till.catalog.products->find(dish)), station);
}

TEST(UnsentLines, AreSentSkippedOrKeepTheWaiterThere) {
    KitchenTill till;
    auto* screen = new QWidget;
    ShownStage shown(screen, {1366, 768});
    // With nothing unsent the answer is true at once, without a press.
    EXPECT_TRUE(waitFor(confirmUnsentKitchenLines(screen, till.host)));
    till.add(u"tea"_s);
    // The order text holds the ordered amount and the sent one: "back" and "skip" leave 0 of 1000
    // sent and differ only in the answer. "send" has to be last, since after it no unsent line is
    // left to ask about.
    struct {
        const char16_t* press;
        bool goesOn;
        const char16_t* order;
    } const cases[] = {{u"kitchen-unsent-back", false, u"tea 1000/0"},
                       {u"kitchen-unsent-skip", true, u"tea 1000/0"},
                       {u"kitchen-unsent-send", true, u"tea 1000/1000"}};
    for (const auto& one : cases) {
        // The question stays open until a button is pressed, so waiting for it here would never
        // reach the press below.
        Started<bool> asked(confirmUnsentKitchenLines(screen, till.host));
        settle();
        // True for the first case only, as it compares addresses: one picture is enough for three
        // equal questions.
        if (&one == cases) keepPictures(u"kitchen-unsent"_s, shown.stage, shown.theme);
        shown.press(QString::fromUtf16(one.press));
        EXPECT_EQ(waitFor(asked.answer()), one.goesOn);
        EXPECT_EQ(till.orderText(), QString::fromUtf16(one.order));
    }
}

/// Its guests have paid at another till: whoever goes on by Enter must have nothing cooked.
TEST(UnsentLines, OfGuestsWhoPaidElsewhereStayUnsent) {
    KitchenTill till;
    till.elsewhere = GuestsElsewhere{u"Касс 2 дээр төлсөн · 19:40"_s, true, true};
    auto* screen = new QWidget;
    ShownStage shown(screen, {1366, 768});
    till.add(u"tea"_s);
    Started<bool> asked(confirmUnsentKitchenLines(screen, till.host));
    settle();
    keepPictures(u"kitchen-unsent-elsewhere"_s, shown.stage, shown.theme);
    // Enter takes the default button. Here it must go on, and still leave the tea at 0 sent.
    shown.key(Qt::Key_Return);
    EXPECT_TRUE(waitFor(asked.answer()));
    EXPECT_EQ(till.orderText(), u"tea 1000/0"_s);
}

// Changes one condition at a time: first there are routes, then none but a waiter without roles,
// then none and someone who may choose them. Only the last sees the notice.
TEST(SendOrder, LeadsToTheDishesOfANewKitchen) {
    KitchenTill till;
    auto* screen = new QWidget;
    ShownStage shown(screen, {1366, 768});
    const QString notice = u"toast-kitchen-without-dishes"_s;
    const auto order = [&] {
        // Each round needs a fresh tea, or there would be nothing left to send.
        till.add(u"tea"_s);
        waitFor(sendOrderToKitchen(screen, till.host));
        settle();
    };
    order();
    EXPECT_FALSE(shown.spot(notice));
    till.database.run("DELETE FROM mirror_kitchen_routes");
    // A copy, taken before the next line replaces the value it comes from.
    const StaffAccess owner = **till.staff;
    till.staff.set(StaffAccess{.staffId = u"bat"_s});
    order();
    EXPECT_FALSE(shown.spot(notice)) << "a waiter can't choose them";
    till.staff.set(owner);
    order();
    EXPECT_TRUE(shown.spot(notice));
}

TEST(KitchenProblems, ShowWhatWasNotPrinted) {
    KitchenTill till;
    auto* screen = new QWidget;
    column(screen)->insets(24).add(new KitchenProblems(till.host, u"counter"_s)).stretch();
    ShownStage shown(screen, {1366, 768});
    announceKitchenTickets(&shown.stage, till.host);
    till.add(u"buuz"_s);
    till.add(u"tea"_s);
    // Only one of the two printers fails, so the order is printed in part.
    till.broken = {u"бар"_s};
    waitFor(till.host.carryOut(
        SendCounterOrderToKitchenCommand{{}, u"№ 12"_s, u"Энд идэх"_s, till.order()->lines}));
    settle();
    // The notice and its reprint button carry the number of the dispatch entry in their keys, and
    // the newest entry is the one that failed.
    const QString number = QString::number(till.dispatch().entries.back().number);
    EXPECT_TRUE(shown.spot(u"kitchen-notice-"_s + number));
    keepPictures(u"kitchen-problems"_s, shown.stage, shown.theme);
    // Has to come before the reprint, which would otherwise meet the same broken printer.
    till.broken.clear();
    shown.press(u"kitchen-reprint-"_s + number);
    EXPECT_FALSE(shown.spot(u"kitchen-notice-"_s + number));
    // Two jobs for two dishes: the reprint does not print the other ticket again.
    EXPECT_EQ(till.jobs.size(), 2);
}

/// The second till knows the stations, and has no printers for them.
TEST(KitchenProblems, LeadToThePrinterThatIsMissing) {
    KitchenTill till;
    till.printers.set({});
    auto* screen = new QWidget;
    column(screen)->insets(24).add(new KitchenProblems(till.host, u"t5"_s)).stretch();
    ShownStage shown(screen, {1366, 768});
    till.add(u"tea"_s);
    // Refused for lack of a printer, so the tea stays unsent and can be sent below.
    EXPECT_FALSE(till.send());
    settle();
    EXPECT_TRUE(shown.spot(u"kitchen-add-printer"_s));
    EXPECT_FALSE(shown.spot(u"kitchen-send-again"_s)) << "it would fail again";
    keepPictures(u"kitchen-no-printer"_s, shown.stage, shown.theme);
    // With a printer for the station, the button for adding one gives way to the one for sending
    // again.
    till.printers.set({KitchenTill::printer(u"Бар"_s)});
    settle();
    EXPECT_FALSE(shown.spot(u"kitchen-add-printer"_s));
    shown.press(u"kitchen-send-again"_s);
    EXPECT_EQ(till.orderText(), u"tea 1000/1000"_s);
}

TEST(NumberingPage, TakesALetterAndAStart) {
    const ManualClock clock(*parseIso(u"2026-12-31T04:00:00Z"_s));
    KitchenTill till;
    OrderNumbersModule numbers(till.database, till.host);
    // The host is started again with the modules it already has and the numbering added to them.
    std::vector<TillModule> modules = till.host.modules();
    modules.push_back(numbers.module());
    till.host.start(std::move(modules));
    ShownStage shown(new NumberingPage(numbers, till.host), {1366, 768});
    const auto field = [&](const QString& key) {
        return qobject_cast<KitTextField*>(shown.spot(key).widget);
    };
    EXPECT_FALSE(shown.spot(u"counter-start-field"_s)) << "tables alone call nobody";
    // The page shows its counter fields only once the branch sells at the counter, and follows
    // this change while it is open.
    till.database.run("UPDATE mirror_branches SET sales_channels = '[\"counter\"]'");
    settle();
    ASSERT_TRUE(field(u"counter-start-field"_s));
    EXPECT_FALSE(field(u"counter-prefix-field"_s)->isEnabled());
    shown.press(u"counter-prefix-letter"_s);
    // The letter is chosen but not typed yet, so saving has to stop at the prefix.
    shown.press(u"counter-numbering-save"_s);
    EXPECT_EQ(field(u"counter-prefix-field"_s)->error(), u"Нэг үсэг"_s);
    keepPictures(u"counter-numbering"_s, shown.stage, shown.theme);
    // The digit is dropped and the letter becomes a capital: "7k" ends as K.
    QTest::keyClicks(field(u"counter-prefix-field"_s)->input(), u"7k"_s);
    field(u"counter-start-field"_s)->setText({});
    QTest::keyClicks(field(u"counter-start-field"_s)->input(), u"0"_s);
    shown.press(u"counter-numbering-save"_s);
    EXPECT_EQ(field(u"counter-start-field"_s)->error(), u"1–9999"_s);
    // The refused 0 is not cleared by the test, so 40 may stand behind it as "040"; the start is
    // 40 either way.
    QTest::keyClicks(field(u"counter-start-field"_s)->input(), u"40"_s);
    // Return in the field saves just as the button does.
    QTest::keyClick(field(u"counter-start-field"_s)->input(), Qt::Key_Return);
    EXPECT_EQ(numbers.numbering()->prefix, u"K"_s);
    EXPECT_EQ(till.host.answer(NextOrderNumberQuery{})->label(), u"K40"_s);
}
