/*
 * Builds the widgets that show order lines and the texts around them. lineGroup() stacks ready
 * rows below a head, and shownLine() makes one such row with quantityMark() at its start. Object
 * names are derived from the caller's key, so keys must differ between lines for the parts to be
 * told apart.
 */
#include "app/tables/ui/order_lines.h"

#include "app/core/text.h"
#include "app/kit/marks/label.h"
#include "app/tables/ui/plan_painters.h"

namespace zeq {

namespace {

// Hands the label back so that it can be named within the expression that creates it.
Label* keyed(Label* label, const QString& key) {
    label->setObjectName(key);
    return label;
}

}  // namespace

void UnsentFrame::paint(Canvas& canvas, QRectF box) {
    // Nothing is filled, so the ground behind shows through; the dashes take the muted ink at 0.6
    // opacity.
    const DashedOutlineStyle style{
        .fill = Qt::transparent, .border = withOpacity(canvas.surface().inkMuted, 0.6), .dashed = true};
    DashedOutlinePainter{.style = style, .radius = radius()}.paint(canvas.painter, box);
}

Surface* lineGroup(const QString& key, const GroupHead& head, const std::vector<QWidget*>& rows) {
    // Only the outer surface depends on isUnsent; head and rows are laid out alike in both.
    Surface* card = head.isUnsent ? new UnsentFrame(key)
                                  : new Surface(&SurfaceTheme::card, 18, &SurfaceTheme::shadowCard, key);
    auto* title = keyed(new Label(head.title, {.size = 13, .weight = TextWeight::heavy}), head.titleKey);
    auto* note = keyed(
        new Label(head.note, {.size = 12, .weight = TextWeight::strong, .colour = &SurfaceTheme::inkMuted}),
        head.noteKey);
    auto* all = column(card);
    all->insets(14, 10).gap(6).add(&row()->gap(8).add(title, 1).add(note));
    for (QWidget* line : rows)
        all->add(line);
    return card;
}

QWidget* quantityMark(const QString& key, Thousandths quantity) {
    auto* mark = keyed(new Label(formatThousandths(quantity) + u'×',
                                 {.size = 15, .weight = TextWeight::heavy, .tabular = true}),
                       key);
    // Keeps the mark at its own size, so the name beside it gets the spare width.
    mark->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    return mark;
}

// The quantity comes apart from the line, so a row can show a part of what was ordered. A key "a"
// names the row itself, "a-qty" its quantity and "a-note" its note, which exists only if the line
// has one.
QWidget* shownLine(const QString& key, Thousandths quantity, const OrderLine& line, const QString& end,
                   bool isAmount) {
    auto* texts = column();
    texts->add(new Label(line.product.name, {.size = 15, .weight = TextWeight::strong}, {.lines = 2}));
    if (!line.note.isEmpty())
        texts->add(keyed(new Label(u"– "_s + line.note, {.size = 13, .colour = &SurfaceTheme::inkMuted}),
                         key + u"-note"_s));
    // An amount stands out in bold ink; other text at the end stays regular and muted.
    auto* last = new Label(end, {.size = 14,
                                 .weight = isAmount ? TextWeight::bold : TextWeight::regular,
                                 .colour = isAmount ? &SurfaceTheme::ink : &SurfaceTheme::inkMuted,
                                 .tabular = true});
    QWidget* all = holder(&row()
                               ->gap(10)
                               .add(quantityMark(key + u"-qty"_s, quantity), 0, Qt::AlignTop)
                               .add(texts, 1)
                               .add(last));
    all->setObjectName(key);
    return all;
}

Label* tableTitle(const QString& key) {
    return keyed(
        new Label({}, {.size = 22, .weight = TextWeight::heavy, .lineHeight = 1.25, .letterSpacing = -0.3},
                  {.lines = 2}),
        key);
}

Label* mutedLine(const QString& key) {
    return keyed(
        new Label({}, {.size = 13, .colour = &SurfaceTheme::inkMuted, .tabular = true}, {.lines = 2}), key);
}

}  // namespace zeq
