#pragma once

#include <list>

#include "app/tables/floor_facts.h"
#include "tests/business/finger/waiter.h"

namespace zeq {

/// An evening on which nothing fails: two waiters and a cashier at the door, each at a till of his own, all
/// on a good line and all at work at once. Guests order from whoever is near, and pay where they like.
/// Everybody goes by what his till shows. What guests had, and what the tills have to show for it, stands in
/// a book apart.
class OrdinaryEvening {
  public:
    explicit OrdinaryEvening(quint32 seed);

    /// Until the last guests have paid. It ends with the first thing that isn't as it should be, and tells
    /// how it came to it.
    void live(std::chrono::minutes time);
    /// Each till closes its day, and opens the next one.
    void endDay();
    /// Every dish was cooked and paid once.
    void check();

  private:
    struct Person {
        Person(PlayedBusiness& business, size_t till) : finger(business, till), number(int(till) + 1) {}
        void signIn();

        Finger finger;
        const int number;
        /// Until when he has something else to do. It stays apart from how long his presses took: each
        /// evening passes alike.
        Instant plan = now();
        /// Since when he sees the floor; none: he looks at something else.
        std::optional<Instant> looksSince = {};
        bool isDayOpen = true;
        Tugriks opening{50'000}, cash = {};
    };
    struct Dish {
        QString productId;
        Instant orderedAt;
    };
    struct Party {
        QString tableId;
        /// What they had and haven't paid, oldest first.
        std::vector<Dish> owed = {};
        int discount = 0;
        /// A waiter does something with their order that leaves no room for others.
        bool isServed = false;
        /// They are on their way to the door, or stand there.
        bool isAtDoor = false;
        bool hasLeft = false;
    };
    using Guests = std::shared_ptr<Party>;

    /// While somebody walks, talks or looks, the others go on.
    struct Rest {
        OrdinaryEvening& evening;
        Instant until;
        bool await_ready() const { return false; }
        template <class Promise>
        void await_suspend(std::coroutine_handle<Promise> handle) const {
            evening.turns_.emplace(until, [flow = handle.promise().flow, handle] { flow->step(handle); });
        }
        void await_resume() const {}
    };
    Rest rest(Person& person, int shortest, int longest);
    Rest restUntil(Person& person, Instant moment);
    int upTo(int highest) { return random_.bounded(highest + 1); }
    bool inHundred(int chance) { return random_.bounded(100) < chance; }

    Task<> work(Person& person, Task<> duties);
    Task<> waitTables(Person& waiter);
    Task<> keepTheDoor(Person& cashier);

    // What waiters do.
    Task<> seatNext(Person& waiter);
    Task<> orderMore(Person& waiter, Guests guests);
    Task<> giveDiscount(Person& waiter, Guests guests);
    Task<> payAtTable(Person& waiter, Guests guests);
    void moveGuests(Person& waiter, Party& guests);
    void mergeTables(Person& waiter, Party& guests);
    void partGuests(Person& waiter, Party& guests);
    void takeBack(Person& waiter, const Guests& guests);
    void book(Person& waiter);

    void order(Person& person, Party& guests);
    /// False: another till has their order, and shows it here.
    bool opens(Person& person, const Party& guests);
    /// Also if another till has their order.
    void openHere(Person& person, const Party& guests);
    Task<> charge(Person& person, Guests guests);
    /// Until the payment is open; false: the till has told why not.
    bool beginPayment(Person& person, const Party& guests);
    void notePaid(Person& person, const Guests& guests, Instant begun);

    /// Null: nobody sits there.
    Guests guestsAt(const QString& tableId) const;
    /// Where nobody sits, as this till shows it, too.
    std::optional<QString> emptyTable(Person& person, TableStatus status = TableStatus::free);
    /// For whom a waiter can do something; null: nobody.
    Guests anyGuests();
    double priceOf(const Party& guests, const QString& productId) const;
    /// None: they have had nothing yet.
    std::optional<double> owedBy(const Party& guests) const;

    void pass(Instant until);
    void checkFloor(Person& person);
    void closeDay(Person& person);
    void checkUnpaid(Person& person);
    void note(const Person& person, const QString& what, const QString& tableId = {},
              const QString& details = {});
    [[noreturn]] void fail(const Person& person, const QString& what, const QString& tableId = {});
    QString nameOf(const QString& tableId);

    QRandomGenerator random_;
    PlayedBusiness business_;
    /// Of what guests pay besides; 0: nothing.
    double service_ = 0;
    std::list<Person> people_;
    QStringList tables_;
    std::vector<Guests> guests_, atDoor_;
    /// When what the floors show of a table changed last.
    std::map<QString, Instant> changed_;
    /// By product.
    std::map<QString, qint64> served_;
    int sales_ = 0;
    Instant closing_;
    QStringList story_;
    std::multimap<Instant, std::function<void()>> turns_;
    Flows flows_;
};

}  // namespace zeq
