#include <QDir>
#include <QTest>

#include "app/database/rows/dining_tables.h"
#include "app/kit/motion.h"
#include "app/kit/painted_parts.h"
#include "app/kit/stage.h"
#include "app/tables/table_operations.h"
#include "app/tables/ui/sell_floor.h"
#include "tests/tables/waiter.h"

namespace zeq {
namespace {

/// A waiter's screen, by taps and keys.
class WaitersWalk : public WaitersTill {
  protected:
    Theme theme;
    std::unique_ptr<Stage> window;

    void SetUp() override {
        setMotionPreferences({.animationsDisabled = true});
        WaitersTill::SetUp();
    }
    void TearDown() override { window.reset(); }

    void show(QWidget* content) {
        window = std::make_unique<Stage>(theme);
        window->resize(1366, 768);
        window->setContent(content);
        window->show();
        settle();
    }
    Spot spot(const QString& key) { return findSpot(window.get(), key); }
    void tap(const QString& key) {
        const Spot found = spot(key);
        ASSERT_TRUE(found) << key.toStdString();
        QTest::mouseClick(found.widget, Qt::LeftButton, {}, found.box().center());
        settle();
    }
    void picture(const QString& name) {
        const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
        if (folder.isEmpty()) return;
        QDir().mkpath(folder);
        const QSize usual = window->size();
        for (const auto mode : {ThemeModeChoice::light, ThemeModeChoice::dark}) {
            theme.choose(mode);
            for (const QSize size : {usual, QSize(600, 960)}) {
                window->resize(size);
                settle();
                const QString theme = mode == ThemeModeChoice::dark ? u"dark"_s : u"light"_s;
                window->grab().save(u"%1/%2-%3-%4.png"_s.arg(folder, name, theme).arg(size.width()));
            }
        }
        theme.choose(ThemeModeChoice::light);
        window->resize(usual);
        settle();
    }
    /// A table in each of its states.
    void fillFloor() {
        EXPECT_FALSE(tables().open(table(1), 2));
        add(u"Сүүтэй цай", 2000);
        EXPECT_FALSE(tables().open(table(4), 4));
        add(u"Сүүтэй цай", 3000);
        add(u"Улаан дарс 0.75 л", 1000);
        const QString dish = order()->lines[0].product.id;
        EXPECT_FALSE(tables().open(table(5), 3));
        add(u"Сүүтэй цай", 1000);
        tables().setBillRequested(table(5), true);
        tables().leave();
        Database& database = till->database();
        database.put(LocalTableSendRow{table(4), u"Гал тогоо"_s, now() - 24min, 2});
        database.put(LocalTableSendRow{table(1), u"Бар"_s, now() - 7min, 1});
        MirrorTableStateRow other;
        other.id = u"other"_s;
        other.tableId = table(7);
        other.deviceId = u"other"_s;
        other.deviceName = u"Касс 2"_s;
        other.guests = 6;
        other.openedAt = now() - 95min;
        database.put(other);
        other.id = u"paid"_s;
        other.tableId = table(2);
        other.releasedAt = now() - 3min;
        other.releaseReason = u"paid"_s;
        database.put(other);
        EXPECT_FALSE(till->tables().reservations().book({.tableId = table(6),
                                                         .guestName = u"Болормаа"_s,
                                                         .phone = u"99112233"_s,
                                                         .startsAt = now() + 40min,
                                                         .partySize = 4}));
        tables().assignStaff(table(4), shop::sampleId(u"staff-manager"_s));
    }
};

TEST_F(WaitersWalk, TheFloor) {
    fillFloor();
    show(new SellFloor(till->tables(), till->host()));
    picture(u"tables-01-floor"_s);
    tap(u"sell-tables-list"_s);
    picture(u"tables-02-list"_s);
    tap(u"sell-tables-reservations"_s);
    picture(u"tables-03-reservations"_s);
    tap(u"sell-tables-plan"_s);
    tap(u"sell-table-"_s + table(7));
    picture(u"tables-04-held"_s);
    tap(u"held-back"_s);
    tap(u"sell-table-"_s + table(6));
    picture(u"tables-05-reservation"_s);
    tap(u"reservation-edit"_s);
    picture(u"tables-06-reservation-editor"_s);
    tap(u"reservation-time"_s);
    picture(u"tables-07-time"_s);
    tap(u"reservation-time-apply"_s);
    tap(u"reservation-save"_s);
    tap(u"reservation-close"_s);
    tap(u"sell-table-"_s + table(3));
    picture(u"tables-08-guests"_s);
    tap(u"guests-3"_s);
    EXPECT_EQ(current(), table(3));
    EXPECT_EQ(tables().state()->occupancyOf(table(3))->guests, 3);
}

}  // namespace
}  // namespace zeq
