/*
 * Sets a till's stock levels against figures reckoned apart from it, while the till talks to a
 * ShopServer that can be stopped or lose an answer. Storekeeper draws random documents, gives them
 * to the till first and enters in books_ what the till has taken; differences() then compares the
 * two. The first test repeats this through pushes, pulls and lost answers. The second follows two
 * transfers between two tills, one of which is destroyed before it has heard the server's answer.
 */
#include <gmock/gmock.h>

#include <QTemporaryDir>
#include <random>

#include "tests/inventory/stock_till.h"

namespace zeq {
namespace {

/// Does whatever a storekeeper does, at random, and keeps books of its own.
class Storekeeper {
  public:
    // Starts from the levels the till already shows, so that from here on changes alone are
    // booked. At least one counted product and one storage must exist, or any() would divide by
    // zero.
    explicit Storekeeper(StockTill& till) : till_(till) {
        const StockLevelList levels = waitFor(till.host.carryOut(ReadStockLevelsCommand{}));
        for (const StockLevel& level : *levels)
            books_[{level.itemId, level.storageId}] = level.quantity.value;
        for (const Product& product : *till.host.answer(CatalogProductsQuery{})) {
            if (product.trackStock && products_.size() < 12) products_ << product.id;
        }
        for (const Storage& storage : *till.host.answer(StoragesQuery{}))
            storages_ << storage.id;
    }

    // Of six draws one adjusts, one receives goods, two dispatch, one receives a transfer and one
    // reaches the last branch, where one in three cancels: 1/18 of the steps.
    void act() {
        switch (random_() % 6) {
            case 0:
                return adjust();
            case 1:
                return receiveGoods();
            case 2:
            case 3:
                return dispatch();
            case 4:
                return receive(random_() % 4 == 0);
            default:
                return random_() % 3 == 0 ? cancel() : receive(false);
        }
    }
    /// What differs from the till; empty: nothing.
    std::string differences() {
        QStringList texts;
        const StockLevelList levels = waitFor(till_.host.carryOut(ReadStockLevelsCommand{}));
        for (const StockLevel& level : *levels) {
            // A pair that the books don't know is created here with zero, so an unexpected level
            // counts as a difference.
            const qint64 own = books_[{level.itemId, level.storageId}];
            if (own != level.quantity.value)
                texts << u"%1 in %2: %3, not %4"_s.arg(level.itemId, level.storageId)
                             .arg(level.quantity.value)
                             .arg(own);
        }
        return texts.join(u'\n').toStdString();
    }

