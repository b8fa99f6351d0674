#include <QLineEdit>

#include "tests/bookings/salon_till.h"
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
    void openBookings() {
        till->host().answer(ChosenSaleModeQuery{}).set(SaleMode::booking);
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
    picture(u"bookings-08-visit"_s, allShapes());
    picture(u"bookings-08-visit"_s, shapes(), 1.5);

    // Somebody's goods lie in the register meanwhile.
    add(u"Сүүтэй цай", 1000);
    tap(u"visit-pay"_s);
    until([&] { return shows(u"confirm-shop"_s) || shows(u"sell-payment-dialog"_s); });
    if (shows(u"confirm-shop"_s)) key(Qt::Key_Return);
    until([&] { return shows(u"sell-payment-dialog"_s); });
    picture(u"bookings-09-payment"_s);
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

}  // namespace
}  // namespace zeq
