/*
 * Drives the count page as a person at the till would, with scans, keys and presses, against a
 * scripted server and a clock that moves only when told. The server's answer is the fixture's
 * sheet: a test changes that JSON, or sets it to null to cut the line, and then polls so that the
 * module fetches it. Entries made on the page land in the module's state, which the tests read
 * beside the widgets. A test therefore has to poll after each change on the server's side before
 * it looks for the effect.
 */
#include <gmock/gmock.h>

#include <QDesktopServices>
#include <QFile>

#include "app/core/data_folder.h"
#include "app/core/workers.h"
#include "app/counts/ui/count_page.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/pickers/date_fields.h"
#include "app/kit/tables/data_table_view.h"
#include "tests/inventory/stock_office.h"
#include "tests/kit/shown_stage.h"
#include "tests/support/pictures.h"
#include "tests/support/scan.h"

namespace zeq {
namespace {

/// Takes the place of the PC's viewer.
struct Viewer : QObject {
    Q_OBJECT
  public:
    // Qt finds the slot by its name given as text, so it has to match the invokable method below.
    // The handler is global to the process, which is why the destructor takes it out again.
    Viewer() { QDesktopServices::setUrlHandler(u"file"_s, this, "open"); }
    ~Viewer() override { QDesktopServices::unsetUrlHandler(u"file"_s); }
    Q_INVOKABLE void open(const QUrl& url) { opened = url.toLocalFile(); }
    QString opened;
};

// Members are built in the order they are declared, and that order matters: the module takes its
// database, host and client from the office, and the desk takes the module. The sheet is what the
// scripted server sends back.
class CountScreens : public testing::Test {
  protected:
    StockOffice office;
    CountsModule counts{office.database, office.host, office.client(), office.folder.path()};
    const CountDesk desk{counts, office.host};
    Json sheet{{"count", {{"status", "open"}}}, {"rows", Json::array()}};

