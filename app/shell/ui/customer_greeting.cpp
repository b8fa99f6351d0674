/*
 * Switches one centred column between a welcome and thanks after a sale. The widgets are made once
 * and `showSnapshot` changes their texts and visibility; only the seal is made and deleted with
 * the phase, and `seal_` being set also records that thanks are showing.
 */
#include "app/shell/ui/customer_greeting.h"

#include "app/core/text.h"
#include "app/kit/brand/brand_marks.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"

namespace zeq {

CustomerGreeting::CustomerGreeting()
    : mark_(new FloatBob(u"customer-mark"_s)),
      sealPlace_(new QWidget),
      title_(new Label({},
                       {.size = 44, .weight = TextWeight::heavy, .lineHeight = 1.2, .letterSpacing = -0.8},
                       {.alignment = Qt::AlignCenter, .fit = TextFit::shrink})),
      subtitle_(paragraph({}, {.size = 20, .colour = &SurfaceTheme::inkMuted}, Qt::AlignHCenter)),
      change_(new KitListHero(u"customer-change"_s, u"Хариулт"_s)) {
    // Gives the empty place its layout now: `showSnapshot` casts it to a `Box` and adds the seal
    // there.
    column(sealPlace_);
    auto* lines = column();
    lines->gap(12)
        .stretch()
        .add(mark_, 0, Qt::AlignHCenter)
        .add(sealPlace_, 0, Qt::AlignHCenter)
        .space(8)
        .add(title_)
        .add(subtitle_)
        .space(8)
        .add(change_)
        .stretch();
    auto* middle = holder(lines);
    middle->setMaximumWidth(lookOf(this).px(560));
    row(this)->stretch().add(middle, 4).stretch();
}

void CustomerGreeting::showSnapshot(const CustomerSnapshot& snapshot) {
    const bool isThanks = snapshot.phase == CustomerPhase::thanks;
    setObjectName(isThanks ? u"customer-thanks"_s : u"customer-idle"_s);
    title_->setText(isThanks ? u"Баярлалаа!"_s : u"Тавтай морилно уу"_s);
    subtitle_->setText(isThanks ? u"Үйлчлүүлсэнд баярлалаа."_s : u"Таны захиалгыг энд харуулна."_s);
    setShown(mark_, !isThanks);
    // Change below one tugrik, zero included, leaves the figure hidden.
    const bool hasChange = isThanks && snapshot.change >= Tugriks(1);
    setShown(change_, hasChange);
    if (hasChange) change_->setFigure({.value = formatMoney(snapshot.change)});
    // It draws itself once: each sale has its own.
    if (isThanks == bool(seal_)) return;
    // Reached only when the phase changed, so further snapshots of the same thanks leave the seal
    // as it is.
    if (isThanks) {
        seal_ = new SuccessSeal(u"customer-seal"_s, 150);
        static_cast<Box*>(sealPlace_->layout())->add(seal_);
    } else {
        // The pointer is cleared as well, or the next thanks would find it set and make no seal.
        delete std::exchange(seal_, nullptr);
    }
}

}  // namespace zeq
