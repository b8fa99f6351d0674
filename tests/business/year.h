#pragma once

#include <deque>

#include "app/checkout/checkout.h"
#include "app/checkout/local_receipt.h"
#include "app/checkout/sale_return.h"
#include "tests/business/crew.h"
#include "tests/business/editors.h"
#include "tests/business/evening.h"
#include "tests/business/stocktaking.h"

namespace zeq {

/// The café's days, one after the other, with everything that can go wrong in a year. After each night the
/// books of the tills, the server and the tax service have to agree, to the tugrik and the gram, and with
/// what Year itself has written down of cash, goods and receipts.
class Year : public Evening {
  public:
    explicit Year(quint32 seed);

    /// From the opening to the books of the night.
    void liveDay(std::chrono::minutes work);
    const QDate& day() const { return day_; }

  private:
    void followLines() override;
    void signIn(PlayedTill& till) override { crew_.signIn(till); }
    SaleOutcome settle(PlayedTill& till, bool onCredit) override;
    void noteSale(PlayedTill& till, const LocalReceipt& receipt) override;
    void noteRepaid(PlayedTill& till, Tugriks amount) override { notesOf(till).cash += amount; }
    void noteStock(const QString& storage, const QString& product, Thousandths change) override {
        shelves_.move(storage, product, change);
    }

    // What somebody does at a till, besides the evening's work.
    void weigh(PlayedTill& till);
    void discount(PlayedTill& till);
    void returnGoods(PlayedTill& till);
    void receiveDelivery(PlayedTill& till);
    void moveStock(PlayedTill& till);
    void readHistory(PlayedTill& till);
    void changePrice(PlayedTill& till);
    void editRecords(PlayedTill& till);
    void moveCash(PlayedTill& till);
    void changeShift(PlayedTill& till);
    void changeStaff(PlayedTill& till);
    void breakGoods(PlayedTill& till);
    void countGoods(PlayedTill& till);

    // What goes wrong in the middle of a sale.
    void killInSale(PlayedTill& till);
    void fillDisk(PlayedTill& till);
    void lockDatabase(PlayedTill& till);

    /// The sale may fail; it is paid afterwards, once.
    void sellDespite(PlayedTill& till, const std::function<void(const std::function<void()>& sell)>& trouble);
    void finishCount(PlayedTill& till);
    void closeDay(PlayedTill& till);
    /// Somebody looks up the receipts without an answer on the service's own page.
    void lookUpReceipts(PlayedTill& till);
    void finishReturns(PlayedTill& till);
    void finishEachReturn(PlayedTill& till);
    void handOutResumed(PlayedTill& till);
    void noteReturn(PlayedTill& till, const SaleReturnRecord& record);
    void checkReceipts(PlayedTill& till);

    /// What is known of a till without asking it.
    struct Notes {
        /// In its drawer.
        Tugriks cash;
        std::deque<LocalReceipt> lastSales;
        /// Whose money has been given.
        std::set<QString> returns;
        /// Sales whose receipts may have changed today.
        std::set<QString> touched;
        /// By the sale: the receipt that counts.
        std::map<QString, QString> receipts;
    };
    Notes& notesOf(const PlayedTill& till) { return notes_[till.number()]; }

    QDate day_{2026, 1, 1};
    Crew crew_{business_, random_};
    Editors editors_{business_, random_};
    Shelves shelves_{business_.book()};
    const QString room_ = shop::sampleId(QStringLiteral("storage-peace")),
                  bar_ = shop::sampleId(QStringLiteral("storage-bar"));
    /// What the books had of the shop's goods this morning.
    std::map<QString, Thousandths> opening_;
    Stocktaking stocktaking_{business_, shelves_};
    std::map<int, Notes> notes_;
};

}  // namespace zeq
