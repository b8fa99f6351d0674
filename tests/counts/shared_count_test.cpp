/*
 * Lets four tills count the same forty products while all of them sell, with one line cut and one
 * till killed twice. The tills and the shop server run in this process and talk over local
 * sockets, each till through a relay of its own. A table of what really lies on the shelf is kept
 * beside them, and in the end every till's figures must agree with it. Time is a manual clock, and
 * after each second the events are worked off before the next begins.
 */
#include <gmock/gmock.h>

#include <QAbstractEventDispatcher>
#include <QPointer>
#include <QRandomGenerator>
#include <QTcpServer>
#include <QTcpSocket>
#include <QThreadPool>

#include "app/counts/counts_module.h"
#include "tests/inventory/stock_till.h"

namespace zeq {
namespace {

/// A till's own way to the server, which can be cut.
class Line : public QTcpServer {
  public:
    explicit Line(const QString& server) : server_(server) {
        connect(this, &QTcpServer::newConnection, this, [this] {
            while (QTcpSocket* near = nextPendingConnection()) {
                // A child of the near socket, so deleting that one takes both ends along.
                auto* far = new QTcpSocket(near);
                far->connectToHost(QHostAddress::LocalHost, quint16(server_.port()));
                join(near, far);
                join(far, near);
                // Only noted here, not owned: the pointer turns null when the socket is deleted
                // elsewhere, and deleting null in cut() does nothing.
                sockets_.emplace_back(near);
            }
        });
        restore();
    }
    QString url() const { return u"http://127.0.0.1:%1"_s.arg(port_); }
    void cut() {
        // Closing only stops new connections, so the open ones are deleted below.
        close();
        for (const auto& socket : std::exchange(sockets_, {}))
            delete socket.data();
    }
    void restore() {
        // The port is 0 at first, which lets the system choose a free one. Later the same port is
        // taken again, because the till keeps the address it was given at its start.
        listen(QHostAddress::LocalHost, port_);
        port_ = serverPort();
    }

  private:
    static void join(QTcpSocket* from, QTcpSocket* to) {
        connect(from, &QTcpSocket::readyRead, to, [from, to] { to->write(from->readAll()); });
        connect(from, &QTcpSocket::disconnected, to, &QTcpSocket::disconnectFromHost);
    }

    const QUrl server_;
    quint16 port_ = 0;
    std::vector<QPointer<QTcpSocket>> sockets_;
};

/// Lets the tills and the server, which all live on this thread, answer each other.
void rest() {
    for (int quiet = 0; quiet < 3; ++quiet) {
        QThreadPool::globalInstance()->waitForDone();
        // An event begins the count again. Since the loop then raises it to 1, two more quiet
        // rounds must follow; the short sleep gives the sockets time to deliver.
        if (QAbstractEventDispatcher::instance()->processEvents(QEventLoop::AllEvents)) quiet = 0;
        QThread::usleep(100);
    }
}

/// A till, and the person at it: they have typed what their part of the shop holds.
struct Counter {
    // Outlives kill(), so the next begin() finds the same database and count file. Declared first,
    // it is also removed last.
    const QTemporaryDir folder;
    Line line;
    std::optional<StockTill> till;
    std::optional<CountsModule> counts;
    std::optional<Watch> looks;
    QHash<QString, Thousandths> typed;

