/*
 * Draws the customer's welcome screen as a small picture, with two centred lines on an accent
 * gradient, and takes no focus.
 */
#include "app/shell/ui/customer_idle_preview.h"

#include "app/core/literals.h"

namespace zeq {

CustomerIdlePreview::CustomerIdlePreview(QWidget* parent) : Control(u"customer-idle-preview"_s, parent) {
    setFocusPolicy(Qt::NoFocus);
}

void CustomerIdlePreview::paint(Canvas& canvas, QRectF box) {
    canvas.fill(box, 18, diagonalAccentGradient(canvas.surface(), box));
    const TextStyle greeting = withHeavyWeight(headlineSize22({.colour = Qt::white}));
    const TextStyle hint{.size = 14, .colour = withOpacity(Qt::white, 0.8)};
    const double height = canvas.height(greeting) + canvas.height(hint);
    // Only the top is moved to centre the pair: in a box 180 high, lines of 50 together start 65
    // below its top. Each line's height is set when it is drawn.
    const QRectF inside = box.adjusted(12, (box.height() - height) / 2, -12, 0);
    const TextPlace place{.alignment = Qt::AlignHCenter, .fit = TextFit::shrink};
    canvas.text({inside.left(), inside.top(), inside.width(), canvas.height(greeting)},
                u"Тавтай морилно уу"_s, greeting, place);
    canvas.text({inside.left(), inside.top() + canvas.height(greeting), inside.width(), canvas.height(hint)},
                u"Таны захиалгыг энд харуулна."_s, hint, place);
}

}  // namespace zeq
