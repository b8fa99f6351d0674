/*
 * Lays a cover over the screen that can't be dismissed while a sale is paid for and kept. It
 * follows the sale by itself: the sale's status, the codes waiting for the next order and the keys
 * typed early are all watched, and one function brings texts, button and the end of the cover in
 * line with them. The plain variant shows a fixed text and follows nothing.
 */
#include "app/checkout/ui/sale_cover.h"

#include "app/checkout/checkout.h"
#include "app/checkout/ui/take_goods.h"
#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/input/early_keys.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/progress.h"
#include "app/kit/stage.h"
#include "app/sale/sale.h"

namespace zeq {

namespace {

Label* coverText(const QString& text) {
    return new Label(text, {.size = 16, .weight = TextWeight::bold}, {.alignment = Qt::AlignCenter});
}

KeyKeeper* coverContent(Label* text, QWidget* button = nullptr, QWidget* note = nullptr) {
    auto* content = new KeyKeeper;
    auto* all = column(content);
    all->insets(28).gap(14).add(new KitBusyIndicator, 0, Qt::AlignHCenter).add(text);
    if (note) all->add(note);
    if (button) all->add(button, 0, Qt::AlignHCenter);
    return content;
}

}  // namespace

void coverWhilePaid(const QWidget* screen, Host& host, std::function<void()> giveUp) {
    const auto& sale = host.answer(LastSaleState{});
    EarlyKeys& early = EarlyKeys::of(screen);
    // What was typed before the cover must not count as typed during this sale.
    early.forget();
    auto* text = coverText({});
    auto* cancel = new KitButton(u"sale-checking-cancel"_s, u"Болих"_s, KitButtonTone::secondary);
    cancel->setLabel({.text = u"Болих"_s, .shortcut = u"Esc"_s});
    auto* next =
        new Label({}, {.size = 14, .colour = &SurfaceTheme::inkMuted}, {.alignment = Qt::AlignCenter});
    next->setObjectName(u"sale-next-codes"_s);
    KeyKeeper* content = coverContent(text, cancel, next);
    // The stage is asked when the button or Esc is pressed, not when the cover opens: once the
    // sale is past checking, neither gives it up any more.
    const auto giveUpChecks = [&sale, giveUp = std::move(giveUp)] {
        if (sale->stage == LastSaleStatus::checking) giveUp();
    };
    cancel->whenPressed(giveUpChecks);
    // Also in the moment between the kept sale and its window.
    const auto isKeeping = [content] { return content->objectName() == u"sale-keeping"_s; };
    takeOverSale(content, host, {.isChecking = std::not_fn(isKeeping)});
    const Overlay overlay =
        layerOf(screen).open(content, {.dismissible = false, .escape = giveUpChecks, .waits = true});
    // A question has opened in the payment's place.
    QObject::connect(qApp, &QApplication::focusChanged, content, [content, &sale, &early] {
        Stage* stage = Stage::windowOf(content);
        // Something that opened above makes the cover unreachable. What was typed until then
        // wasn't meant for it, so it is dropped, but only during the check: while the sale is
        // kept, the keys belong to the next order.
        const bool isAsked = stage && !stage->layer().isReachable(content);
        if (isAsked && sale->stage == LastSaleStatus::checking) early.forget();
    });
    auto& codes = host.answer(NextCodesState{});
    const auto show = [&sale, &codes, &early, isKeeping, overlay, content, text, cancel, next] {
        // A sale that ends without having been kept closes the cover at once, since no window
        // follows that it would have to wait for.
        if (!sale->isBeingPaid()) {
            if (!isKeeping()) return overlay.close();
            // What comes next opens first: no key falls between the two.
            return void(QMetaObject::invokeMethod(
                content, [overlay] { overlay.close(); }, Qt::QueuedConnection));
        }
        // Read before the name changes below, because the name is the cover's only memory of
        // whether the sale was already being kept. The texts after it rely on the new name.
        const bool wasKeeping = isKeeping(),
                   isKept = sale->isConfirmed || sale->stage == LastSaleStatus::keeping;
        content->setObjectName(isKept ? u"sale-keeping"_s : u"sale-checking"_s);
        // An amount that no window was opened for isn't the next customer's.
        if (isKept && !wasKeeping) early.forget();
        text->setText(isKeeping() ? u"Борлуулалт бүртгэж байна…"_s : u"Шалгаж байна…"_s);
        setShown(cancel, !isKeeping());
        // Who scans on sees that it isn't lost, and doesn't scan it again.
        const QString typed = isKeeping() ? *early.text() : QString();
        // With 2 codes waiting and 45 typed, the line ends in "2 45"; with nothing typed, the
        // blank left at the end is trimmed.
        next->setText(u"Дараагийн захиалга: %1 %2"_s.arg(codes->size()).arg(typed).trimmed());
        setShown(next, !codes->isEmpty() || !typed.isEmpty());
    };
    sale.watch(content, show);
    codes.watch(content, show);
    early.text().watch(content, show);
    // Run once by hand, so that the texts don't have to wait for the first change.
    show();
}

SaleCover::SaleCover(const QWidget* screen, Host& host, const QString& text) {
    KeyKeeper* content = coverContent(coverText(text));
    takeOverSale(content, host);
    // Kept as a member, because nothing in this cover closes it: it has no button, no work for Esc
    // and watches no status.
    overlay_ = layerOf(screen).open(content, {.dismissible = false, .waits = true});
}

}  // namespace zeq
