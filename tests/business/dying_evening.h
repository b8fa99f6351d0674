#pragma once

#include "tests/business/evening.h"
#include "tests/business/house_rules.h"
#include "tests/business/shelves.h"

namespace zeq {

/// An evening on which one till after the other is dead for an hour, in a restaurant with rules of its own.
/// Its guests pay at the others, or leave, and others sit down; once it is back its cashier goes by what the
/// till says. Everybody pays once, as he was promised: what that is, and what lies in the drawers and at the
/// tax service for it, is worked out a second time here.
class DyingEvening : public Evening {
  public:
    DyingEvening(quint32 seed, HouseRules rules);

    struct Dish {
        Thousandths count, unsent;
        bool operator==(const Dish&) const = default;
    };
    /// By product.
    using Dishes = std::map<QString, Dish>;

    void end();
    void check();

  private:
    bool has(HouseRule rule) const { return rules_.contains(rule); }
    /// The till may not have heard of the newest.
    bool goesBy(PlayedTill& till, HouseRule rule) { return known_[till.number()].contains(rule); }
    /// All that are on hear of them.
    void tellRules();
    void followLines() override;
    SaleOutcome settle(PlayedTill& till, bool onCredit) override;
    void noteSale(PlayedTill& till, const LocalReceipt& receipt) override;
    void noteStock(const QString& storage, const QString& product, Thousandths change) override {
        shelves_->move(storage, product, change);
    }
    void noteRepaid(PlayedTill& till, Tugriks amount) override { cash_[till.number()] += amount; }

    void promise(PlayedTill& till);
    void runOutOfPaper(PlayedTill& till);
    void changeRules(PlayedTill& till);
    void tidyMenu(PlayedTill& till);
    void feast(PlayedTill& till);
    void partGuests(PlayedTill& till);
    void losePowerAsTheyPay(PlayedTill& till);
    void sellByMeasure();
    SaleOutcome payByTwo(PlayedTill& till);
    void die(PlayedTill& till);
    void comeBack();
    void workDeaf(PlayedTill& till);
    bool payThereAfterAll(PlayedTill& till, const QString& tableId);
    /// The order of guests who pay elsewhere.
    void endCopy(PlayedTill& till, const QString& tableId);
    void payForTheDead(PlayedTill& till);
    /// Where the dead till's guests have paid.
    void seatOthers(PlayedTill& till);

    /// What a cashier is asked and told before anybody pays.
    void expectPayable(PlayedTill& till);
    double owedFor(PlayedTill& till, const SaleOrder& order);
    double taxOnTop(PlayedTill& till, const QString& productId);
    void checkReceipts();

    HouseRules rules_;
    HouseOffice office_{business_};
    /// By the till's number.
    std::map<int, HouseRules> known_;
    /// The day of the dishes that cost less.
    QDate offersOn_;
    /// By the till's number.
    std::map<int, Tugriks> cash_;
    /// By the way to pay.
    Amounts paid_;
    std::map<int, Instant> paperAt_;
    double owed_ = 0;
    Tugriks lent_;
    std::optional<Shelves> shelves_;
    int unfiled_ = 0;
    /// The till knows that others take the money of those who pay now.
    bool isAskedTwice_ = false;

    PlayedTill* dead_ = nullptr;
    QString deadId_;
    HouseRules diedWith_;
    QDate diedWithOffersOn_;
    Instant backAt_;
    /// What its guests have had, and what it costs them; by table.
    struct Party {
        Dishes had;
        Tugriks due;
    };
    std::map<QString, Party> parties_;
    /// Whose guests pay elsewhere: they know it themselves. And those who have done so.
    std::set<QString> taken_, left_;
};

}  // namespace zeq
