/*
 * Builds one gallery page of input fields: text, search, password, number pad, drop-down, amount
 * and notes. The helper field makes the plain text fields, and the page then adds an error, focus,
 * an eye button or a number pad to some of them. The widgets are created first and grouped into
 * titled lines at the end, so a new one must also be added to the sheet to be seen.
 */
#include "app/core/literals.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/fields/text_area.h"
#include "app/kit/gallery/page.h"
#include "app/kit/kit_text_field.h"

namespace zeq::gallery {

// The decoration is taken by value and moved into the field, so callers can write it in place with
// named members. The name inside hides the function, which is harmless as it does not call itself.
static KitTextField* field(FieldDecoration decoration, const QString& text = {}) {
    auto* field = new KitTextField(u"field"_s, std::move(decoration));
    field->setText(text);
    return field;
}

static const Page page{
    "fields", [] {
        auto* off = field({.label = u"Идэвхгүй"_s}, u"Засах боломжгүй"_s);
        off->setEnabled(false);
        auto* wrong = field({.label = u"Регистр"_s}, u"УБ12"_s);
        wrong->setError(u"Регистрийн дугаар 2 үсэг, 8 цифртэй байна."_s);
        auto* focused = field({.label = u"Үнэ"_s, .suffix = u"₮"_s}, u"12 500"_s);
        // The one field on the page that asks for focus; a second request would compete with it.
        focused->setAutofocus(true);
        auto* search = new KitSearchField(u"search"_s, u"Нэр, код, баркодоор хайх"_s);
        search->setText(u"сүү"_s);
        search->showScanButton(u"Баркод уншуулах"_s);
        auto* password = field({.label = u"Нууц үг"_s}, u"нууц үг"_s);
        addPasswordEye(password);
        auto* discount = field({.label = u"Хөнгөлөлт"_s, .suffix = u"%"_s}, u"10"_s);
        // Adds the pad to an existing field, with decimals allowed and the same % sign as the
        // field's suffix.
        addNumberPad(discount, {.title = u"Хөнгөлөлт"_s, .isDecimal = true, .unit = u"%"_s});
        auto* select = new KitDropdownField(u"select"_s, {.label = u"Ангилал"_s});
        select->setOptions(
            {{.key = u"a"_s, .text = u"Сүү, цагаан идээ"_s}, {.key = u"b"_s, .text = u"Ундаа"_s}});
        // Places count from 0 in the options, so this picks the first and has to come after
        // setOptions.
        select->setSelected(0);
        select->whenChosen([select](int place) { select->setSelected(place); });
        auto* unset = new KitDropdownField(u"unset"_s, {.label = u"Нийлүүлэгч"_s});
        // Has a handler but no options and no selection: the state before a choice is made.
        unset->whenChosen([](int) {});
        // The reverse of the one above: an option is selected, but no handler is connected.
        auto* locked = new KitDropdownField(u"locked"_s, {.label = u"Салбар"_s});
        locked->setOptions({{.key = u"a"_s, .text = u"Өргөө"_s}});
        locked->setSelected(0);
        auto* amount = new AmountField(u"amount"_s, {.label = u"Төлөх дүн"_s, .suffix = u"₮"_s},
                                       AmountField::Size::large);
        amount->setAmount(Tugriks(128500));
        // Has a hint and no label, and no amount is set, so it shows the small line form empty.
        auto* plainAmount =
            new AmountField(u"line"_s, {.hint = u"0"_s, .suffix = u"₮"_s}, AmountField::Size::line);
        auto* note = new KitTextArea(u"note"_s, {.label = u"Тайлбар"_s});
        note->setText(u"Өрөм, ааруул хоёрыг тусад нь савлаж, хүргэлтийн цагаас өмнө бэлдэнэ."_s);
        auto* empty = new KitTextArea(u"empty-note"_s, {.label = u"Шалтгаан"_s}, 2);
        return sheet(
            {{u"Empty, filled, focused"_s,
              line({field({.label = u"Нэр"_s}), field({.label = u"Нэр"_s}, u"Өргөө дэлгүүр"_s), focused})},
             {u"Disabled, error, search"_s,
              line({off, wrong, field({.hint = u"Хайх"_s, .icon = KitIconName::search})})},
             {u"Search, password, number pad"_s, line({search, password, discount})},
             {u"Drop-downs"_s, line({select, unset, locked})},
             {u"Amounts"_s, line({amount, plainAmount})},
             {u"Notes"_s, line({note, empty})}});
    }};

}  // namespace zeq::gallery
