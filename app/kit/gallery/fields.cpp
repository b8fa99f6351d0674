#include "app/core/text.h"
#include "app/kit/gallery/page.h"
#include "app/kit/kit_text_field.h"

namespace zeq::gallery {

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
        focused->setAutofocus(true);
        return sheet(
            {{u"Empty, filled, focused"_s,
              line({field({.label = u"Нэр"_s}), field({.label = u"Нэр"_s}, u"Өргөө дэлгүүр"_s), focused})},
             {u"Disabled, error, search"_s,
              line({off, wrong, field({.hint = u"Хайх"_s, .icon = KitIconName::search})})}});
    }};

}  // namespace zeq::gallery
