/*
 * Keeps one lasting error notice per window that lists the receipts that failed to print. The
 * numbers live in a property of the window, and tell() rewrites both the property and the notice
 * whenever the list changes. The property counts only while the notice is still up.
 */
#include "app/printing/ui/unprinted_receipts.h"

#include <QWidget>
#include <algorithm>

#include "app/core/literals.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/stage.h"

namespace zeq {

namespace {

const QString noticeKey = u"receipt-unprinted"_s;
constexpr const char* toldNumbers = "unprintedReceipts";
constexpr qsizetype most = 6;

bool isTold(const QWidget* from) {
    return std::ranges::count(*layerOf(from).notices(), noticeKey, &Notice::key) > 0;
}

void tell(QWidget* window, const QStringList& numbers) {
    window->setProperty(toldNumbers, numbers);
    if (numbers.isEmpty()) return showNotice(window, {}, {.key = noticeKey});
    // Only the last six are named. With eight, the text lists the newest six and adds that 2
    // earlier ones remain; with six or fewer, `others` isn't positive.
    const qsizetype others = numbers.size() - most;
    QString text = numbers.last(std::min(numbers.size(), most)).join(u", "_s);
    if (others > 0) text += u" болон өмнөх %1"_s.arg(others);
    showNotice(window, u"Баримт %1 хэвлэгдсэнгүй. \"Баримт\" (F7) хэсгээс дахин хэвлэнэ үү."_s.arg(text),
               {.isError = true, .persistent = true, .key = noticeKey});
}

}  // namespace

void tellUnprinted(const QWidget* from, const QString& number) {
    QWidget* window = Stage::windowOf(from);
    // If the notice is gone, the old numbers are dropped and the list starts again with this one.
    const QStringList told = isTold(from) ? window->property(toldNumbers).toStringList() : QStringList();
    tell(window, told + QStringList{u"№"_s + number});
}

void tellPrinted(const QWidget* from, const QString& number) {
    QWidget* window = Stage::windowOf(from);
    QStringList numbers = window->property(toldNumbers).toStringList();
    // A receipt that wasn't listed changes nothing, so the notice isn't shown anew for it.
    if (isTold(from) && numbers.removeAll(u"№"_s + number) > 0) tell(window, numbers);
}

}  // namespace zeq
