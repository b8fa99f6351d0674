/*
 * Keeps, for each window, a list of the receipts that were not printed, and names them in one
 * notice with a button that prints them. The list is an object owned by the window and made when
 * the first receipt is told of, so the free functions find it again through any widget of that
 * window. Adding a receipt renews the notice, and printing takes receipts from the front until
 * none is left or one fails. An offer for a doubtful receipt has a notice of its own; its button
 * puts the receipt on the same list and starts the same printing.
 */
#include "app/receipts/ui/unprinted_receipts.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/kit/input/action.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/stage.h"
#include "app/receipts/receipt_copy.h"

namespace zeq {

namespace {

// Serves both as the key of the notice and as the object name by which the window's list is found.
const QString noticeKey = u"receipt-unprinted"_s;
const QString offerKey = u"receipt-doubtful"_s;
const QString printLabel = u"Хэвлэх"_s;

/// Those that a window's notice names.
class UnprintedReceipts : public QObject {
  public:
    UnprintedReceipts(QWidget* window, const Host& host) : QObject(window), window_(window), host_(host) {
        setObjectName(noticeKey);
    }
    /// Null: none was told of in this window.
    static UnprintedReceipts* of(const QWidget* window) {
        // The class has no meta-object of its own, so the search goes by name and the cast relies
        // on it: no other direct child of the window may bear this name.
        return static_cast<UnprintedReceipts*>(
            window->findChild<QObject*>(noticeKey, Qt::FindDirectChildrenOnly));
    }
    static UnprintedReceipts& in(QWidget* window, const Host& host) {
        UnprintedReceipts* told = of(window);
        // Not leaked: the window is the parent and deletes it.
        return told ? *told : *new UnprintedReceipts(window, host);
    }

    void add(const LocalReceipt& sale) {
        // Whoever has closed the notice knows of those before.
        if (!isTold()) sales_.clear();
        // A receipt told of twice is listed once and moves to the end, as the newest.
        remove(sale);
        sales_.push_back(sale);
        tell();
    }
    void print() {
        printing_.run([this] { return printAll(); }, u"print what is missing"_s);
    }
    void printed(const LocalReceipt& sale) {
        if (remove(sale) && isTold()) tell();
    }

  private:
    bool isTold() const {
        return std::ranges::count(*layerOf(window_).notices(), noticeKey, &Notice::key) > 0;
    }
    bool remove(const LocalReceipt& sale) {
        return std::erase_if(sales_, [&](auto& told) { return told.id == sale.id; }) > 0;
    }

    // Names the six newest and counts the rest. With eight receipts others is 2, so those at 2 to
    // 7 are named and the two before them are only counted.
    QString numbers() const {
        constexpr size_t most = 6;
        const size_t others = sales_.size() - std::min(sales_.size(), most);
        QStringList numbers;
        for (size_t i = others; i < sales_.size(); ++i)
            numbers << u"№"_s + sales_[i].number;
        return numbers.join(u", "_s) + (others > 0 ? u" болон өмнөх %1"_s.arg(others) : QString());
    }
    void tell() {
        if (sales_.empty()) return showNotice(window_, {}, {.key = noticeKey});
        const bool isPrinting = printing_.isRunning();
        NoticeKind kind{.isError = true, .persistent = true, .key = noticeKey};
        // No button while printing runs, as the loop also takes what is added meanwhile.
        if (!isPrinting) {
            kind.offer = std::make_shared<NoticeOffer>(printLabel, [this] { print(); });
        }
        showNotice(window_,
                   u"Баримт %1 "_s.arg(numbers()) + (isPrinting ? u"хэвлэж байна…"_s : u"хэвлэгдсэнгүй."_s),
                   kind);
    }
    // Also what is asked for while another one comes out.
    Task<> printAll() {
        while (!sales_.empty()) {
            // A copy, because printed() erases the element, and the list may change while the
            // printer is awaited. A problem ends the loop with this receipt and those after it
            // still listed, ready for another press.
            const LocalReceipt sale = sales_.front();
            const PrintedAgain answer = co_await printAgain(host_, sale);
            if (answer.problem) {
                showNotice(window_, answer.notice(), {.isError = true});
                co_return;
            }
            printed(sale);
        }
    }

    QWidget* window_;
    const Host& host_;
    std::vector<LocalReceipt> sales_;
    // Retells the notice so that its words and button follow whether printing runs, but doesn't
    // bring back one that was closed.
    Action printing_{window_, [this] {
                         if (isTold()) tell();
                     }};
};

}  // namespace

void tellUnprinted(const QWidget* from, const Host& host, const LocalReceipt& sale) {
    UnprintedReceipts::in(Stage::windowOf(from), host).add(sale);
}

void tellPrinted(const QWidget* from, const LocalReceipt& sale) {
    if (UnprintedReceipts* told = UnprintedReceipts::of(Stage::windowOf(from))) told->printed(sale);
}

void offerReceipt(const QWidget* from, const Host& host, const LocalReceipt& sale, const QString& text,
                  const QString& key) {
    QWidget* window = Stage::windowOf(from);
    // The receipt and the key are copied, since the press comes long after the call. The host is
    // held by reference and has to outlive the notice.
    const auto print = [window, &host, sale, key] {
        UnprintedReceipts& receipts = UnprintedReceipts::in(window, host);
        receipts.add(sale);
        receipts.print();
        showNotice(window, {}, {.key = key});
    };
    showNotice(window, text,
               {.persistent = true, .key = key, .offer = std::make_shared<NoticeOffer>(printLabel, print)});
}
void offerLastReceipt(const QWidget* from, const Host& host, const LocalReceipt& sale, const QString& text) {
    offerReceipt(from, host, sale, text, offerKey);
}

void withdrawOffer(const QWidget* from) {
    showNotice(from, {}, {.isError = true, .key = offerKey});
}

}  // namespace zeq
