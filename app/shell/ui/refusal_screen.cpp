#include "app/shell/ui/refusal_screen.h"

#include <QCoreApplication>

#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/fields/error_line.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"

namespace zeq {

QWidget* refusalScreen(const QString& message) {
    auto* banner = new Surface(&AppColors::dangerSoft, 18, nullptr, u"startup-refusal"_s);
    auto* text = paragraph(message, {.size = 15, .weight = TextWeight::strong});
    text->setAccessibleName(message);
    column(banner)->insets(16).add(text);

    auto* close = new KitButton(u"startup-refusal-close"_s, u"Хаах"_s);
    close->whenPressed([] { QCoreApplication::exit(1); });
    auto* lines = column();
    lines->insets(24).gap(16).stretch();
    lines->add(new Label(u"Касс нээгдсэнгүй"_s, {.size = 20, .weight = TextWeight::bold}));
    lines->add(banner).add(close, 0, Qt::AlignRight).stretch();
    auto* middle = new QWidget;
    middle->setLayout(lines);

    auto* page = new QWidget;
    row(page)->stretch().add(middle, 4).stretch();
    return page;
}

}  // namespace zeq
