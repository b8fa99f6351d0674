#include <QDir>

#include "app/checkout/sale_history.h"
#include "app/checkout/ui/pay_flow.h"
#include "tests/checkout/joined_till.h"
#include "tests/kit/shown_stage.h"

namespace zeq {
namespace {

/// A screen that does nothing but sell.
class Counter : public QWidget {
  public:
    explicit Counter(Host& host)
        : flow_(this, host,
                {[this] { ++timesRefocused; },
                 [this](const LocalReceipt& receipt) { return take(receipt); }}) {}

    void pay() { flows_.start(flow_.payCurrentOrder()); }
    const Observable<bool>& busy() const { return flow_.busy(); }

    std::vector<LocalReceipt> sold;
    int timesRefocused = 0;

  private:
    Task<> take(const LocalReceipt& receipt) {
        sold.push_back(receipt);
        co_return;
    }
    PayFlow flow_;
    Flows flows_;
};

class Payment : public JoinedTill {
  protected:
    void SetUp() override {
        JoinedTill::SetUp();
        till->devices().hardware().putPrinter({.id = u"bills"_s, .name = u"Касс"_s});
        counter = new Counter(till->host());
        window = std::make_unique<ShownStage>(counter, QSize(1366, 768));
    }
    void TearDown() override { window.reset(); }

    bool shows(const QString& key) { return bool(window->spot(key)); }
    void waitToSee(const QString& key) {
        until([&] { return shows(key); });
        settle();
    }
    void type(const QString& text) {
        for (const QChar character : text) {
            // A person, not a scanner.
            QTest::qWait(60);
            QTest::keyClick(QApplication::focusWidget(), character.toLatin1());
        }
        settle();
    }
    void payAndConfirmPlace() {
        counter->pay();
        waitToSee(u"confirm-shop"_s);
        picture(u"place"_s);
        window->key(Qt::Key_Return);
        waitToSee(u"sell-payment-dialog"_s);
    }

    /// In both themes and the window's shapes, where somebody wants to look.
    void picture(const QString& name) {
        const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
        if (folder.isEmpty()) return;
        QDir().mkpath(folder);
        const QSize usual = window->stage.size();
        for (const ThemeModeChoice mode : {ThemeModeChoice::light, ThemeModeChoice::dark}) {
            window->theme.choose(mode);
            for (const QSize size : {usual, QSize(1024, 768), QSize(1280, 1024), QSize(600, 960)}) {
                window->stage.resize(size);
                settle();
                const QString look = mode == ThemeModeChoice::dark ? u"dark"_s : u"light"_s;
                window->stage.grab().save(
                    u"%1/pay-%2-%3-%4.png"_s.arg(folder, name, look, QString::number(size.width())));
            }
        }
        window->theme.choose(ThemeModeChoice::light);
        window->stage.resize(usual);
        settle();
    }

    Counter* counter = nullptr;
    std::unique_ptr<ShownStage> window;
};

TEST_F(Payment, CashWithChange) {
    add(u"Сүүтэй цай", 3000);
    const Tugriks due = priceOrder(*order(), priceRules(till->host())).due;
    payAndConfirmPlace();
    picture(u"dialog"_s);
    type(u"20000"_s);
    picture(u"cash"_s);
    window->key(Qt::Key_Return);
    until([&] { return !counter->sold.empty(); });
    const LocalReceipt& receipt = counter->sold.front();
    ASSERT_EQ(receipt.payments.size(), 1u);
    EXPECT_EQ(receipt.payments[0].amount, due);
    EXPECT_EQ(receipt.payments[0].received, Tugriks(20'000));
    EXPECT_EQ(taxService.receipts().size(), 1u);
    EXPECT_TRUE(order()->lines.empty());
}

}  // namespace
}  // namespace zeq
