#include <QLineEdit>
#include <QUrl>

#include "app/bookings/bookings_module.h"
#include "app/bookings/grid_layout.h"
#include "app/bookings/ui/time_grid.h"
#include "app/checkout/sale_history.h"
#include "app/database/outbox.h"
#include "app/drawer/drawer_module.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/stage.h"
#include "app/sale/order_edits.h"
#include "app/shell/customer_snapshot.h"
#include "app/sync/sync.h"
#include "tests/bookings/salon_till.h"
#include "tests/kit/shown_stage.h"
#include "tests/sale/ui/selling_window.h"

namespace zeq {
namespace {

/// A receptionist's day at the till's window.
class SalonWalk : public SellingWindow {
  protected:
    AppointmentBook& book() { return till->bookings().book(); }
    static QString resource(const QString& name) { return shop::sampleId(u"resource-"_s + name); }
    static Instant at(QDate day, int hour, int minute = 0) {
        return startOfDay(day) + std::chrono::hours(hour) + std::chrono::minutes(minute);
    }
    static const std::vector<QSize>& shapes() {
        static const std::vector<QSize> both{{1366, 768}, {600, 960}};
        return both;
    }
    /// What a touch keyboard gives.
    void write(const QString& key, const QString& text) {
        tap(key);
        static_cast<QLineEdit*>(window->focusWidget())->insert(text);
        settle();
    }
    void openPayment() {
        tap(u"visit-pay"_s);
        until([&] { return shows(u"confirm-shop"_s) || shows(u"sell-payment-dialog"_s); });
        if (shows(u"confirm-shop"_s)) key(Qt::Key_Return);
        until([&] { return shows(u"sell-payment-dialog"_s); });
        settle();
    }
    void openBookings() {
        till->host().answer(ChosenSaleModeState{}).set(SaleMode::booking);
        tap(u"menu-sell"_s);
    }
    QString bookHere(const QString& name, const QString& who, Instant startsAt, const QString& service,
                     qint64 deposit = 0, DepositMethod method = DepositMethod::cash) {
        const Product& product = *this->product(service);
        const auto refusal = waitFor(book().book({.resourceId = resource(who),
                                                  .customerName = name,
                                                  .customerPhone = u"99112233"_s,
                                                  .startsAt = startsAt,
                                                  .services = {{product.id, int(*product.durationMinutes)}},
                                                  .deposit = Tugriks(deposit),
                                                  .depositMethod = method}));
        EXPECT_FALSE(refusal) << refusal->text.toStdString();
        const QDate day = businessDay(startsAt);
        for (const Appointment& each : book().between(day, day)) {
            if (each.customerName == name) return each.id;
        }
        return {};
    }
    /// A day that has everything.
    void fillDay(QDate day) {
        bookHere(u"Болд"_s, u"barista"_s, at(day, 9), u"Кофе амтлах цаг"_s, 9000, DepositMethod::card);
        bookHere(u"Сарангэрэл"_s, u"barista"_s, at(day, 10, 30), u"Латте арт сургалт"_s);
        const QString here = bookHere(u"Туяа"_s, u"manager"_s, at(day, 9, 15), u"Ганцаарчилсан зөвлөгөө"_s);
        const QString gone = bookHere(u"Ганбат"_s, u"meeting"_s, at(day, 11), u"Хурлын өрөө 1 цаг"_s);
        const QString served =
            bookHere(u"Оюунчимэг"_s, u"workshop"_s, at(day, 9), u"Бялуу чимэглэх сургалт"_s);
        bookHere(u"Эрдэнэбат"_s, u"workshop"_s, at(day, 13), u"Гэрэл зургийн булан"_s);
        EXPECT_FALSE(book().move(here, AppointmentState::arrived));
        EXPECT_FALSE(book().move(gone, AppointmentState::noShow));
        EXPECT_FALSE(book().move(served, AppointmentState::arrived));
        EXPECT_FALSE(book().move(served, AppointmentState::inService));
        settle();
    }
};

TEST_F(SalonWalk, ADayAWeekAndAList) {
    const QDate day = today().addDays(1);
    openDay();
    fillDay(day);
    openBookings();
    tap(u"booking-next-day"_s);
    picture(u"bookings-01-day"_s, allShapes());
    picture(u"bookings-01-day"_s, shapes(), 1.5);
    tap(u"booking-view-week"_s);
    picture(u"bookings-02-week"_s, allShapes());
    picture(u"bookings-02-week"_s, shapes(), 1.5);
    tap(u"booking-view-list"_s);
    picture(u"bookings-03-list"_s, allShapes());
    picture(u"bookings-03-list"_s, shapes(), 1.5);
}

TEST_F(SalonWalk, TheGuestsOfWhoHasLeftNeedSomebodyElse) {
    openDay();
    bookHere(u"Болд"_s, u"barista"_s, at(today().addDays(1), 9), u"Кофе амтлах цаг"_s);
    const auto& people = *till->bookings().resources();
    const auto barista = std::ranges::find(people, resource(u"barista"_s), &BookingResource::id);
    ASSERT_NE(barista, people.end());
    Json left = *server.cafe().book.find(u"staff"_s, *barista->staffId);
    left["status"] = "terminated";
    server.cafe().book.put(u"staff"_s, *barista->staffId, left);
    waitFor(till->sync().pull().pullOnce());
    openBookings();
    tap(u"booking-next-day"_s);
    const Spot column = spot(u"booking-load-"_s + resource(u"barista"_s));
    ASSERT_TRUE(column);
    EXPECT_TRUE(
        static_cast<PartsControl*>(column.widget)->part(column.part).value.contains(u"Цаг авахгүй"_s));
    picture(u"bookings-28-left"_s, shapes());
}

TEST_F(SalonWalk, AGuestFromThePhoneToTheReceipt) {
    addPrinter();
    openDay();
    openBookings();
    tap(u"booking-new"_s);
    EXPECT_TRUE(shows(u"booking-new-view"_s));
    picture(u"bookings-04-new"_s, allShapes());
    write(u"booking-new-name"_s, u"Болд"_s);
    tap(u"booking-new-service-"_s + product(u"Хурлын өрөө 1 цаг"_s)->id);
    tap(u"booking-new-day-tomorrow"_s);
    EXPECT_FALSE(static_cast<Control*>(spot(u"booking-confirm"_s).widget)->canAct());
    tap(u"booking-new-slot-1530"_s);
    tap(u"booking-new-slot-later"_s);
    tap(u"booking-deposit-cash"_s);
    picture(u"bookings-05-filled"_s, allShapes());
    picture(u"bookings-05-filled"_s, shapes(), 1.5);
    tap(u"booking-confirm"_s);
    until([&] { return shows(u"booking-board"_s); });
    const QDate day = today().addDays(1);
    const auto booked = book().between(day, day);
    ASSERT_EQ(booked.size(), 1u);
    EXPECT_EQ(booked.front().startsAt, at(day, 15, 45));
    EXPECT_EQ(booked.front().deposit, Tugriks(8000));

    tap(u"booking-next-day"_s);
    tap(u"booking-block-"_s + booked.front().id);
    picture(u"bookings-06-sheet"_s, allShapes());
    tap(u"booking-move-arrived"_s);
    tap(u"booking-block-"_s + booked.front().id);
    tap(u"booking-pay"_s);
    EXPECT_TRUE(shows(u"booking-visit-view"_s));
    tap(u"visit-add-goods"_s);
    picture(u"bookings-07-pick"_s, shapes());
    write(u"visit-picker-search"_s, u"шилэн аяга"_s);
    key(Qt::Key_Return);
    until([&] { return shows(u"visit-line-1"_s); });
    scan(codeOf(u"Багет"_s));
    ASSERT_TRUE(shows(u"visit-line-2"_s)) << "who takes something along scans it here";
    tap(u"visit-line-remove-2"_s);
    picture(u"bookings-08-visit"_s, allShapes());
    picture(u"bookings-08-visit"_s, shapes(), 1.5);

    // Somebody's goods lie in the register meanwhile.
    add(u"Сүүтэй цай", 1000);
    openPayment();
    picture(u"bookings-09-payment"_s);
    const CustomerSnapshot seen = customerContent(till->host(), now()).snapshot;
    EXPECT_EQ(seen.paid, Tugriks(8000)) << "with the booking";
    EXPECT_EQ(seen.paid + seen.remaining, seen.due);
    type(u"99999"_s);
    key(Qt::Key_Return);
    until([&] { return shows(u"sale-result"_s); });
    settle();
    picture(u"bookings-10-paid"_s);
    tap(u"sale-next"_s);
    until([&] { return order()->lines.size() == 1; });
    EXPECT_EQ(order()->lines.front().product.name, u"Сүүтэй цай");
    EXPECT_TRUE(shows(u"booking-board"_s));
    const auto served = book().between(day, day);
    EXPECT_EQ(served.front().state, AppointmentState::done);
    EXPECT_TRUE(served.front().orderId);
}

TEST_F(SalonWalk, TheArrowsChooseWhatAGuestGets) {
    openDay();
    openBookings();
    const QString id = bookHere(u"Болд"_s, u"workshop"_s, at(today().addDays(1), 9), u"Хурлын өрөө 1 цаг"_s);
    EXPECT_FALSE(book().move(id, AppointmentState::arrived));
    till->bookings().panel().set(VisitTarget{id});
    settle();
    tap(u"visit-add-goods"_s);
    write(u"visit-picker-search"_s, u"аяга"_s);
    const QString second = static_cast<PartsControl*>(spot(u"visit-picker-list"_s).widget)->part(1).key;
    key(Qt::Key_Down);
    key(Qt::Key_Down);
    key(Qt::Key_Return);
    until([&] { return shows(u"visit-line-1"_s); });
    EXPECT_EQ(u"visit-pick-"_s + book().visitLines(*book().find(id)).back().productId, second);
}

// Somebody takes out what stands before it while the menu is open.
TEST_F(SalonWalk, WhoServesIsChosenForTheServiceThatWasSeen) {
    openDay();
    openBookings();
    const QString id = bookHere(u"Болд"_s, u"barista"_s, at(today().addDays(1), 9), u"Кофе амтлах цаг"_s);
    EXPECT_FALSE(book().move(id, AppointmentState::arrived));
    const auto service = [this](const char16_t* name) {
        return VisitLine{product(QString::fromUtf16(name))->id, 1, resource(u"barista"_s)};
    };
    const VisitLine first = service(u"Кофе амтлах цаг"), seen = service(u"Латте арт сургалт"),
                    last = service(u"Бялуу чимэглэх сургалт");
    book().setVisitLines(id, {first, seen, last});
    till->bookings().panel().set(VisitTarget{id});
    settle();
    tap(u"visit-who-1"_s);
    book().setVisitLines(id, {seen, last});
    tap(u"visit-who-1-"_s + resource(u"manager"_s));
    const VisitLines lines = book().visitLines(*book().find(id));
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[0].resourceId, resource(u"manager"_s));
    EXPECT_EQ(lines[1].resourceId, last.resourceId);
}

TEST_F(SalonWalk, NothingIsAddedToWhatWasPaidMeanwhile) {
    openDay();
    openBookings();
    const QString id = bookHere(u"Болд"_s, u"barista"_s, at(today().addDays(1), 9), u"Кофе амтлах цаг"_s);
    EXPECT_FALSE(book().move(id, AppointmentState::arrived));
    till->bookings().panel().set(VisitTarget{id});
    settle();
    tap(u"visit-add-goods"_s);
    storePayingSale(till->database(), id, u"sale"_s);
    settle();
    tap(u"visit-picker-list"_s);
    EXPECT_EQ(readPayingSale(till->database(), id), u"sale") << "or they would pay again";
}

TEST_F(SalonWalk, NothingChangesABookingThatIsOnItsWay) {
    openDay();
    openBookings();
    tap(u"booking-new"_s);
    write(u"booking-new-name"_s, u"Болд"_s);
    tap(u"booking-new-service-"_s + product(u"Хурлын өрөө 1 цаг"_s)->id);
    tap(u"booking-new-day-tomorrow"_s);
    tap(u"booking-new-slot-1530"_s);
    tap(u"booking-deposit-cash"_s);
    write(u"booking-sum-deposit"_s, u"50000"_s);
    EXPECT_FALSE(static_cast<Control*>(spot(u"booking-confirm"_s).widget)->canAct()) << "more than the price";
    picture(u"bookings-16-too-much"_s, shapes());
    write(u"booking-sum-deposit"_s, QString());
    static_cast<QLineEdit*>(focus())->clear();
    write(u"booking-sum-deposit"_s, u"9000"_s);
    const auto press = [&](const QString& key) {
        const Spot found = spot(key);
        QTest::mouseClick(found.widget, Qt::LeftButton, {}, found.box().center());
    };
    press(u"booking-confirm"_s);
    ASSERT_FALSE(book().onTheirWay()->isEmpty());
    for (const QString& key : {u"booking-cancel"_s, u"booking-new-slot-0900"_s, u"booking-deposit-none"_s})
        press(key);
    EXPECT_TRUE(std::holds_alternative<AppointmentDraft>(*till->bookings().panel()));
    until([&] { return shows(u"booking-board"_s); });
    const QDate day = today().addDays(1);
    ASSERT_EQ(book().between(day, day).size(), 1u);
    EXPECT_EQ(book().between(day, day).front().startsAt, at(day, 15, 30));
    EXPECT_EQ(book().between(day, day).front().deposit, Tugriks(9000));

    // Locked meanwhile: the guest is booked, and isn't offered once more.
    tap(u"booking-new"_s);
    write(u"booking-new-name"_s, u"Сараа"_s);
    tap(u"booking-new-service-"_s + product(u"Хурлын өрөө 1 цаг"_s)->id);
    tap(u"booking-new-day-tomorrow"_s);
    tap(u"booking-new-slot-0900"_s);
    press(u"booking-confirm"_s);
    till->lock();
    until([&] { return book().onTheirWay()->isEmpty(); });
    EXPECT_TRUE(std::holds_alternative<std::monostate>(*till->bookings().panel()));
    ASSERT_EQ(book().between(day, day).size(), 2u);
    EXPECT_EQ(book().between(day, day).front().deposit, Tugriks()) << "nobody said that it was paid";
}

// The guest rings to come at another hour; who sits in the chair books the next time.
TEST_F(SalonWalk, NobodyIsTypedInAnew) {
    openDay();
    openBookings();
    const QDate day = today().addDays(1);
    const QString old = bookHere(u"Болд"_s, u"workshop"_s, at(day, 9), u"Хурлын өрөө 1 цаг"_s, 5000);
    tap(u"booking-next-day"_s);
    tap(u"booking-block-"_s + old);
    picture(u"bookings-24-again"_s, shapes());
    EXPECT_EQ(static_cast<Label*>(spot(u"window-title"_s).widget)->text(), u"Болд");
    tap(u"booking-again"_s);
    until([&] { return shows(u"booking-new-view"_s); });
    tap(u"booking-new-slot-1500"_s);
    picture(u"bookings-25-other-hour"_s, shapes());
    tap(u"booking-confirm"_s);
    until([&] { return shows(u"booking-board"_s); });
    EXPECT_EQ(book().find(old)->state, AppointmentState::cancelled);
    const Appointment moved = book().between(day, day).back();
    EXPECT_EQ(moved.customerName, u"Болд");
    EXPECT_EQ(moved.startsAt, at(day, 15));
    EXPECT_EQ(moved.deposit, Tugriks(5000));

    const QString id = moved.id;
    EXPECT_FALSE(book().move(id, AppointmentState::arrived));
    till->bookings().panel().set(VisitTarget{id});
    settle();
    tap(u"visit-rebook"_s);
    tap(u"booking-cancel"_s);
    EXPECT_TRUE(shows(u"booking-visit-view"_s)) << "the visit isn't paid yet";
}

// While somebody asks whether they get their deposit back.
TEST_F(SalonWalk, WhoPaysAtAnotherDeskIsNotGivenUpHere) {
    openDay();
    openBookings();
    const QString id =
        bookHere(u"Болд"_s, u"workshop"_s, at(today().addDays(1), 9), u"Хурлын өрөө 1 цаг"_s, 8000);
    until([&] { return till->sync().summary()->pending == 0; });
    tap(u"booking-next-day"_s);
    tap(u"booking-block-"_s + id);
    tap(u"booking-move-cancelled"_s);
    const size_t moves = till->drawer().state()->moves.size();
    Json paid = *server.cafe().book.find(u"appointment"_s, id);
    paid["order_id"] = newUuidV7();
    server.cafe().book.put(u"appointment"_s, id, paid);
    waitFor(till->sync().pull().pullOnce());
    tap(u"booking-deposit-back"_s);
    picture(u"bookings-29-paid-elsewhere"_s, shapes());
    EXPECT_EQ(till->drawer().state()->moves.size(), moves);
    EXPECT_EQ(book().find(id)->state, AppointmentState::done);
    EXPECT_FALSE(static_cast<Control*>(spot(u"booking-move-cancelled"_s).widget)->canAct());
}

// Half an hour after they were taken for missing.
TEST_F(SalonWalk, ALateGuestTakesTheirDepositAlong) {
    openDay();
    openBookings();
    const QDate day = today().addDays(1);
    const QString missed = bookHere(u"Болд"_s, u"workshop"_s, at(day, 9), u"Хурлын өрөө 1 цаг"_s, 8000);
    tap(u"booking-next-day"_s);
    tap(u"booking-block-"_s + missed);
    tap(u"booking-move-no_show"_s);
    tap(u"booking-deposit-keep"_s);
    const size_t moves = till->drawer().state()->moves.size();
    for (const bool counts : {false, true}) {
        tap(u"booking-block-"_s + missed);
        tap(u"booking-again"_s);
        until([&] { return shows(u"booking-left"_s); });
        picture(u"bookings-26-late"_s, shapes());
        tap(counts ? u"booking-left-counts"_s : u"booking-left-stays"_s);
        until([&] { return shows(u"booking-new-view"_s); });
        EXPECT_EQ(std::get<AppointmentDraft>(*till->bookings().panel()).isPaidAhead, counts);
        if (!counts) tap(u"booking-cancel"_s);
    }
    tap(u"booking-new-slot-1500"_s);
    picture(u"bookings-27-late-hour"_s, shapes());
    tap(u"booking-confirm"_s);
    until([&] { return shows(u"booking-board"_s); });
    EXPECT_EQ(book().between(day, day).back().deposit, Tugriks(8000));
    ASSERT_EQ(till->drawer().state()->moves.size(), moves + 1);
    EXPECT_EQ(till->drawer().state()->moves.back().cash(), Tugriks()) << "it was paid once";
    EXPECT_EQ(static_cast<Label*>(spot(u"booking-total-deposits"_s).widget)->text(), u"8 000 ₮");
    tap(u"booking-block-"_s + missed);
    tap(u"booking-again"_s);
    until([&] { return shows(u"booking-new-view"_s); });
    EXPECT_FALSE(std::get<AppointmentDraft>(*till->bookings().panel()).isPaidAhead) << "nor counted twice";

    // Nothing is chosen yet that could be lost.
    key(Qt::Key_Escape);
    EXPECT_TRUE(shows(u"booking-board"_s));
}

TEST_F(SalonWalk, TheBillIsWhatTheGuestWasTold) {
    openDay();
    openBookings();
    const QString id =
        bookHere(u"Болд"_s, u"workshop"_s, at(today().addDays(1), 9), u"Хурлын өрөө 1 цаг"_s, 8000);
    EXPECT_FALSE(book().move(id, AppointmentState::arrived));
    until([&] {
        till->sync().push().start();
        return till->sync().summary()->pending == 0;
    });
    const QString service = product(u"Хурлын өрөө 1 цаг"_s)->id;
    Json dearer = *server.cafe().book.find(u"product"_s, service);
    dearer["price_amount"] = 50'000;
    server.cafe().book.put(u"product"_s, service, dearer);
    waitFor(till->sync().pull().pullOnce());
    ASSERT_EQ(product(u"Хурлын өрөө 1 цаг"_s)->price, Tugriks(50'000));
    till->bookings().panel().set(VisitTarget{id});
    settle();
    EXPECT_EQ(static_cast<Label*>(spot(u"visit-sum-due"_s).widget)->text(), u"32 000 ₮");
}

TEST_F(SalonWalk, TheDaysPassUnderAFingerThatStays) {
    openDay();
    openBookings();
    const auto place = [this] {
        return spot(u"booking-next-day"_s).widget->mapTo(window.get(), QPoint()).x();
    };
    const int first = place();
    for (int day = 0; day < 30; ++day) {
        tap(u"booking-next-day"_s);
        EXPECT_EQ(place(), first) << day;
    }
}

TEST_F(SalonWalk, WhatASalonMakesTakesTime) {
    const QString branch = till->host().answer(CurrentBranchQuery{})->id;
    Json salon = *server.cafe().book.find(u"branch"_s, branch);
    salon["sales_channels"] = {"booking"};
    server.cafe().book.put(u"branch"_s, branch, salon);
    // The first may join one that began before.
    waitFor(till->sync().pull().pullOnce());
    waitFor(till->sync().pull().pullOnce());
    tap(u"menu-catalog"_s);
    tap(u"catalog-card-items"_s);
    tap(u"items-new"_s);
    EXPECT_TRUE(shows(u"item-duration"_s));
}

// A new shop sells at the counter, too, and begins with what it does.
TEST_F(SalonWalk, TheSecondServiceIsOneToo) {
    const auto kindOfNext = [this] {
        tap(u"menu-catalog"_s);
        tap(u"catalog-card-items"_s);
        tap(u"items-new"_s);
        const bool isService = shows(u"item-duration"_s);
        key(Qt::Key_Escape);
        return isService ? ItemKind::service : ItemKind::good;
    };
    const auto giveUp = [this](bool services) {
        const ProductList products = *till->host().answer(CatalogProductsQuery{});
        for (const Product& each : products) {
            if ((each.kind == ItemKind::service) != services) continue;
            Json product = *server.cafe().book.find(u"product"_s, each.id);
            product["active"] = false;
            server.cafe().book.put(u"product"_s, each.id, product);
        }
        waitFor(till->sync().pull().pullOnce());
    };
    EXPECT_EQ(kindOfNext(), ItemKind::good);
    giveUp(false);
    EXPECT_EQ(kindOfNext(), ItemKind::service);
    giveUp(true);
    EXPECT_EQ(kindOfNext(), ItemKind::good) << "what a shop tried first and took out says nothing";
}

TEST_F(SalonWalk, WhoIsTakenOnWithoutAPinStandsInTheCalendar) {
    tap(u"menu-customers"_s);
    tap(u"customers-card-staff"_s);
    tap(u"staff-new"_s);
    tap(u"staff-can-sign-in"_s);
    write(u"staff-name"_s, u"Сараа"_s);
    tap(u"record-save"_s);
    until([&] { return till->bookings().resources()->back().name == u"Сараа"; });
    EXPECT_TRUE(till->bookings().resources()->back().active);

    tap(u"staff-new"_s);
    tap(u"staff-can-sign-in"_s);
    EXPECT_TRUE(shows(u"staff-color-0E7490"_s));
    tap(u"staff-can-sign-in"_s);
    EXPECT_FALSE(shows(u"staff-color-0E7490"_s)) << "a finger that slipped asks for no column";
    tap(u"staff-bookable"_s);
    tap(u"staff-can-sign-in"_s);
    tap(u"staff-can-sign-in"_s);
    EXPECT_TRUE(shows(u"staff-color-0E7490"_s)) << "nor takes it one away that was asked for";
}

TEST_F(SalonWalk, AFingerBesideHalfAnHourMeansIt) {
    openDay();
    openBookings();
    const QDate day = today().addDays(1);
    const QString id = bookHere(u"Болд"_s, u"workshop"_s, at(day, 11), u"Хурлын өрөө 1 цаг"_s);
    Json half = *server.cafe().book.find(u"appointment"_s, id);
    half["ends_at"] = isoText(at(day, 11, 15));
    server.cafe().book.put(u"appointment"_s, id, half);
    waitFor(till->sync().pull().pullOnce());
    tap(u"booking-next-day"_s);
    const Spot block = spot(u"booking-block-"_s + id);
    QTest::mouseClick(block.widget, Qt::LeftButton, {},
                      block.box().center() + QPoint(0, block.box().height() / 2 + 3));
    until([&] { return shows(u"booking-sheet"_s); });
}

TEST_F(SalonWalk, WhoseDepositAnotherTillGaveBackPaysItAgain) {
    addPrinter();
    openDay();
    openBookings();
    const QString id =
        bookHere(u"Болд"_s, u"workshop"_s, at(today().addDays(1), 9), u"Хурлын өрөө 1 цаг"_s, 5000);
    Json cancelled = *server.cafe().book.find(u"appointment"_s, id);
    cancelled["state"] = "cancelled";
    server.cafe().book.put(u"appointment"_s, id, cancelled);
    EXPECT_FALSE(book().move(id, AppointmentState::arrived));
    until([&] {
        till->sync().push().start();
        return till->sync().summary()->pending == 0;
    });
    waitFor(till->sync().pull().pullOnce());
    ASSERT_EQ(book().deposits().doubtOf(*book().find(id)), DepositDoubt::closedElsewhere);
    till->bookings().panel().set(VisitTarget{id});
    settle();
    tap(u"visit-pay"_s);
    until([&] { return shows(u"visit-deposit"_s); });
    picture(u"bookings-21-deposit-back"_s, shapes());
    tap(u"visit-deposit-again"_s);
    until([&] { return shows(u"confirm-shop"_s) || shows(u"sell-payment-dialog"_s); });
    if (shows(u"confirm-shop"_s)) key(Qt::Key_Return);
    until([&] { return shows(u"sell-payment-dialog"_s); });
    EXPECT_EQ(book().deposits().doubtOf(*book().find(id)), DepositDoubt::none);
}

// The question stands on the screen while another desk greets them.
TEST_F(SalonWalk, NobodyWhoHasComeMeanwhileIsGivenUp) {
    openDay();
    openBookings();
    const QString id =
        bookHere(u"Болд"_s, u"workshop"_s, at(today().addDays(1), 9), u"Хурлын өрөө 1 цаг"_s, 5000);
    tap(u"booking-next-day"_s);
    tap(u"booking-block-"_s + id);
    tap(u"booking-move-cancelled"_s);
    Json arrived = *server.cafe().book.find(u"appointment"_s, id);
    arrived["state"] = "arrived";
    server.cafe().book.put(u"appointment"_s, id, arrived);
    waitFor(till->sync().pull().pullOnce());
    ASSERT_EQ(book().find(id)->state, AppointmentState::arrived);
    tap(u"booking-deposit-back"_s);
    EXPECT_EQ(book().find(id)->state, AppointmentState::arrived);
    EXPECT_EQ(book().deposits().doubtOf(*book().find(id)), DepositDoubt::none) << "nothing was given back";
}

TEST_F(SalonWalk, ADepositThatWentTwiceStandsWithTheGuestsNumber) {
    openDay();
    openBookings();
    const QString id =
        bookHere(u"Болд"_s, u"workshop"_s, at(today().addDays(1), 9), u"Хурлын өрөө 1 цаг"_s, 5000);
    // The other till has served them meanwhile.
    Json served = *server.cafe().book.find(u"appointment"_s, id);
    served["state"] = "done";
    server.cafe().book.put(u"appointment"_s, id, served);
    EXPECT_FALSE(book().move(id, AppointmentState::cancelled, DepositEnd::givenBack));
    until([&] {
        till->sync().push().start();
        return till->sync().summary()->pending == 0;
    });
    waitFor(till->sync().pull().pullOnce());
    settle();
    EXPECT_TRUE(shows(u"booking-refused-0"_s));
    EXPECT_EQ(till->sync().summary()->refused, 0);
    picture(u"bookings-22-went-twice"_s, allShapes());
    tap(u"booking-refused-settle-0"_s);
    picture(u"bookings-23-taken-again"_s, shapes());
    tap(u"booking-doubt-paid"_s);
    until([&] { return !shows(u"booking-refused-0"_s); });
    EXPECT_EQ(till->drawer().state()->moves.back().amount, Tugriks(5000));
}

TEST_F(SalonWalk, WhoHasLostTheirHourStaysOnTheScreen) {
    openDay();
    openBookings();
    const QDate day = today().addDays(1);
    const QString url = server.url();
    server.stop();
    bookHere(u"Болд"_s, u"workshop"_s, at(day, 9), u"Хурлын өрөө 1 цаг"_s, 5000);
    const QString called = bookHere(u"Туяа"_s, u"workshop"_s, at(day, 14), u"Хурлын өрөө 1 цаг"_s);
    const QString here = bookHere(u"Сараа"_s, u"workshop"_s, at(day, 11), u"Хурлын өрөө 1 цаг"_s, 5000);
    EXPECT_FALSE(book().move(here, AppointmentState::arrived));
    till->bookings().panel().set(VisitTarget{here});
    settle();
    server.judge(u"appointment.book"_s, u"rejected"_s, u"booking.slot_taken"_s, 3);
    server.start(quint16(QUrl(url).port()));
    until([&] {
        till->sync().push().start();
        return till->sync().summary()->pending == 0;
    });
    settle();
    // The one in the chair pays; the other one is called.
    EXPECT_TRUE(static_cast<Control*>(spot(u"visit-pay"_s).widget)->canAct());
    picture(u"bookings-17-in-the-chair"_s, shapes());
    tap(u"visit-back"_s);
    picture(u"bookings-18-lost"_s, allShapes());
    EXPECT_TRUE(shows(u"booking-refused-0"_s));
    tap(u"booking-refused-settle-1"_s);
    tap(u"booking-refused-end"_s);
    until([&] { return !shows(u"booking-refused-1"_s); });
    EXPECT_FALSE(book().findRefused(called));
    tap(u"sync-status"_s);
    const QString lost = book().refused()->front().operationId;
    until([&] { return shows(u"sync-settle-"_s + lost); });
    EXPECT_FALSE(shows(u"sync-aside-"_s + lost));
    picture(u"bookings-19-details"_s, shapes());
    tap(u"sync-settle-"_s + lost);
    picture(u"bookings-20-settle"_s, shapes());
    tap(u"booking-refused-again"_s);
    until([&] { return shows(u"booking-new-view"_s) && !shows(u"sync-details"_s); });
    tap(u"booking-new-day-tomorrow"_s);
    tap(u"booking-new-slot-1300"_s);
    tap(u"booking-confirm"_s);
    until([&] { return shows(u"booking-board"_s); });
    EXPECT_TRUE(book().refused()->empty());
    EXPECT_EQ(till->sync().summary()->refused, 0);
}

TEST_F(SalonWalk, GuestsStayInTheCalendarWhenNobodyTakesAppointmentsAnyMore) {
    openDay();
    openBookings();
    const QDate day = today().addDays(1);
    const QString id = bookHere(u"Болд"_s, u"workshop"_s, at(day, 9), u"Хурлын өрөө 1 цаг"_s);
    for (BookingResource each : std::vector(*till->bookings().resources())) {
        each.active = false;
        EXPECT_FALSE(till->bookings().saveResource(each));
    }
    tap(u"booking-next-day"_s);
    EXPECT_TRUE(shows(u"booking-block-"_s + id));
    tap(u"booking-view-week"_s);
    EXPECT_TRUE(shows(u"booking-block-"_s + id));
    EXPECT_FALSE(book().move(id, AppointmentState::cancelled));
    settle();
    EXPECT_FALSE(shows(u"booking-block-"_s + id));
}

TEST_F(SalonWalk, OnlyWhoSellsGivesADepositBack) {
    openDay();
    const QString url = server.url();
    server.stop();
    const QString id =
        bookHere(u"Болд"_s, u"workshop"_s, at(today().addDays(1), 9), u"Хурлын өрөө 1 цаг"_s, 5000);
    server.judge(u"appointment.book"_s, u"rejected"_s, u"booking.slot_taken"_s);
    server.start(quint16(QUrl(url).port()));
    until([&] {
        till->sync().push().start();
        return !book().refused()->empty();
    });
    for (const auto& [person, pin, sells] :
         {std::tuple(u"staff-storekeeper"_s, u"3333"_s, false), {u"staff-cashier"_s, u"4444"_s, true}}) {
        till->lock();
        PinSignIn& signIn = till->access().pinSignIn();
        signIn.choosePinPerson(shop::sampleId(person));
        signIn.setPinDigits(pin);
        run(signIn.submitPinSignIn());
        settle();
        tap(u"sync-status"_s);
        until([&] { return shows(u"sync-settle-"_s + id); });
        EXPECT_EQ(static_cast<Control*>(spot(u"sync-settle-"_s + id).widget)->canAct(), sells);
        key(Qt::Key_Escape);
    }
}

// His access may end while the tax service takes its time.
TEST_F(SalonWalk, AVisitsPaymentLeavesTheRegistersOrderAlone) {
    addPrinter();
    openDay();
    const QDate day = today().addDays(1);
    const QString id = bookHere(u"Болд"_s, u"barista"_s, at(day, 9), u"Кофе амтлах цаг"_s);
    EXPECT_FALSE(book().move(id, AppointmentState::arrived));
    const Product bread = *product(u"Багет"_s);
    VisitLines lines = book().visitLines(*book().find(id));
    addToVisit(lines, bread, {}, {});
    book().setVisitLines(id, lines);
    openBookings();
    add(u"Багет", 2000);
    editOrder(order(), [](SaleOrder& order) { order.discount = BasisPoints(500); });
    const SaleOrder before = *order();
    tap(u"booking-next-day"_s);
    tap(u"booking-block-"_s + id);
    tap(u"booking-pay"_s);
    openPayment();
    taxService.http().fail(u"/rest/receipt"_s, shop::Fault::late(300ms));
    type(u"99999"_s);
    key(Qt::Key_Return);
    until([&] { return shows(u"sale-keeping"_s); });
    till->lock();
    until([&] { return !*till->host().answer(OrderBeingPaidQuery{}); });
    settle();
    EXPECT_EQ(SaleHistory(till->database()).count(), 1);
    EXPECT_EQ(order()->lines, before.lines);
    EXPECT_EQ(order()->discount, before.discount);
    EXPECT_TRUE(till->host().answer(HeldOrdersQuery{})->empty());
}

// The till may lock itself while the tax service takes its time.
TEST_F(SalonWalk, WhoeverComesNextHearsWhatIsLeftOfADeposit) {
    addPrinter();
    openDay();
    const QString id =
        bookHere(u"Болд"_s, u"workshop"_s, at(today().addDays(1), 9), u"Хурлын өрөө 1 цаг"_s, 40'000);
    EXPECT_FALSE(book().move(id, AppointmentState::arrived));
    book().setVisitLines(id, {{product(u"Багет"_s)->id}});
    openBookings();
    till->bookings().panel().set(VisitTarget{id});
    settle();
    taxService.http().fail(u"/rest/receipt"_s, shop::Fault::late(300ms));
    tap(u"visit-pay"_s);
    until([&] { return shows(u"confirm-shop"_s) || shows(u"sale-keeping"_s); });
    if (shows(u"confirm-shop"_s)) key(Qt::Key_Return);
    until([&] { return shows(u"sale-keeping"_s); });
    till->lock();
    until([&] { return !*till->host().answer(OrderBeingPaidQuery{}); });
    signIn();
    until([&] { return shows(u"sale-result"_s); });
    const auto& notices = *layerOf(window->findChild<Stage*>()).notices();
    EXPECT_TRUE(std::ranges::count(notices, u"visit-deposit-rest"_s, &Notice::key));
}

TEST_F(SalonWalk, ATillThatDiedKnowsHowTheRestOfADepositGoesBack) {
    addPrinter();
    openDay();
    const QString id = bookHere(u"Болд"_s, u"workshop"_s, at(today().addDays(1), 9), u"Хурлын өрөө 1 цаг"_s,
                                40'000, DepositMethod::transfer);
    EXPECT_FALSE(book().move(id, AppointmentState::arrived));
    book().setVisitLines(id, {{product(u"Багет"_s)->id}});
    openBookings();
    till->bookings().panel().set(VisitTarget{id});
    settle();
    tap(u"visit-pay"_s);
    until([&] { return shows(u"visit-rest-sent"_s); });
    tap(u"visit-rest-sent"_s);
    until([&] { return shows(u"confirm-shop"_s) || shows(u"sale-result"_s); });
    if (shows(u"confirm-shop"_s)) key(Qt::Key_Return);
    until([&] { return shows(u"sale-result"_s); });
    restart();
    const auto& notices = *layerOf(window->findChild<Stage*>()).notices();
    const auto rest = std::ranges::find(notices, u"visit-deposit-rest"_s, &Notice::key);
    ASSERT_NE(rest, notices.end());
    EXPECT_TRUE(rest->text.contains(u"шилжүүлгээр"_s)) << rest->text.toStdString();
}

TEST_F(SalonWalk, WhatIsLeftOfADepositGoesBackTheWayItCame) {
    addPrinter();
    openDay();
    openBookings();
    int hour = 9;
    for (const auto& [method, way, cash] : {std::tuple(DepositMethod::cash, u""_s, true),
                                            {DepositMethod::card, u"visit-rest-back"_s, true},
                                            {DepositMethod::card, u"visit-rest-sent"_s, false},
                                            {DepositMethod::transfer, u"visit-rest-sent"_s, false}}) {
        const QString id = bookHere(u"Болд"_s + QString::number(hour), u"workshop"_s,
                                    at(today().addDays(1), hour), u"Хурлын өрөө 1 цаг"_s, 40'000, method);
        hour += 2;
        EXPECT_FALSE(book().move(id, AppointmentState::arrived));
        const Product bread = *product(u"Багет"_s);
        book().setVisitLines(id, {{bread.id}});
        till->bookings().panel().set(VisitTarget{id});
        settle();
        tap(u"visit-pay"_s);
        if (!way.isEmpty()) {
            until([&] { return shows(way); });
            tap(way);
        }
        until([&] { return shows(u"confirm-shop"_s) || shows(u"sale-result"_s); });
        if (shows(u"confirm-shop"_s)) key(Qt::Key_Return);
        until([&] { return shows(u"sale-result"_s); });
        tap(u"sale-next"_s);
        until([&] { return shows(u"booking-board"_s); });
        EXPECT_EQ(till->drawer().state()->moves.back().cash(),
                  cash ? bread.price - Tugriks(40'000) : Tugriks())
            << hour;
    }
}

TEST_F(SalonWalk, WhoChangedTheHourWasNotHereAtTheOldOne) {
    openDay();
    openBookings();
    const Product& service = *product(u"Кофе амтлах цаг"_s);
    BookingRequest request{.resourceId = resource(u"barista"_s),
                           .customerName = u"А. Сарангэрэл"_s,
                           .customerId = shop::sampleId(u"member-1"_s),
                           .startsAt = at(today().addDays(1), 9),
                           .services = {{service.id, int(*service.durationMinutes)}}};
    QStringList ids;
    for (const int hour : {9, 13, 16}) {
        request.id = newUuidV7();
        request.startsAt = at(today().addDays(1), hour);
        if (hour == 13) request.moves = ids.front();
        EXPECT_FALSE(waitFor(book().book(request)));
        request.moves.clear();
        ids << request.id;
    }
    for (const QString& id : ids.mid(1))
        EXPECT_FALSE(book().move(id, AppointmentState::arrived));
    until([&] {
        till->sync().push().start();
        return till->sync().summary()->pending == 0;
    });
    till->bookings().panel().set(VisitTarget{ids[2]});
    until([&] { return shows(u"visit-history-"_s + ids[1]); });
    EXPECT_FALSE(shows(u"visit-history-"_s + ids[0]));
}

// The page goes with whoever took the card.
TEST_F(SalonWalk, MoneyThatWasGivenForAVisitIsNotTakenAgain) {
    addPrinter();
    openDay();
    const QDate day = today().addDays(1);
    std::vector<QString> ids;
    for (const QString& guest : {u"Болд"_s, u"Сараа"_s}) {
        ids.push_back(bookHere(guest, u"barista"_s, at(day, 9 + 2 * int(ids.size())), u"Кофе амтлах цаг"_s));
        EXPECT_FALSE(book().move(ids.back(), AppointmentState::arrived));
    }
    const auto startPaying = [&](const QString& id) {
        openBookings();
        till->bookings().panel().set({});
        settle();
        if (spot(u"booking-next-day"_s) && !shows(u"booking-block-"_s + id)) tap(u"booking-next-day"_s);
        tap(u"booking-block-"_s + id);
        tap(u"booking-pay"_s);
        openPayment();
    };
    taxService.http().fail(u"/rest/receipt"_s,
                           shop::Fault::answer({400, R"({"status":"ERROR","message":"no"})"}));
    startPaying(ids[0]);
    key(Qt::Key_F2);
    key(Qt::Key_Return);
    until([&] { return shows(u"pay-unkept-close"_s); });
    tap(u"pay-unkept-close"_s);
    till->lock();
    settle();
    signIn();
    settle();
    startPaying(ids[1]);
    EXPECT_FALSE(till->host().answer(LastSaleState{})->payment->canConfirm);
    key(Qt::Key_Escape);
    until([&] { return !*till->host().answer(OrderBeingPaidQuery{}); });
    till->lock();
    settle();
    signIn();
    settle();
    startPaying(ids[0]);
    EXPECT_TRUE(till->host().answer(LastSaleState{})->payment->canConfirm);
    key(Qt::Key_Escape);
    until([&] { return !*till->host().answer(OrderBeingPaidQuery{}); });

    // The guest has had enough of it.
    till->bookings().panel().set({});
    settle();
    if (spot(u"booking-next-day"_s) && !shows(u"booking-block-"_s + ids[0])) tap(u"booking-next-day"_s);
    tap(u"booking-block-"_s + ids[0]);
    tap(u"booking-move-cancelled"_s);
    tap(u"booking-confirm-yes"_s);
    const auto& notices = *layerOf(window->findChild<Stage*>()).notices();
    ASSERT_FALSE(notices.empty());
    EXPECT_TRUE(notices.back().text.contains(u"буцааж өгнө үү"_s)) << notices.back().text.toStdString();
    EXPECT_TRUE(till->host().answer(VisitMoneyQuery{{}, ids[0]}).given.empty());
}

// The power may fail at any time: what counts is what stands in the file.
TEST_F(SalonWalk, MoneyForAVisitIsWrittenDownUntilItsSaleIs) {
    addPrinter();
    openDay();
    const QDate day = today().addDays(1);
    const QString id = bookHere(u"Болд"_s, u"barista"_s, at(day, 11), u"Кофе амтлах цаг"_s);
    EXPECT_FALSE(book().move(id, AppointmentState::arrived));
    const auto given = [&] { return till->host().answer(VisitMoneyQuery{{}, id}).given; };
    openBookings();
    till->bookings().panel().set(VisitTarget{id});
    settle();
    openPayment();
    taxService.http().fail(u"/rest/receipt"_s, shop::Fault::late(300ms));
    key(Qt::Key_F2);
    QTest::keyClick(focus(), Qt::Key_Return);
    until([&] { return !taxService.http().requestsTo(u"/rest/receipt"_s).empty(); });
    EXPECT_EQ(given().size(), 1u);
    until([&] { return shows(u"sale-result"_s); });
    EXPECT_TRUE(given().empty());
}

TEST_F(SalonWalk, MoneyByPhoneForAVisitThatWasPaidElsewhereGoesBack) {
    addPrinter();
    openDay();
    const QString id = bookHere(u"Болд"_s, u"barista"_s, at(today().addDays(1), 11), u"Кофе амтлах цаг"_s);
    EXPECT_FALSE(book().move(id, AppointmentState::arrived));
    openBookings();
    till->bookings().panel().set(VisitTarget{id});
    settle();
    openPayment();
    taxService.http().fail(u"/rest/receipt"_s,
                           shop::Fault::answer({400, R"({"status":"ERROR","message":"no"})"}));
    tap(u"payment-full-"_s + tender(PaymentKind::qpay, {}).methodId);
    key(Qt::Key_Return);
    until([&] { return shows(u"payment-request-yes"_s); });
    tap(u"payment-request-yes"_s);
    until([&] { return shows(u"pay-unkept-close"_s); });
    tap(u"pay-unkept-close"_s);
    settle();
    EXPECT_FALSE(shows(u"refunds-status"_s));

    until([&] {
        till->sync().pull().start();
        return till->database().find<MirrorAppointmentRow>(id).has_value();
    });
    till->database().run("UPDATE mirror_appointments SET order_id = 'elsewhere' WHERE id = ?", id);
    until([&] { return shows(u"refunds-status"_s); });
    tap(u"refunds-status"_s);
    tap(u"payment-request-yes"_s);
    until([&] { return !shows(u"refunds-status"_s); });
    EXPECT_TRUE(till->host().answer(VisitMoneyQuery{{}, id}).given.empty());
}

/// What becomes of a guest who has booked.
enum class Fate { pays, paysByCard, wantsMore, doesNotCome, cancels };

class SalonsDay : public SalonWalk {
  protected:
    const QDate day = today().addDays(1);
    const Tugriks price{40'000}, glass{15'900}, deposit{8000};
    /// What lies in the drawer, as the receptionist's hands know it.
    Tugriks cash{50'000};

    QString idOf(const QString& name) {
        for (const Appointment& each : book().between(day, day)) {
            if (each.customerName == name) return each.id;
        }
        return {};
    }
    void bookByFinger(const QString& name, const QString& slot, const QString& method) {
        tap(u"booking-new"_s);
        EXPECT_EQ(focus()->parentWidget(), spot(u"booking-new-phone"_s).widget);
        write(u"booking-new-name"_s, name);
        tap(u"booking-new-service-"_s + product(u"Хурлын өрөө 1 цаг"_s)->id);
        tap(u"booking-new-day-tomorrow"_s);
        tap(u"booking-new-slot-"_s + slot);
        tap(u"booking-deposit-"_s + method);
        tap(u"booking-confirm"_s);
        bool lostItsHour = false;
        until([&] {
            lostItsHour |= shows(u"booking-confirm-reason"_s);
            return !idOf(name).isEmpty() && shows(u"booking-board"_s);
        });
        EXPECT_FALSE(lostItsHour) << "to itself, while the draft waited for its answer";
        settle();
        if (method == u"cash") cash += deposit;
    }
    void open(const QString& name) { tap(u"booking-block-"_s + idOf(name)); }

    void serve(const QString& name, Fate fate, bool hasDeposit) {
        open(name);
        tap(u"booking-move-arrived"_s);
        open(name);
        tap(u"booking-pay"_s);
        Tugriks due = price - (hasDeposit ? deposit : Tugriks());
        if (fate == Fate::wantsMore) {
            tap(u"visit-add-goods"_s);
            write(u"visit-picker-search"_s, u"шилэн аяга"_s);
            tap(u"visit-pick-"_s + product(u"Шилэн аяга 250 мл"_s)->id);
            until([&] { return shows(u"visit-line-1"_s); });
            due += glass;
        }
        openPayment();
        EXPECT_EQ(shows(u"sell-total-deposit"_s), hasDeposit);
        const bool isCard = fate == Fate::paysByCard;
        tap(u"payment-full-"_s + tender(isCard ? PaymentKind::card : PaymentKind::cash, {}).methodId);
        tap(u"payment-confirm"_s);
        until([&] { return shows(u"sale-result"_s); });
        settle();
        tap(u"sale-next"_s);
        until([&] { return shows(u"booking-board"_s) && !shows(u"sale-result"_s); });
        settle();
        if (!isCard) cash += due;
    }
    void end(const QString& name, Fate fate) {
        open(name);
        tap(fate == Fate::cancels ? u"booking-move-cancelled"_s : u"booking-move-no_show"_s);
        // Whoever cancels in time gets their money back.
        tap(fate == Fate::cancels ? u"booking-deposit-back"_s : u"booking-deposit-keep"_s);
        if (fate == Fate::cancels) cash -= deposit;
    }
};

TEST_F(SalonsDay, ItEndsWithoutADifference) {
    struct Guest {
        const char16_t* name;
        const char16_t* slot;
        const char16_t* method;
        Fate fate;
    };
    // The last one walks in.
    static constexpr Guest guests[] = {
        {u"Болд", u"0900", u"cash", Fate::pays},       {u"Сараа", u"0900", u"card", Fate::pays},
        {u"Туяа", u"1000", u"none", Fate::paysByCard}, {u"Оюун", u"1000", u"cash", Fate::doesNotCome},
        {u"Ганбат", u"1100", u"cash", Fate::cancels},  {u"Наран", u"1100", u"card", Fate::wantsMore},
        {u"Энхээ", u"1200", u"cash", Fate::wantsMore}, {u"Дорж", u"1200", u"transfer", Fate::paysByCard},
        {u"Цэцэг", u"1300", u"none", Fate::pays},      {u"Бат", u"1300", u"cash", Fate::paysByCard},
        {u"Уянга", u"1400", u"cash", Fate::pays},      {u"Солонго", u"1400", u"none", Fate::pays},
        {u"Мишээл", u"1500", u"none", Fate::pays}};
    addPrinter();
    openDay();
    openBookings();
    for (const Guest& guest : guests)
        bookByFinger(QString::fromUtf16(guest.name), QString::fromUtf16(guest.slot),
                     QString::fromUtf16(guest.method));
    tap(u"booking-next-day"_s);
    for (const Guest& guest : guests) {
        const QString name = QString::fromUtf16(guest.name);
        const bool comes = guest.fate != Fate::doesNotCome && guest.fate != Fate::cancels;
        comes ? serve(name, guest.fate, guest.method != std::u16string_view(u"none")) : end(name, guest.fate);
    }
    picture(u"bookings-11-evening"_s, shapes());
    DrawerModule& drawer = till->drawer();
    DayCloseForm form;
    qint64 left = cash.value;
    for (const qint64 note : banknotes()) {
        form.counts[note] = left / note;
        left %= note;
    }
    const DrawerDayClose close = drawer.closeOf(form);
    EXPECT_EQ(close.expected(), cash);
    EXPECT_EQ(close.counted(), close.expected());
    EXPECT_FALSE(drawer.closeDay(close));
    until([&] {
        till->sync().push().start();
        return till->sync().summary()->pending == 0;
    });
    EXPECT_EQ(till->sync().summary()->refused, 0);
}

TEST_F(SalonWalk, RoomsHoursAndPeople) {
    tap(u"menu-settings"_s);
    tap(u"settings-card-bookingHours"_s);
    picture(u"bookings-12-hours"_s, allShapes());
    tap(u"hours-open-6"_s);
    static_cast<QLineEdit*>(spot(u"hours-closes-0"_s).widget->findChild<QLineEdit*>())->clear();
    write(u"hours-closes-0"_s, u"9:0"_s);
    tap(u"hours-save"_s);
    EXPECT_TRUE(till->bookings().hours()->days[6].isOpen()) << "nothing is stored with a wrong time";
    static_cast<QLineEdit*>(spot(u"hours-closes-0"_s).widget->findChild<QLineEdit*>())->clear();
    write(u"hours-closes-0"_s, u"24:00"_s);
    tap(u"hours-save"_s);
    tap(u"hours-closes-1"_s);
    tap(u"hours-closes-1"_s);
    type(u"20:00"_s);
    tap(u"hours-save"_s);
    EXPECT_EQ(till->bookings().hours()->days[1].closes, 20 * 60) << "however often it was pressed";
    EXPECT_EQ(till->bookings().hours()->days[0].closes, 24 * 60);
    EXPECT_FALSE(till->bookings().hours()->days[6].isOpen());

    tap(u"breadcrumb-settings"_s);
    tap(u"settings-card-bookingResources"_s);
    picture(u"bookings-13-rooms"_s, allShapes());
    tap(u"resources-new"_s);
    write(u"resource-name"_s, u"Өрөө 12"_s);
    picture(u"bookings-14-room"_s, allShapes());
    tap(u"resource-save"_s);
    EXPECT_EQ(till->bookings().resources()->back().name, u"Өрөө 12");
    EXPECT_EQ(columnInitials(till->bookings().resources()->back()), u"12");

    // A cashier becomes a column of the day.
    tap(u"menu-customers"_s);
    tap(u"customers-card-staff"_s);
    const QString cashier = shop::sampleId(u"staff-cashier"_s);
    tap(u"staff-row-"_s + cashier);
    tap(u"staff-row-"_s + cashier);
    tap(u"staff-bookable"_s);
    tap(u"staff-color-B42318"_s);
    tap(u"staff-service-"_s + product(u"Кофе амтлах цаг"_s)->id);
    picture(u"bookings-15-staff"_s);
    tap(u"record-save"_s);
    until([&] { return till->bookings().resources()->back().staffId == cashier; });
    EXPECT_EQ(till->bookings().resources()->back().color, u"#B42318");
    EXPECT_EQ(till->bookings().resources()->back().serviceIds.size(), 1);

    // Another till gives them another colour while a service is taken away here.
    tap(u"staff-service-"_s + product(u"Кофе амтлах цаг"_s)->id);
    till->database().run("UPDATE mirror_booking_resources SET color = '#175CD3' WHERE staff_id = ?", cashier);
    tap(u"record-save"_s);
    until([&] { return till->bookings().resources()->back().serviceIds.isEmpty(); });
    EXPECT_EQ(till->bookings().resources()->back().color, u"#175CD3");
}

TEST(TimeGrid, AnHourLeavesItsPlaceToThePresentTime) {
    const QDate day(2027, 1, 4);
    auto* grid = new TimeGrid;
    grid->setContent({.range = {9, 20},
                      .columns = {{.day = day}},
                      .now = startOfDay(day) + std::chrono::minutes(11 * 60 + 19),
                      .isOneDay = true});
    ShownStage window(grid, {600, 960});
    // Above the present time's figures.
    const double unit = lookOf(grid).scale;
    const QImage above =
        grid->grab(QRectF(2, 2 * hourHeight * unit + 2, 50 * unit, 8 * unit - 2).toAlignedRect()).toImage();
    for (int y = 0; y < above.height(); ++y) {
        for (int x = 0; x < above.width(); ++x)
            ASSERT_EQ(above.pixel(x, y), above.pixel(0, 0)) << x << ' ' << y;
    }
}

}  // namespace
}  // namespace zeq
