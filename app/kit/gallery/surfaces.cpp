/*
 * Shows the kit's card at its none, small and large sizes, with a second small one that can be
 * pressed.
 */
#include "app/core/literals.h"
#include "app/kit/gallery/page.h"

namespace zeq::gallery {

static QWidget* card(KitCardSize size, const QString& text, bool works = false) {
    auto* card = new KitCard(size);
    // setLayout() makes the card the owner of the column and of the labels in it.
    card->setLayout(&column()
                         ->insets(18)
                         .gap(4)
                         .add(new Label(text, {.size = 16, .weight = TextWeight::bold}))
                         .add(new Label(u"Өнөөдөр 1 250 000 ₮"_s, {.colour = &SurfaceTheme::inkMuted})));
    // The empty handler is what sets the fourth card apart; the others get none.
    if (works) card->whenPressed([] {});
    return card;
}

static const Page page{
    "surfaces", [] {
        return sheet(
            {{u"Cards"_s,
              line({card(KitCardSize::none, u"Сүүдэргүй"_s), card(KitCardSize::small, u"Бага сүүдэр"_s),
                    card(KitCardSize::large, u"Их сүүдэр"_s), card(KitCardSize::small, u"Дарагддаг"_s, true)},
                   20)}});
    }};

}  // namespace zeq::gallery
