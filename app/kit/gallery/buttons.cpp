/*
 * Shows the kit's button in its tones and states on one gallery page. The helper makes a button
 * with or without work, and the page's function sorts these into rows and sets the special states
 * by hand.
 */
#include "app/core/literals.h"
#include "app/kit/gallery/page.h"
#include "app/kit/kit_button.h"

namespace zeq::gallery {

static KitButton* button(const QString& text, KitButtonTone tone, bool works = true) {
    auto* button = new KitButton(u"button"_s, text, tone);
    // The empty work does nothing when pressed, but a button without any is shown as disabled.
    if (works) button->whenPressed([] {});
    return button;
}

static const Page page{
    "buttons", [] {
        using enum KitButtonTone;
        const std::vector<std::pair<QString, KitButtonTone>> tones{
            {u"Хадгалах"_s, primary}, {u"Болих"_s, secondary}, {u"Дэлгэрэнгүй"_s, quiet},
            {u"Устгах"_s, danger},    {u"Өдөр нээх"_s, tonal}, {u"Үргэлжлүүлэх"_s, onViolet}};
        std::vector<QWidget*> usable, disabled;
        // One list feeds both rows, so a tone added above appears usable and disabled, in the same
        // order.
        for (const auto& [text, tone] : tones) {
            usable.push_back(button(text, tone));
            disabled.push_back(button(text, tone, false));
        }
        auto* kitchen = button({}, primary);
        kitchen->setLabel({u"Захиалах"_s, u"3"_s, u" F9"_s});
        kitchen->setIcon(KitIconName::orders);
        auto* blocked = button(u"Төлбөр авах"_s, primary);
        // Unlike the disabled ones, this button has work and carries the reason that blocks it.
        blocked->setBlocked(u"Эхлээд өдрөө нээнэ үү."_s);
        auto* busy = button(u"Хэвлэж байна"_s, secondary);
        busy->setBusy(true);
        auto* small = button(u"Жижиг"_s, tonal);
        small->setSmallText(true);
        small->setCompact(true);
        auto* focused = button(u"Фокустай"_s, primary);
        focused->setAutofocus(true);
        return sheet(
            {{u"Tones"_s, line(usable)},
             {u"Disabled"_s, line(disabled)},
             {u"Label, blocked, busy, compact, focus"_s, line({kitchen, blocked, busy, small, focused})}});
    }};

}  // namespace zeq::gallery
