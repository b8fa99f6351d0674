#include "app/members/ui/loyalty_page.h"

#include "app/core/literals.h"
#include "app/kit/box.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/pickers/inspector_form.h"
#include "app/kit/rows/fact_list.h"

namespace zeq {

LoyaltyPage::LoyaltyPage(QWidget* parent) : QWidget(parent) {
    auto* hero = new KitListHero(u"loyalty-hero"_s, u"10 000 ₮ тутамд"_s);
    hero->setFigure({.value = u"0 оноо"_s});
    auto* save = new PanelPrimaryAction(u"loyalty-save"_s, u"Хадгалах"_s, KitIconName::check);
    save->setBlocked(u"Энэ бүртгэл серверт илгээгддэггүй тул кассад хийхгүй."_s);
    hero->setAction(save);
    auto* facts = new FactList(u"loyalty"_s);
    facts->setFacts({{u"Худалдан авалт"_s, u"10 000 ₮"_s},
                     {u"Олгох оноо"_s, u"0 оноо"_s},
                     {u"Онооны үнэ"_s, u"0 ₮"_s},
                     {u"Буцаан ашиглах хувь"_s, u"0%"_s}});
    auto* body = new InspectorBody;
    body->add(hero).add(facts);
    column(this)->add(body).stretch();
}

}  // namespace zeq