    CountScreens() {
        office.fill();
        office.database.put(barcodeRow(u"milk"_s, u"8650001"_s));
        office.database.put(barcodeRow(u"milk"_s, u"8650009"_s));
        office.database.put(barcodeRow(u"rice"_s, u"8650002"_s));
        addLine("milk", "Сүү", "pcs", "8650001", 2100, "24", "20");
        addLine("rice", "Будаа", "kg", "8650002", 4500, "50.5", "38.25");
        // The sheet is read anew at each call, so a test changes the server simply by assigning to
        // it. Null means no connection at all, which is different from an empty sheet.
        office.http.setAnswer([this](const HttpCall&) {
            if (sheet.is_null()) return ScriptedHttp::offline();
            return ScriptedHttp::json(200, jsonBytes(sheet).constData());
        });
    }
    void addLine(const char* id, const char* name, const char* unit, const char* barcode, int cost,
                 const char* opening, const char* closing) {
        sheet["rows"].push_back({{"product_id", id},
                                 {"name", name},
                                 {"sku", id},
                                 {"barcode", barcode},
                                 {"unit", unit},
                                 {"cost_amount", cost},
                                 {"opening", opening},
                                 {"in", "12"},
                                 {"out", "16"},
                                 {"closing", closing},
                                 {"expected", closing}});
    }
    /// A shop of some size, of which others have counted a part.
    void fillSheet() {
        // By the remainder of i by 3, twenty goods are uncounted, twenty are counted at their
        // closing of 24 and twenty are 3 short. The moved mark is only reached for counted goods,
        // so it falls on 10, 20, 40 and 50.
        for (int i = 0; i < 60; ++i) {
            const std::string id = "item" + std::to_string(i),
                              name = "Сүүтэй шоколад, самартай №" + std::to_string(i);
            addLine(id.c_str(), name.c_str(), i % 7 ? "pcs" : "kg", "4870000000013", 900 + 70 * i, "30",
                    "24");
            if (i % 3 == 0) continue;
            Json& row = sheet["rows"].back();
            row["counted"] = i % 3 == 1 ? "24" : "21";
            row["difference"] = i % 3 == 1 ? "0" : "-3";
            row["moved"] = i % 10 == 0;
        }
        sheet["counters"] = {{{"id", "p1"}, {"name", "Сарангэрэл"}, {"kind", "phone"}, {"lines", 38}},
                             {{"id", "p2"}, {"name", "Бат-Эрдэнэ"}, {"kind", "phone"}, {"lines", 2}}};
        sheet["unknown"] = {{{"code", "999"}, {"quantity", "3"}}};
    }
    // Moves the clock on and lets the outcome arrive: workers finish first, then settle hands
    // their results to the page. The second round catches work that the first one set off.
    void poll() {
        office.clock.advance(3s);
        workers().waitForDone();
        settle();
        workers().waitForDone();
        settle();
    }
    void start() {
        counts.start(u"Агуулах"_s, QDate(2026, 5, 1), office.host.answer(StoragesQuery{})->front());
        poll();
    }
    // Asks for the focus widget again before each key, because a key may open something that takes
    // the focus. Characters go through Latin-1, so only digits, signs and Latin letters can be
    // typed.
    static void type(const QString& text) {
        for (const QChar character : text) {
            QTest::keyClick(QApplication::focusWidget(), character.toLatin1());
            settle();
        }
    }
    // Empty both without an entry and for one that was taken back, while a counted zero gives 0. A
    // count must be under way.
    std::optional<Thousandths> mine(const QString& product) {
        const StockCountEntry* entry = counts.state()->count->lines.find(product);
        return entry ? entry->counted() : std::nullopt;
    }
};

TEST_F(CountScreens, ACountBegins) {
    ShownStage shown(new CountPage(desk), {1366, 768});
    keepPictures(u"count-new"_s, shown.stage, shown.theme);
    auto* name = shown.stage.findChild<KitTextField*>(u"count-name"_s);
    EXPECT_EQ(name->text(), u"Агуулах · 2026/05/02"_s);
    shown.press(u"count-storage"_s);
    shown.press(u"count-storage-shop"_s);
    EXPECT_EQ(name->text(), u"Лангуу · 2026/05/02"_s);
    name->setText(u"  "_s);
    // Emitted by hand so that the page takes the blank name as typed. A name of spaces falls back
    // to the one made from storage and day.
    emit name->textEdited(u"  "_s);
    shown.press(u"count-start"_s);
    ASSERT_TRUE(counts.state()->count);
    EXPECT_EQ(counts.state()->count->name, u"Лангуу · 2026/05/02"_s);
    EXPECT_EQ(counts.state()->count->storageId, u"shop"_s);
    // The name bears 2 May but the period starts on 1 May: unless changed, it begins the day
    // before.
    EXPECT_EQ(counts.state()->count->periodFrom, startOfDay(QDate(2026, 5, 1)));
    EXPECT_TRUE(shown.spot(u"count-finish"_s));
}

/// In a first stocktaking things lie on the shelves that aren't in the catalogue yet.
TEST_F(CountScreens, WhatCantBeCountedSaysWhy) {
    start();
    ShownStage shown(new CountPage(desk), {1366, 768});
    poll();
    // Gives the newest notice after a scan, so each step below checks the reason told last.
    const auto told = [&](const QString& code) {
        scanInto(&shown.stage, code);
        const auto& notices = *shown.stage.layer().notices();
        return notices.empty() ? QString() : notices.back().text;
    };
    EXPECT_EQ(told(u"8659990001113"_s), u"Бараа нэмэгдсэнгүй: 8659990001113"_s);
    MirrorProductRow fruit = productRow(u"fruit"_s, u"Шинэ жимс"_s);
    fruit.trackStock = true;
    office.database.put(fruit);
    office.database.put(barcodeRow(u"fruit"_s, u"8659990001113"_s));
    settle();
    EXPECT_TRUE(told(u"8659990001113"_s).startsWith(u"«Шинэ жимс» тооллого эхэлсний дараа нэмэгдсэн."_s));
    // The goods are still missing from the sheet, so both reasons now hold. The switched-off stock
    // tracking is the one that has to be named.
    fruit.trackStock = false;
    office.database.put(fruit);
    settle();
    EXPECT_EQ(told(u"8659990001113"_s), u"«Шинэ жимс» тоологдохгүй: «Нөөц тоолно» унтраалттай."_s);
}

TEST_F(CountScreens, ACountBeginsOnTheDayThatWasTyped) {
    ShownStage shown(new CountPage(desk), {1366, 768});
    auto* day = shown.stage.findChild<DateField*>(u"count-period"_s);
    day->setFocus();
    // There is no 30 February: nothing may start, and the focus goes back to the field. What is
    // typed next replaces the wrong date, and a month and day without leading zeros are accepted.
    QTest::keyClicks(day, u"2026/02/30"_s);
    shown.press(u"count-start"_s);
    EXPECT_FALSE(counts.state()->count);
    EXPECT_TRUE(day->hasFocus());
    QTest::keyClicks(day, u"2026/4/2"_s);
    shown.press(u"count-start"_s);
    ASSERT_TRUE(counts.state()->count);
    EXPECT_EQ(counts.state()->count->periodFrom, startOfDay(QDate(2026, 4, 2)));
}

TEST_F(CountScreens, TheWayToTheEndIsPaintedInANarrowWindow) {
    ShownStage shown(new CountPage(desk), {600, 960});
    // As when the page comes in.
    shown.stage.grab();
    shown.press(u"count-start"_s);
    poll();
    // A widget with its updates switched off can still be found and pressed but is not painted, so
    // finding the button would prove too little.
    EXPECT_TRUE(shown.spot(u"count-finish"_s).widget->updatesEnabled());
}

TEST_F(CountScreens, WithoutALineNobodySaysThatTheServerIsAtWork) {
    start();
    ShownStage shown(new CountPage(desk), {1366, 768});
    // The server goes on answering "open", so the count stays at finishing and the banner says so.
    // Only when the line is cut may it speak of the connection instead.
    counts.finish(StockCountMode::full);
    poll();
    const auto* banner = shown.stage.findChild<KitMessageBanner*>(u"count-banner"_s);
    EXPECT_TRUE(banner->accessibleName().startsWith(u"Дуусгаж байна…"_s));
    sheet = nullptr;
    for (int tries = 0; tries < 3; ++tries)
        poll();
    EXPECT_TRUE(banner->accessibleName().startsWith(u"Сервертэй холбогдож чадсангүй."_s));
    // In a full count what nobody counted is missing with its whole closing: 20 × 2100 + 38.25 ×
    // 4500 = 214 125.
    EXPECT_EQ(summarizeCountLines(*countLinesOf(desk.state())).shortageValue,
              Tugriks(20 * 2100 + 38.25 * 4500))
        << "what nobody found";
}

TEST_F(CountScreens, IsCountedByScannerKeysAndFinger) {
    start();
    ShownStage shown(new CountPage(desk), {1366, 768});
    poll();
    scanInto(&shown.stage, u"8650009"_s);
    type(u"12"_s);
    shown.key(Qt::Key_Return);
    EXPECT_EQ(mine(u"milk"_s), Thousandths(12000)) << "by its second barcode";
    // Return has moved on to rice, so no row is chosen here. The comma is taken as the decimal
    // sign.
    type(u"7,5"_s);
    shown.key(Qt::Key_Return);
    EXPECT_EQ(mine(u"rice"_s), Thousandths(7500)) << "the next row has the focus";
    shown.press(u"count-row-rice"_s);
    // Confirming an emptied number takes the count back, whereas a typed 0 further down is a count
    // of its own.
    shown.key(Qt::Key_Delete);
    shown.key(Qt::Key_Return);
    EXPECT_EQ(mine(u"rice"_s), std::nullopt) << "taken back";
    type(u"0"_s);
    shown.key(Qt::Key_Return);
    EXPECT_EQ(mine(u"rice"_s), Thousandths(0));
    // There was no poll after the typing, so the entries are held by the till and are not in the
    // outbox yet.
    EXPECT_EQ(office.database.all<OutboxRecordRow>().size(), 1u) << "only the start has been sent";
}

TEST_F(CountScreens, TheNextCodeEndsTheNumberBeforeIt) {
    start();
    ShownStage shown(new CountPage(desk), {1366, 768});
    poll();
    scanInto(&shown.stage, u"8650001"_s);
    type(u"37"_s);
    scanInto(&shown.stage, u"8650002"_s);
    type(u"12"_s);
    // An unknown code also confirms the 12 typed for rice. The 6 after it belongs to no goods and
    // must not land on the row before.
    scanInto(&shown.stage, u"999000"_s);
    type(u"6"_s);
    shown.key(Qt::Key_Return);
    EXPECT_EQ(mine(u"milk"_s), Thousandths(37000));
    EXPECT_EQ(mine(u"rice"_s), Thousandths(12000));
    EXPECT_EQ(counts.state()->count->lines.size(), 2u) << "nobody knows what the six are";
}

/// Five lie on the shelf, seven in the back room: whoever types the seven sees that they take the five's
/// place.
TEST_F(CountScreens, ASecondNumberSaysWhatItTakesThePlaceOf) {
    start();
    ShownStage shown(new CountPage(desk), {1366, 768});
    poll();
    // Gives an empty text when the hint is absent as well as when it is blank, since the cast of a
    // null widget is null.
    const auto hint = [&] {
        const auto* label = dynamic_cast<const Label*>(shown.spot(u"number-pad-hint"_s).widget);
        return label ? label->text() : QString();
    };
    scanInto(&shown.stage, u"8650001"_s);
    type(u"5"_s);
    EXPECT_EQ(hint(), QString());
    shown.key(Qt::Key_Return);
    scanInto(&shown.stage, u"8650001"_s);
    type(u"7"_s);
    EXPECT_EQ(hint(), u"Өмнө тоолсон 5 ш оронд"_s);
    keepPictures(u"count-again"_s, shown.stage, shown.theme);
}

/// What nobody found is gone: the question says so before the end.
TEST_F(CountScreens, TheQuestionCountsWhatNobodyFound) {
    start();
    ShownStage shown(new CountPage(desk), {1366, 768});
    poll();
    shown.press(u"count-finish"_s);
    const auto figures = [&] { return shown.spot(u"count-finish-figures"_s).widget->accessibleName(); };
    EXPECT_TRUE(figures().contains(u"Дутсан 0 ₮"_s)) << figures().toStdString();
    shown.press(u"count-finish-full"_s);
    // 20 × 2100 + 38.25 × 4500, all of it uncounted. A partial count leaves uncounted goods alone,
    // so its shortage is 0, and choosing it again must bring that figure back.
    EXPECT_TRUE(figures().contains(u"Дутсан -214 125 ₮"_s)) << figures().toStdString();
    EXPECT_TRUE(shown.spot(u"count-finish-others"_s)) << "who shared the shelves loses the other half";
    keepPictures(u"count-finish-full"_s, shown.stage, shown.theme);
    shown.press(u"count-finish-partial"_s);
    EXPECT_FALSE(shown.spot(u"count-finish-others"_s));
    EXPECT_TRUE(figures().contains(u"Дутсан 0 ₮"_s)) << figures().toStdString();
}

/// Its result is in the books already: a sheet made of them would show no differences.
TEST_F(CountScreens, TheMorningAfterAResultIsTheServersOrNone) {
    start();
    sheet["count"] = {{"status", "finished"}, {"mode", "full"}};
    sheet["rows"][0].update({{"counted", "18"}, {"difference", "-2"}});
    // No page is open yet, so an empty watcher looks at the state during the polls.
    const Watch looks = counts.state().watch([] {});
    until([&] {
        poll();
        return counts.state()->count->isClosed();
    });
    // Cuts the line but keeps the answer for later. The second module then resumes from the same
    // folder, as after a restart: it knows that the count is closed but has no result to show.
    const Json told = std::exchange(sheet, nullptr);
    CountsModule next(office.database, office.host, office.client(), office.folder.path());
    next.resume();
    ShownStage shown(new CountPage({next, office.host}), {1366, 768});
    for (int i = 0; i < 3; ++i)
        poll();
    keepPictures(u"count-result-offline"_s, shown.stage, shown.theme);
    const auto hero = [&] {
        QStringList texts;
        for (const Label* label : shown.spot(u"count-hero"_s).widget->findChildren<Label*>())
            texts << label->text();
        return texts;
    };
    EXPECT_TRUE(hero().contains(u"—"_s)) << hero().join(u'|').toStdString();
    EXPECT_FALSE(shown.spot(u"count-print"_s).widget->isEnabled());
    EXPECT_TRUE(shown.spot(u"count-no-result"_s));
    // It stays at its foot, though nothing stands above it.
    EXPECT_LT(shown.spot(u"count-hero"_s).widget->height(), shown.stage.height() / 3);
    sheet = told;
    // Twenty polls are a minute on the office clock. Then the server's result shows up: 2 missing
    // at 2100 make -4 200.
    for (int i = 0; i < 20; ++i)
        poll();
    EXPECT_TRUE(hero().contains(u"-4 200 ₮"_s)) << hero().join(u'|').toStdString();
    const size_t asked = office.http.calls().size();
    for (int i = 0; i < 5; ++i)
        poll();
    EXPECT_EQ(office.http.calls().size(), asked) << "nothing changes any more";
}

/// Somebody else ends the count while a number is typed: it counts no more, and that is said.
TEST_F(CountScreens, ANumberThatComesTooLateIsNamed) {
    start();
    ShownStage shown(new CountPage(desk), {1366, 768});
    poll();
    scanInto(&shown.stage, u"8650001"_s);
    type(u"12"_s);
    // The 12 stands in the number field but isn't confirmed. Return comes only after the poll has
    // closed the count, so the number must be dropped and the notice has to name the goods.
    sheet["count"]["status"] = "finished";
    poll();
    shown.key(Qt::Key_Return);
    EXPECT_EQ(mine(u"milk"_s), std::nullopt);
    const auto& notices = *shown.stage.layer().notices();
    ASSERT_FALSE(notices.empty()) << "the person believes that it was counted";
    EXPECT_TRUE(notices.back().text.contains(u"Сүү"_s)) << notices.back().text.toStdString();
}

/// The question says that no stock will change; meanwhile it has changed.
TEST_F(CountScreens, ACountThatHasEndedElsewhereIsNotCancelled) {
    start();
    ShownStage shown(new CountPage(desk), {1366, 768});
    poll();
    shown.press(u"count-cancel"_s);
    // The question is still open when the end arrives, so the "yes" has to be checked against the
    // state at that moment, not the one in which it was asked.
    sheet["count"]["status"] = "finished";
    poll();
    shown.press(u"question-yes"_s);
    ASSERT_TRUE(counts.state()->count) << "its result is to be seen";
    EXPECT_EQ(counts.state()->count->status, StockCountStatus::finished);
    EXPECT_FALSE(shown.stage.layer().notices()->empty());
}

TEST_F(CountScreens, WhoCountedBehindTheEndIsTold) {
    start();
    ShownStage shown(new CountPage(desk), {1366, 768});
    poll();
    scanInto(&shown.stage, u"8650001"_s);
    type(u"18"_s);
    shown.key(Qt::Key_Return);
    poll();
    // The poll before has put the entries into the outbox. The pattern picks the record with the
    // lines and leaves the one for the start, so that it looks as if the server had turned down
    // only the numbers.
    office.database.run(
        "UPDATE outbox_records SET state = 'rejected', reason_code = 'counts.closed' WHERE payload LIKE "
        "'%till-lines%'");
    sheet["count"]["status"] = "finished";
    poll();
    poll();
    EXPECT_TRUE(shown.spot(u"count-left-out"_s));
    keepPictures(u"count-left-out"_s, shown.stage, shown.theme);
}

TEST_F(CountScreens, WhoHasNoLineCountsAllTheSame) {
    office.inventory.addStockMovement(u"milk"_s, u"room"_s, Thousandths(20000), u"Орлого"_s,
                                      MovementSource::receipt);
    // Cut before the start, so the module never gets a sheet and has to build the lines from the
    // stock in its own database.
    const Json told = std::exchange(sheet, nullptr);
    start();
    ShownStage shown(new CountPage(desk), {1366, 768});
    poll();
    scanInto(&shown.stage, u"8650001"_s);
    type(u"18"_s);
    shown.key(Qt::Key_Return);
    // Milk is the second line here. Its difference is the 18 counted less the 20 received, -2.
    const StockCountLine line = (*countLinesOf(desk.state()))[1];
    EXPECT_EQ(line.difference, Thousandths(-2000));
    EXPECT_EQ(line.inQuantity, Thousandths(20000));
    EXPECT_FALSE(shown.spot(u"count-finish"_s).widget->isEnabled()) << "others may have counted more";
    keepPictures(u"count-offline"_s, shown.stage, shown.theme);
    sheet = told;
    for (int i = 0; i < 3; ++i)
        poll();
    EXPECT_TRUE(shown.spot(u"count-finish"_s).widget->isEnabled());
    EXPECT_EQ(mine(u"milk"_s), Thousandths(18000));
}

TEST_F(CountScreens, APreviewCountsAlone) {
    sheet = nullptr;
    office.inventory.addStockMovement(u"milk"_s, u"room"_s, Thousandths(20000), u"Орлого"_s,
                                      MovementSource::receipt);
    // Has a folder in memory instead of the office's. Unlike the till without a line above, this
    // count can be finished without a server.
    CountsModule alone(office.database, office.host, office.client(), memoryFolder());
    alone.start(u"Жишээ"_s, QDate(2026, 5, 1), office.host.answer(StoragesQuery{})->front());
    ShownStage shown(new CountPage({alone, office.host}), {1366, 768});
    poll();
    scanInto(&shown.stage, u"8650001"_s);
    type(u"18"_s);
    shown.key(Qt::Key_Return);
    poll();
    // Sold after it was counted.
    office.inventory.addStockMovement(u"milk"_s, u"room"_s, Thousandths(-3000), u"Борлуулалт"_s,
                                      MovementSource::order);
    poll();
    // The sale of 3 lowers the stock but not the count's result: 18 was right against the 20 of
    // that time, so -2 stays.
    EXPECT_EQ((*countLinesOf(*alone.state()))[1].difference, Thousandths(-2000));
    shown.press(u"count-finish"_s);
    shown.press(u"count-finish-yes"_s);
    poll();
    EXPECT_TRUE(shown.spot(u"count-finished"_s));
    // 20 received, 3 sold and the 2 missing booked at the end: 15 are left.
    EXPECT_EQ(office.level(u"milk"_s, u"room"_s), 15000);
    alone.clear();
}

TEST_F(CountScreens, ACashierSeesEverythingAndChangesNothing) {
    start();
    // This person has a name but is given no rights.
    office.staff.set(StaffAccess{.staffId = u"saraa"_s, .displayName = u"Сараа"_s});
    ShownStage shown(new CountPage(desk), {1366, 768});
    poll();
    EXPECT_TRUE(shown.spot(u"count-reason"_s));
    shown.press(u"count-row-milk"_s);
    EXPECT_FALSE(shown.spot(u"number-pad"_s));
    EXPECT_FALSE(shown.spot(u"count-finish"_s).widget->isEnabled());
    EXPECT_FALSE(shown.spot(u"count-cancel"_s).widget->isEnabled());
}

TEST_F(CountScreens, FromTheFirstGoodsToTheSignedSheet) {
    fillSheet();
    start();
    ShownStage shown(new CountPage(desk), {1366, 768});
    poll();
    keepPictures(u"count-open"_s, shown.stage, shown.theme);
    shown.press(u"count-qr"_s);
    keepPictures(u"count-join"_s, shown.stage, shown.theme);
    shown.press(u"count-join-done"_s);
    shown.press(u"count-row-milk"_s);
    keepPictures(u"count-entry"_s, shown.stage, shown.theme);
    type(u"18"_s);
    shown.key(Qt::Key_Return);

    // Catches the finished papers, so that no real viewer opens and the path of each file is
    // known.
    Viewer viewer;
    for (const QString& kind : {u"count-print-sheet"_s, u"count-print-result"_s}) {
        shown.press(u"count-print"_s);
        shown.press(kind);
        // The paper is written by a worker, and settle then lets the page hand it to the viewer.
        // Reading viewer.opened earlier could find an empty path or the paper before.
        workers().waitForDone();
        settle();
        QFile paper(viewer.opened);
        ASSERT_TRUE(paper.open(QIODevice::ReadOnly)) << kind.toStdString();
        EXPECT_TRUE(paper.readAll().startsWith("%PDF"));
        // With the variable set, a copy is kept for looking at; the paper itself is removed either
        // way.
        if (const QString folder = qEnvironmentVariable("ZEQ_PICTURES"); !folder.isEmpty())
            paper.copy(folder + u'/' + kind + u".pdf"_s);
        paper.remove();
    }

    shown.press(u"count-finish"_s);
    shown.press(u"count-finish-full"_s);
    EXPECT_TRUE(shown.spot(u"count-finish-uncounted"_s));
    keepPictures(u"count-finish"_s, shown.stage, shown.theme);
    shown.press(u"count-finish-yes"_s);
    // The press only asks for the end. The count stays at finishing until the server's sheet says
    // that it is finished.
    EXPECT_EQ(counts.state()->count->status, StockCountStatus::finishing);
    sheet["count"] = {{"status", "finished"}, {"mode", "full"}};
    // The server now has the 18 typed above as this till's own part, with the difference from the
    // closing of 20.
    sheet["rows"][0].update({{"counted", "18"}, {"mine", "18"}, {"difference", "-2"}});
    // The answer to the press before may still be under way: the next question finds the end.
    until([&] {
        poll();
        return shown.spot(u"count-finished"_s);
    });
    keepPictures(u"count-result"_s, shown.stage, shown.theme);
    // The result lists only goods with a difference: the 20 that are 3 short and milk with -2.
    // Uncounted goods and those that agreed are left out.
    EXPECT_EQ(shown.stage.findChildren<DataTableView*>(u"count-sheet"_s).back()->shownRows().size(), 21);
    shown.press(u"count-new"_s);
    EXPECT_TRUE(shown.spot(u"count-start"_s));
}

}  // namespace
}  // namespace zeq

#include "count_screens_test.moc"
