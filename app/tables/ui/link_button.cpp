/*
 * Builds a pressable card around one content widget, which also lends it its accessible name.
 * Whether the button can act decides both its ground and its shadow, so the two change together.
 */
#include "app/tables/ui/link_button.h"

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"

namespace zeq {

KitLinkButton::KitLinkButton(const QString& key, QWidget* content, Work work, QWidget* parent)
    : Surface(&SurfaceTheme::card, 18, &SurfaceTheme::shadowCard, key, parent) {
    setAccessibleName(content->accessibleName());
    // This column becomes the widget's layout, which setCompact later casts back to a Box.
    column(this)->insets(16, 10).add(content);
    whenPressed(std::move(work));
}

void KitLinkButton::setCompact(bool compact) {
    setRadius(compact ? 14 : 18);
    static_cast<Box*>(layout())->insets(compact ? 12 : 16, compact ? 6 : 10);
}

void KitLinkButton::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    canAct() ? canvas.fill(box, radius(), theme.card) : canvas.well(box, radius());
    // The stronger of the two tints wins and they don't add up: full hover with full pressure
    // gives 0.1, not 0.18.
    const double overlay = std::max(0.08 * hover(), 0.1 * pressure());
    if (overlay > 0) canvas.fill(box, radius(), withOpacity(theme.accent, overlay));
}

const Shadows* KitLinkButton::shadows() const {
    return canAct() ? &look().surface().shadowCard : nullptr;
}

KitLinkButton* textLink(const QString& key, const QString& text, Work work) {
    auto* link =
        new KitLinkButton(key, new Label(text, {.size = 15, .weight = TextWeight::bold}), std::move(work));
    link->setCompact(true);
    link->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
    return link;
}

}  // namespace zeq