    explicit Counter(const QString& server) : line(server) { begin(); }
    void begin() {
        till.emplace(folder.path(), line.url());
        counts.emplace(till->database, till->host, till->access.clientOf(u"stock"_s), folder.path());
        looks = counts->state().watch([] {});
        counts->resume();
    }
    void kill() {
        // The reverse of begin(): the watch hangs on the module, and the module uses the till's
        // database and host.
        looks.reset();
        counts.reset();
        till.reset();
    }
    /// At another till: the same count under a name of its own.
    void help(StockCount count) {
        count.counterId = newUuidV7();
        // The count enters as after a restart: it is written to the file, and resume() picks it
        // up. The write has to be over before that.
        waitFor(HostedCountStore(folder.path()).save(std::make_shared<const StockCount>(count)));
        counts->resume();
    }
    void type(const QString& product, Thousandths quantity) {
        counts->recordEntry({.productId = product}, quantity);
        typed[product] = quantity;
    }
    /// What the screen doesn't show after a power cut is typed again.
    void typeMissing() {
        for (const auto& [product, quantity] : typed.asKeyValueRange()) {
            const StockCountEntry* entry = counts->state()->count->find(product);
            if (!entry || entry->counted() != quantity) counts->recordEntry({.productId = product}, quantity);
        }
    }
    bool isDone() {
        // Both are needed: a figure still in its quiet time has no row in the outbox yet, and its
        // line isn't sent.
        return till->count("outbox_records", "state = 'pending'") == 0 &&
               std::ranges::all_of(counts->state()->count->lines, &StockCountEntry::sent);
    }
};

TEST(SharedCount, FourTillsCountOneShopWhileItSells) {
    ManualClock clock(now());
    shop::ShopServer server;
    server.start();
    std::vector<std::unique_ptr<Counter>> people;
    // Held by pointer, because a Counter can't be moved: it contains a socket server and a
    // temporary folder.
    for (int i = 0; i < 4; ++i)
        people.push_back(std::make_unique<Counter>(server.url()));
    Counter& first = *people[0];
    const Storage room = first.till->host.answer(StoragesQuery{})->front();
    QStringList products;
    for (const Product& product : *first.till->catalog.states().products)
        if (product.trackStock) products << product.id;
    // Forty products make ten for each person.
    products.resize(40);

    // What really lies there. The books are wrong by up to three.
    QRandomGenerator random(20260501);
    QHash<QString, Thousandths> shelf;
    for (const QString& product : products)
        shelf[product] =
            first.till->level(product, room.id) + Thousandths(1000 * (random.bounded(7) - 3) + 20000);

    const auto pass = [&](int seconds) {
        for (int second = 0; second < seconds; ++second) {
            clock.advance(1s);
            rest();
        }
    };
    const auto sell = [&](Counter& at, const QString& product) {
        // Shelf and books go down together, so a sale leaves the difference between them as it
        // was; only the count may change that.
        shelf[product] -= Thousandths(1000);
        at.till->inventory.addStockMovement(product, room.id, Thousandths(-1000), u"Борлуулалт"_s,
                                            MovementSource::adjustment);
    };
    first.counts->start(u"Ням гараг"_s, today(), room);
    pass(5);
    // The others join with a copy of the count the first till has opened.
    for (int i = 1; i < 4; ++i)
        people[size_t(i)]->help(*first.counts->state()->count);

    // The third is without a line for half the time, the fourth is killed twice.
    for (int place = 0; place < products.size(); ++place) {
        const QString& product = products[place];
        Counter& person = *people[size_t(place % 4)];
        // Cut at place 4 and back at 40 / 2 + 4 = 24. The third person types places 6, 10, 14, 18
        // and 22 meanwhile, half of their ten, and these must arrive later.
        if (place == 4) people[2]->line.cut();
        if (place == products.size() / 2 + 4) people[2]->line.restore();
        // Any product, whether already counted or not, and before the figure below is read from
        // the shelf.
        sell(*people[random.bounded(4u)], products[int(random.bounded(uint(products.size())))]);
        pass(1);
        person.type(product, shelf[product]);
        // Both places are the fourth person's. The till dies right after the typing, before any
        // time has passed for sending.
        if (place % 4 == 3 && (place == 7 || place == 15)) {
            person.kill();
            person.begin();
            person.typeMissing();
        }
        pass(2);
        // Always one with a lower place, so it has been counted already: the sale comes after the
        // figure and must be taken off it in the end.
        if (place > 0) sell(*people[random.bounded(4u)], products[int(random.bounded(uint(place)))]);
    }
    const auto areDone = [&] {
        return std::ranges::all_of(people, [](const auto& person) { return person->isDone(); });
    };
    // Ten minutes at most; if something is still unsent then, the checks below tell.
    for (int minute = 0; minute < 10 && !areDone(); ++minute)
        pass(60);
    for (const auto& person : people)
        EXPECT_EQ(person->till->faults(), "");

    // Each sees the same, which is the truth.
    pass(4);
    // Four seconds are longer than the three between two questions, so the first till has a sheet
    // with the others' lines.
    const StockCountScreenState state = *first.counts->state();
    const auto lines = stockCountDisplayLines(*state.count, *state.sheet);
    EXPECT_EQ(summarizeCountLines(lines).counted, products.size());
    for (const auto& person : people)
        for (const auto& [product, quantity] : person->typed.asKeyValueRange()) {
            const auto line = std::ranges::find(lines, product, &StockCountLine::productId);
            // The sheet shows what was typed, untouched by the sales made since.
            EXPECT_EQ(line->counted, quantity);
        }
    first.counts->finish(StockCountMode::partial);
    pass(10);
    EXPECT_EQ(first.counts->state()->count->status, StockCountStatus::finished);
    EXPECT_EQ(people[2]->counts->state()->count->status, StockCountStatus::finished);
    for (const auto& person : people) {
        // Fetches the corrections the finished count has made. A till's level then includes them
        // and the sales before and after counting, which is what the shelf table holds.
        waitFor(person->till->sync.pull().pullOnce());
        for (const QString& product : products)
            EXPECT_EQ(person->till->level(product, room.id), shelf[product]);
    }
    // Lost connections and restarts may send a call again; the server must still have carried it
    // out just once.
    for (const auto& person : people)
        for (const auto& row : person->till->database.all<OutboxRecordRow>())
            EXPECT_EQ(server.timesApplied(row.operationId), 1);
}

}  // namespace
}  // namespace zeq
