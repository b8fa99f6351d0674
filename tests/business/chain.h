#pragma once

#include <QRandomGenerator>

#include "app/checkout/local_receipt.h"
#include "tests/business/played_business.h"

namespace zeq {

/// A café, a shop and a salon with two tills each, and an office that moves people, tills, rules and
/// taxpayers between them at any hour. It keeps books of its own on what was sold where.
class Chain {
  public:
    explicit Chain(quint32 seed);

    /// `steps`: so often somebody does something.
    void liveADay(int steps);
    /// After everything was sent and fetched.
    void check();

  private:
    /// What must hold of a till.
    struct Station {
        QString home;
        /// By the office; it goes there once its day is closed and its guests have paid.
        QString given;
    };

    int upTo(int highest) { return random_.bounded(highest + 1); }
    bool inHundred(int chance) { return random_.bounded(100) < chance; }
    QString anyBranch() { return branches_[size_t(upTo(2))]; }
    Station& stationOf(PlayedTill& till) { return stations_[size_t(till.number() - 1)]; }

    void addSalon();
    /// Whoever may sell there.
    void signIn(PlayedTill& till);
    void signInOwner(PlayedTill& till);
    void openDay(PlayedTill& till);
    void closeDay(PlayedTill& till);

    void sell(PlayedTill& till);
    void serve(PlayedTill& till);
    void payTable(PlayedTill& till);
    void pay(PlayedTill& till, bool onCredit);
    void noteSale(PlayedTill& till, const LocalReceipt& receipt);
    void checkPlace(PlayedTill& till);
    std::map<QString, qint64> soldOnServer();

    // What the office does, on its website or at a till.
    void giveTill();
    void movePerson(PlayedTill& till);
    void correctTaxpayer();
    void showPlace(PlayedTill& till);
    void switchTables(PlayedTill& till);

    QRandomGenerator random_;
    PlayedBusiness business_;
    std::vector<QString> branches_;
    std::vector<Station> stations_;
    /// Where each person works; none: everywhere.
    std::map<QString, std::optional<QString>> workplaces_;
    int day_ = 0;

    std::map<QString, qint64> sold_;
    /// In thousandths, by storage and product: before the first sale, and what left since.
    std::map<std::pair<QString, QString>, qint64> stock_;
    std::map<QString, qint64> debts_;
};

}  // namespace zeq
