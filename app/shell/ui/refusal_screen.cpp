/*
 * Builds the page shown when the till can't start: a headline, a banner with the reason, and a
 * button that ends the program. The reason stands in a bare `QLabel` so that it can be selected,
 * and therefore takes its font and colour from the look by hand.
 */
#include "app/shell/ui/refusal_screen.h"

#include <QCoreApplication>
#include <QLabel>

#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/narrow.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/drawing.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

constexpr double widest = 560;

/// Whoever calls for help can copy it.
QLabel* copyableText(const QString& text) {
    auto* label = new QLabel(text);
    // By default `QLabel` guesses the format, and a message with tags in it would be shown as rich
    // text.
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    label->setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
    whenReshaped(label, [label] {
        const Look& look = lookOf(label);
        // Without any spacing the font joins the two hyphens of "--api-url" into one.
        label->setFont(fontOf({.size = 14, .weight = TextWeight::heavy, .letterSpacing = 0.05}, look.scale));
        QPalette colours = label->palette();
        colours.setColor(QPalette::WindowText, look.surface().onDanger);
        label->setPalette(colours);
    });
    return label;
}

}  // namespace

// The page comes without a parent, so the caller has to take it over.
QWidget* refusalScreen(const QString& message) {
    auto* banner =
        new Surface(&SurfaceTheme::dangerSolid, 18, &SurfaceTheme::glowDanger, u"startup-refusal"_s);
    banner->setAccessibleName(message);
    auto* icon = plainIcon(KitIconName::alert, 18, &SurfaceTheme::onDanger);
    row(banner)->insets(14, 11).gap(10).add(icon, 0, Qt::AlignVCenter).add(copyableText(message), 1);

    auto* close = new KitButton(u"startup-refusal-close"_s, u"Хаах"_s);
    // Ends the event loop with 1 and not 0, so whoever started the program can tell this from an
    // ordinary end.
    close->whenPressed([] { QCoreApplication::exit(1); });
    auto* page = new QWidget;
    auto* lines = column(page);
    lines->insets(24).gap(16).stretch();
    lines->add(new Label(u"Касс нээгдсэнгүй"_s, {.size = 20, .weight = TextWeight::bold}));
    // This last stretch and the one above the headline share the spare height, which keeps the
    // lines in the middle.
    lines->add(banner).add(close, 0, Qt::AlignRight).stretch();
    whenReshaped(page, [page] { keepNarrow(page, widest); });
    return page;
}

}  // namespace zeq