  private:
    // Between 1 and 40 000 thousandths, that is 0.001 to 40 units.
    qint64 amount() { return 1 + qint64(random_() % 40'000); }
    const QString& any(const QStringList& list) { return list[random_() % list.size()]; }
    void book(const QString& product, const QString& storage, qint64 change) {
        books_[{product, storage}] += change;
    }
    // Takes each product with a chance of one in five, so the list may be empty; then there is
    // nothing to book, whether the till accepts the document or not.
    std::vector<StockQuantityLine> lines() {
        std::vector<StockQuantityLine> lines;
        for (const QString& product : products_) {
            if (random_() % 5 == 0)
                lines.push_back({product, Thousandths(amount()), Tugriks(random_() % 9000)});
        }
        return lines;
    }

    void adjust() {
        const QString &product = any(products_), &storage = any(storages_);
        // From -19 999 to 20 000, so stock goes down about as often as up.
        const qint64 change = amount() - 20'000;
        till_.inventory.addStockMovement(product, storage, Thousandths(change), u"Тоолсон"_s,
                                         MovementSource::adjustment);
        book(product, storage, change);
    }
    void receiveGoods() {
        const GoodsReceipt receipt{.storageId = any(storages_), .lines = lines(), .receivedAt = now()};
        if (std::holds_alternative<Refusal>(till_.inventory.receiveGoods(receipt))) return;
        for (const StockQuantityLine& line : receipt.lines)
            book(line.productId, receipt.storageId, line.quantity.value);
    }
    void dispatch() {
        // Both storages are drawn freely and may be the same one. Dispatching books the source
        // alone; the destination gets its goods in receive().
        const TransferDraft draft{
            .fromStorageId = any(storages_), .toStorageId = any(storages_), .lines = lines()};
        if (till_.inventory.transfers().dispatch(draft)) return;
        for (const StockQuantityLine& line : draft.lines)
            book(line.productId, draft.fromStorageId, -line.quantity.value);
    }
    // Returns a copy, taken before the till changes the transfer: cancel() still reads from it
    // what was in transit at that moment. Gives nothing if none of the first 40 transfers in the
    // list is open.
    std::optional<Transfer> onItsWay() {
        for (const Transfer& transfer : till_.inventory.transfers().page(nullptr, 40)) {
            if (transfer.isOnItsWay()) return transfer;
        }
        return {};
    }
    // With isLast the transfer is closed even if less came than was sent. The shortfall is booked
    // nowhere: it left the source at dispatch and never reaches the destination.
    void receive(bool isLast) {
        const auto transfer = onItsWay();
        if (!transfer) return;
        std::vector<TransferReceiptLine> arrived;
        for (const TransferLine& line : transfer->lines) {
            const qint64 most = line.inTransit().value;
            // Half is rounded down: of 7 thousandths 3 arrive, of 1 none.
            arrived.push_back({line.productId, Thousandths(random_() % 2 ? most : most / 2), u"Хагарсан"_s});
        }
        if (till_.inventory.transfers().receive(transfer->id, arrived, isLast)) return;
        for (const TransferReceiptLine& line : arrived)
            book(line.productId, transfer->toStorageId, line.quantity.value);
    }
    void cancel() {
        const auto transfer = onItsWay();
        // A value from cancel() is a refusal. What was already received stays at the destination,
        // so just the rest goes back to the source.
        if (!transfer || till_.inventory.transfers().cancel(transfer->id, u"Болих"_s)) return;
        for (const TransferLine& line : transfer->lines)
            book(line.productId, transfer->fromStorageId, line.inTransit().value);
    }

    StockTill& till_;
    QStringList products_, storages_;
    std::map<std::pair<QString, QString>, qint64> books_;
    std::mt19937 random_{20'260'501};
};

/// ZEQ_DOCUMENTS=5000 makes a long run of it.
TEST(StockBooks, AgreeAfterEachDocument) {
    shop::ShopServer server;
    server.start();
    const QTemporaryDir folder;
    StockTill till(folder.path(), server.url());
    Storekeeper keeper(till);
    // An unset or unreadable variable counts as 0, so 600 steps are the least: 100 still gives
    // 600.
    const int documents = std::max(600, qEnvironmentVariableIntValue("ZEQ_DOCUMENTS"));
    for (int step = 1; step <= documents; ++step) {
        keeper.act();
        // The till sends by itself at any moment.
        if (step % 7 == 0) till.sync.push().start();
        ASSERT_EQ(keeper.differences(), "") << "step " << step;
        // Step 20 pushes, step 40 also starts a pull beforehand, step 60 goes on to the pull and
        // the lost answer, and step 120 does all of it.
        if (step % 20 != 0) continue;
        // As they do every two minutes, a pull and a push begin together.
        if (step % 40 == 0) till.sync.pull().start();
        till.push();
        ASSERT_EQ(till.faults(), "") << "step " << step;
        ASSERT_EQ(keeper.differences(), "") << "sent after step " << step;
        if (step % 60 != 0) continue;
        till.pull();
        ASSERT_EQ(keeper.differences(), "") << "fetched after step " << step;
        // An answer is lost, and what the server did is in the next figures.
        keeper.act();
        server.http().fail(u"/v1/sync/push"_s, shop::Fault::lostAnswer());
        // This push hears nothing back; the pull fetches levels that already contain its work, and
        // the last push sends it again. Counting it twice at either point would show below.
        till.push();
        till.pull();
        till.push();
        ASSERT_EQ(keeper.differences(), "") << "heard of late after step " << step;
    }
}

/// A till of the café's branch in Zaisan beside that in Peace Avenue.
TEST(StockBooks, ATransferIsSeenRightOnBothSidesAndATillThatIsKilledBooksNothingTwice) {
    const QString here = sampleId(u"storage-peace"_s), there = sampleId(u"storage-zaisan"_s);
    shop::ShopServer server;
    server.start();
    const QTemporaryDir one, two;
    auto sender = std::make_unique<StockTill>(one.path(), server.url());
    auto receiver = std::make_unique<StockTill>(two.path(), server.url());
    QString milk;
    for (const Product& product : *sender->host.answer(CatalogProductsQuery{})) {
        if (product.trackStock && product.unit == ItemUnit::piece) milk = product.id;
    }
    const Thousandths before = sender->level(milk, here), beforeThere = sender->level(milk, there);
    const auto send = [&] {
        const TransferDraft draft{
            .fromStorageId = here, .toStorageId = there, .lines = {{milk, Thousandths(10'000)}}};
        EXPECT_EQ(sender->inventory.transfers().dispatch(draft), std::nullopt);
        const auto all = sender->inventory.transfers().page(nullptr, 9);
        // dispatch() returns no id, so the transfer is found by its status. By the second call the
        // first transfer is received and can't be taken for the new one.
        return std::ranges::find(all, TransferStatus::dispatched, &Transfer::status)->id;
    };
    // Off line.
    server.stop();
    const QString id = send();
    EXPECT_EQ(sender->level(milk, here), before - Thousandths(10'000));
    // What it tries by itself meets no server either.
    sender->push();
    server.start();
    // The answer is lost, and the till dies before it hears more.
    server.http().fail(u"/v1/sync/push"_s, shop::Fault::lostAnswer());
    sender->push();
    // The old till must be gone before the new one opens the same folder; assigning alone would
    // build the new one first.
    sender.reset();
    sender = std::make_unique<StockTill>(one.path(), server.url());
    sender->push();
    EXPECT_EQ(sender->faults(), "");

    receiver->pull();
    Transfers& arriving = receiver->inventory.transfers();
    ASSERT_TRUE(arriving.find(id));
    EXPECT_EQ(arriving.receive(id, {{milk, Thousandths(6000), {}}}, false), std::nullopt);
    receiver->push();
    receiver->pull();
    EXPECT_EQ(arriving.find(id)->lines.at(0).inTransit(), Thousandths(4000));
    // After 6 of the 10, 3 of the remaining 4 arrive. The transfer is closed with one short, which
    // the note explains.
    EXPECT_EQ(arriving.receive(id, {{milk, Thousandths(3000), u"Хагарсан"_s}}, true), std::nullopt);
    receiver->push();
    sender->pull();
    EXPECT_EQ(sender->inventory.transfers().find(id)->status, TransferStatus::received);
    EXPECT_EQ(sender->inventory.transfers().find(id)->lines.at(0).discrepancyNote, u"Хагарсан"_s);

    const QString other = send();
    sender->push();
    receiver->pull();
    EXPECT_EQ(sender->inventory.transfers().cancel(other, u"Зам хаалттай"_s), std::nullopt);
    sender->push();
    for (StockTill* till : {sender.get(), receiver.get()}) {
        till->pull();
        EXPECT_EQ(till->faults(), "");
        EXPECT_EQ(till->inventory.transfers().find(other)->status, TransferStatus::cancelled);
        // The first transfer took 10 from here and brought 6 + 3 there; the cancelled one leaves
        // no trace.
        EXPECT_EQ(till->level(milk, here), before - Thousandths(10'000));
        EXPECT_EQ(till->level(milk, there), beforeThere + Thousandths(9000));
    }
}

}  // namespace
}  // namespace zeq
