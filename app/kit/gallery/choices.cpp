/*
 * Builds gallery pages for segmented choices, toggle chips and keypads in their working, disabled
 * and empty states. The helpers choice and chip create a control and, unless told otherwise,
 * connect a handler that writes the new state back.
 */
#include "app/kit/choices/segmented_choice.h"

#include "app/core/literals.h"
#include "app/kit/fields/keypad.h"
#include "app/kit/gallery/page.h"

namespace zeq::gallery {

namespace {

// Each text serves as both key and label, so texts within one choice should differ. The default
// selection is place 1, the second option, and -1 means nothing is chosen.
KitSegmentedChoice* choice(const QStringList& texts, int selected = 1, bool works = true) {
    auto* choice = new KitSegmentedChoice(u"choice"_s);
    std::vector<ChoiceOption> options;
    for (const QString& text : texts)
        options.push_back({text, text});
    choice->setOptions(std::move(options));
    choice->setSelected(selected);
    // Without a handler the choice is shown as disabled on the page.
    if (works) choice->whenChosen([choice](int place) { choice->setSelected(place); });
    return choice;
}

KitToggleChip* chip(const QString& text, bool selected, bool works = true) {
    auto* chip = new KitToggleChip(u"chip"_s, text);
    chip->setSelected(selected);
    // Reads the present state and sets its opposite, so a press on a selected chip clears it.
    if (works) chip->whenPressed([chip] { chip->setSelected(!chip->isChecked()); });
    return chip;
}

const Page choices{
    "choices", [] {
        const QStringList categories{
            u"Бүгд"_s,   u"Цай, кофе"_s, u"Өглөөний цай"_s,        u"Үндсэн хоол"_s, u"Зууш"_s,
            u"Амттан"_s, u"Ундаа"_s,     u"Алкохолгүй коктейль"_s, u"Хүүхдийн"_s,    u"Сет"_s,
            u"Нэмэлт"_s, u"Боодол"_s,    u"Бэлэг дурсгал"_s};
        auto* expanded = choice({u"Байгууллага"_s, u"Иргэн"_s}, 0);
        expanded->setExpanded(true);
        expanded->setMinimumWidth(400);
        auto* icons = choice({}, 0);
        // Replaces the empty list given through choice, since that helper fills in texts but no
        // icons. The selection is set again afterwards, as place 0 had no option to point to
        // before.
        icons->setOptions({{u"plan"_s, u"Зураглал"_s, KitIconName::floorPlan},
                           {u"list"_s, u"Жагсаалт"_s, KitIconName::menu}});
        icons->setSelected(0);
        return sheet({{u"Segments"_s, line({choice({u"58 мм"_s, u"80 мм"_s}), expanded, icons})},
                      {u"Disabled, nothing chosen"_s,
                       line({choice({u"Нэр"_s, u"Код"_s}, 0, false), choice({u"Нэр"_s, u"Код"_s}, -1)})},
                      {u"Scrolling"_s, line({scrollingChoice(choice(categories, 2))})},
                      {u"Chips"_s, line({chip(u"Тоолсон"_s, true), chip(u"Гэмтсэн"_s, false),
                                         chip(u"Бүгд (24)"_s, false), chip(u"Идэвхгүй"_s, false, false)})}});
    }};

const Page keypads{
    "keypad", [] {
        auto* point = new Keypad;
        // Set on one keypad alone, so it can be compared with the plain one.
        point->setPoint(true);
        auto* off = new Keypad;
        off->setEnabled(false);
        return sheet({{u"Plain, with a point, disabled"_s, line({new Keypad, point, off}, 32)}});
    }};

}  // namespace

}  // namespace zeq::gallery
