#include "app/checkout/ui/sale_cover.h"

#include "app/checkout/checkout.h"
#include "app/core/literals.h"
#include "app/kit/input/scans.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/progress.h"
#include "app/kit/overlays/layer.h"
#include "app/sale/sale.h"

namespace zeq {

void coverWhileKept(const QWidget* screen, Host& host) {
    auto* all = column();
    all->insets(28).gap(14).add(new KitBusyIndicator, 0, Qt::AlignHCenter);
    all->add(new Label(u"Борлуулалт бүртгэж байна…"_s, {.size = 16, .weight = TextWeight::bold},
                       {.alignment = Qt::AlignCenter}));
    QWidget* content = holder(all);
    takeCodes(content, [&host](const QString& code) {
        auto& codes = host.answer(NextCodesState{});
        codes.set(*codes + QStringList(code));
    });
    const Overlay overlay = layerOf(screen).open(content, {.key = u"sale-keeping"_s, .dismissible = false});
    const auto& status = host.answer(LastSaleState{});
    status.watch(content, [&status, overlay] {
        if (!status->isBeingPaid()) overlay.close();
    });
}

}  // namespace zeq
