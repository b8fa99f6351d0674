/*
 * Builds gallery pages for signing in, the hub grid and side lists. Helpers create PIN fields,
 * join-code fields and lists in a given state, and entries supplies one set of hub tiles to two
 * grids. Paired widgets get the same data and differ in form or height, which makes their layouts
 * easy to compare.
 */
#include "app/core/literals.h"
#include "app/kit/cards/hub_grid.h"
#include "app/kit/error_line.h"
#include "app/kit/fields/organisation_code_field.h"
#include "app/kit/fields/pin_dots_field.h"
#include "app/kit/gallery/page.h"
#include "app/kit/rows/side_list.h"
#include "app/kit/step_indicator.h"

namespace zeq::gallery {

namespace {

// Covers three states through its defaults: partly filled, filled with an error, and disabled. An
// empty error means there is none.
PinDotsField* pin(const QString& text, const QString& error = {}, bool enabled = true) {
    auto* field = new PinDotsField(u"pin"_s, u"Таны ПИН"_s);
    field->setText(text);
    field->setError(error);
    field->setEnabled(enabled);
    return field;
}

// Works like pin, but has no disabled form.
OrganisationCodeField* code(const QString& text, const QString& error = {}) {
    auto* field = new OrganisationCodeField(u"code"_s);
    field->setText(text);
    field->setError(error);
    return field;
}

const Page signIn{
    "sign-in", [] {
        // The first step alone has a third text; the others leave that member empty.
        const std::vector<StepItem> steps{{u"Код оруулах"_s, u"Байгууллагын код"_s, u"Код"_s},
                                          {u"Зөвшөөрөл"_s, u"Эзэмшигч зөвшөөрнө"_s},
                                          {u"Нэвтрэх"_s, u"Нэр, ПИН-ээр"_s}};
        // This local name hides the column() helper for the rest of the lambda, so a layout cannot
        // be made with it here.
        auto* column = new StepIndicator(StepIndicator::Form::column, steps);
        auto* strip = new StepIndicator(StepIndicator::Form::strip, steps);
        // Both forms stand at the same step, so column and strip can be compared directly.
        column->setCurrent(1);
        strip->setCurrent(1);
        auto* focused = code(u"AB"_s);
        // Set on a single field, as only one widget in a window can hold the keyboard focus.
        focused->setAutofocus(true);
        return sheet(
            {{u"PIN"_s, line({pin(u"12"_s), pin(u"1234"_s, u"ПИН буруу байна."_s), pin({}, {}, false)})},
             {u"Join code"_s, line({focused, code(u"ABC123"_s, u"Ийм код алга."_s)})},
             {u"Steps"_s, line({column, strip})}});
    }};

// Returns a new vector on each call, so the two grids share no entries. The tile with the id rules
// has a lockedReason as well as an open handler, which shows the locked look; the other four leave
// the reason empty.
std::vector<HubEntry> entries() {
    return {{.id = u"items"_s,
             .title = u"Бараа"_s,
             .subtitle = u"Бүртгэл, үнэ, баркод"_s,
             .icon = KitIconName::product,
             .open = [] {}},
            {.id = u"categories"_s,
             .title = u"Ангилал"_s,
             .subtitle = u"Барааг бүлэглэнэ"_s,
             .icon = KitIconName::category,
             .open = [] {}},
            {.id = u"tags"_s,
             .title = u"Шошго"_s,
             .subtitle = u"Барааг шошгоор нь хайж олоход тусална"_s,
             .icon = KitIconName::tag,
             .open = [] {}},
            {.id = u"rules"_s,
             .title = u"Хөнгөлөлт"_s,
             .subtitle = u"Дүрэм, хугацаа"_s,
             .icon = KitIconName::discount,
             .open = [] {},
             .lockedReason = u"Таны эрхээр нээгдэхгүй. Эзэмшигчээс асууна."_s},
            {.id = u"barcodes"_s,
             .title = u"Баркод хэвлэх"_s,
             .subtitle = u"Шошго, үнийн хуудас"_s,
             .icon = KitIconName::barcodePrint,
             .open = [] {}}};
}

const Page hub{"hub", [] {
                   auto* grid = new HubGrid(u"catalog"_s);
                   grid->setEntries(entries());
                   // The same five entries get at least 620 pixels here and at least 190 in the
                   // second grid, to show the roomy and the low layout.
                   grid->setMinimumHeight(620);
                   auto* low = new HubGrid(u"low"_s);
                   low->setEntries(entries());
                   low->setMinimumHeight(190);
                   auto* page = column();
                   page->insets(24).gap(32).add(grid).add(low);
                   return holder(page);
               }};

// Builds a list with a title and an empty-state text. When empty is true, setItems is skipped
// altogether and the list stays as constructed.
KitSideList* list(const QString& key, bool empty) {
    auto* list = new KitSideList(key, u"Энэ ангиллын бараа"_s, u"Бараа алга"_s);
    if (!empty) {
        // Only the first item has a subtitle, and the third has a long name, so uneven rows can be
        // checked together.
        list->setItems(
            {{.id = u"1"_s, .name = u"Сүү 1 л"_s, .subtitle = u"Сүүн бүтээгдэхүүн"_s, .value = u"4 500 ₮"_s},
             {.id = u"2"_s, .name = u"Өрөм"_s, .value = u"12 000 ₮"_s},
             {.id = u"3"_s, .name = u"Үзэмтэй талх, гэрийн аргаар хийсэн"_s, .value = u"3 200 ₮"_s},
             {.id = u"4"_s, .name = u"Ааруул"_s, .value = u"8 000 ₮"_s}});
    }
    list->setMinimumWidth(300);
    return list;
}

const Page sideLists{
    "side-lists", [] {
        auto* low = list(u"low"_s, false);
        // Caps the height at 220 so that four items have little room; the same items stand
        // uncapped beside it.
        low->setMaximumHeight(220);
        return sheet(
            {{u"Whole, low, empty"_s, line({list(u"whole"_s, false), low, list(u"none"_s, true)}, 24)},
             {u"Problem"_s, line({new InlineErrorText(u"Энэ кодтой байгууллага олдсонгүй."_s)})}});
    }};

}  // namespace

}  // namespace zeq::gallery
