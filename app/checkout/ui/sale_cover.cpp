#include "app/checkout/ui/sale_cover.h"

#include "app/checkout/checkout.h"
#include "app/checkout/ui/take_goods.h"
#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/input/scans.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/progress.h"
#include "app/sale/sale.h"

namespace zeq {

namespace {

Label* coverText(const QString& text) {
    return new Label(text, {.size = 16, .weight = TextWeight::bold}, {.alignment = Qt::AlignCenter});
}

QWidget* coverContent(Label* text, QWidget* button = nullptr, QWidget* note = nullptr) {
    auto* all = column();
    all->insets(28).gap(14).add(new KitBusyIndicator, 0, Qt::AlignHCenter).add(text);
    if (note) all->add(note);
    if (button) all->add(button, 0, Qt::AlignHCenter);
    return holder(all);
}

void keepForNext(Host& host, const QString& code) {
    auto& codes = host.answer(NextCodesState{});
    codes.set(*codes + QStringList(code));
}

}  // namespace

void coverWhilePaid(const QWidget* screen, Host& host, std::function<void()> giveUp) {
    const auto& sale = host.answer(LastSaleState{});
    auto* text = coverText({});
    auto* cancel = new KitButton(u"sale-checking-cancel"_s, u"Болих"_s, KitButtonTone::secondary);
    cancel->setLabel({.text = u"Болих"_s, .shortcut = u"Esc"_s});
    auto* next =
        new Label({}, {.size = 14, .colour = &SurfaceTheme::inkMuted}, {.alignment = Qt::AlignCenter});
    next->setObjectName(u"sale-next-codes"_s);
    QWidget* content = coverContent(text, cancel, next);
    const auto giveUpChecks = [&sale, giveUp = std::move(giveUp)] {
        if (sale->stage == LastSaleStatus::checking) giveUp();
    };
    cancel->whenPressed(giveUpChecks);
    takeCodes(content, [content, &host, &sale](const QString& code) {
        sale->stage == LastSaleStatus::keeping ? keepForNext(host, code) : addMeanwhile(content, host, code);
    });
    const Overlay overlay =
        layerOf(screen).open(content, {.dismissible = false, .escape = giveUpChecks, .waits = true});
    auto& codes = host.answer(NextCodesState{});
    const auto show = [&sale, &codes, overlay, content, text, cancel, next] {
        if (!sale->isBeingPaid()) return overlay.close();
        const bool isKeeping = sale->stage == LastSaleStatus::keeping;
        content->setObjectName(isKeeping ? u"sale-keeping"_s : u"sale-checking"_s);
        text->setText(isKeeping ? u"Борлуулалт бүртгэж байна…"_s : u"Шалгаж байна…"_s);
        setShown(cancel, !isKeeping);
        // Who scans on sees that it isn't lost, and doesn't scan it again.
        next->setText(u"Дараагийн захиалга: %1"_s.arg(codes->size()));
        setShown(next, !codes->isEmpty());
    };
    sale.watch(content, show);
    codes.watch(content, show);
    show();
}

SaleCover::SaleCover(const QWidget* screen, Host& host, const QString& text) {
    QWidget* content = coverContent(coverText(text));
    takeCodes(content, [&host](const QString& code) { keepForNext(host, code); });
    overlay_ = layerOf(screen).open(content, {.dismissible = false, .waits = true});
}

}  // namespace zeq
