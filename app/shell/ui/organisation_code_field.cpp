/*
 * Draws a join code as six cells, three for letters and three for digits, with a bar between the
 * groups. The base class keeps the text and the caret's state; taken() decides which character
 * fits the next cell. The cells' geometry is worked out from the width alone, and height, shadows
 * and painting all use it, so they agree. The dash is drawn or spoken but isn't part of text().
 */
#include "app/shell/ui/organisation_code_field.h"

#include "app/core/literals.h"
#include "app/kit/fields/error_line.h"
#include "app/kit/fields/field_ground.h"

namespace zeq {

namespace {

// Cells before this index take letters, those from it on take digits.
constexpr int letters = 3;

bool isNarrow(double width) {
    return width < 360;
}
double gap(double width) {
    return isNarrow(width) ? 6 : 10;
}
// The room between the third and fourth cells, which replaces the ordinary gap there. Six cells
// thus have four gaps and one slot.
double barSlot(double width) {
    return isNarrow(width) ? 24 : 28;
}

TextStyle labelStyle(const Look& look) {
    return {13, TextWeight::bold, look.surface().inkMuted};
}

}  // namespace

OrganisationCodeField::OrganisationCodeField(const QString& key, QWidget* parent)
    : CodeEntry(key, u"Байгууллагын код"_s, 6, parent) {
    // The sizes come from this class's overrides, which the base constructor can't reach while it
    // runs.
    sizeChanged();
}

// The place follows from how much is kept. After "AB" a typed "c" becomes "C"; after "ABC" a "d"
// yields a null character. Letters outside A to Z, Cyrillic ones too, are refused.
QChar OrganisationCodeField::taken(const QString& kept, QChar typed) const {
    const QChar capital = typed >= u'a' && typed <= u'z' ? typed.toUpper() : typed;
    if (kept.size() < letters) return capital >= u'A' && capital <= u'Z' ? capital : QChar();
    return typed >= u'0' && typed <= u'9' ? typed : QChar();
}

// The dash appears with the first digit: "ABC" stays as it is, "ABC1" reads "ABC-1".
QString OrganisationCodeField::accessibleValue() const {
    return text().size() > letters ? text().first(letters) + u'-' + text().sliced(letters) : text();
}

double OrganisationCodeField::cellHeight(double width) const {
    // At width 560 a cell is (560 - 28 - 40) / 6 = 82 wide, and 102.5 is cut to 96. At 264 it is
    // 36 wide, and 45 is lifted to 56.
    return std::clamp((width - barSlot(width) - 4 * gap(width)) / 6 * 1.25, 56.0, 96.0);
}

double OrganisationCodeField::labelHeight() const {
    return lineHeight(labelStyle(look()), look().textScale) + 8;
}

// The 8 above the error line must match the one in paint(), or the line won't fit.
std::optional<double> OrganisationCodeField::heightAt(double width) const {
    const double below = error().isEmpty() ? 0 : 8 + errorLineHeight(look(), error(), width);
    return labelHeight() + cellHeight(width) + below;
}

QRectF OrganisationCodeField::cell(int index) const {
    const double width = box().width();
    const double one = (width - barSlot(width) - 4 * gap(width)) / 6;
    // From the fourth cell on, the slot replaces a gap already counted. At width 560, cell 3
    // starts at 3 * 92 + 18 = 294, which is 28 after cell 2 ends at 266.
    const double left = index * (one + gap(width)) + (index < letters ? 0 : barSlot(width) - gap(width));
    return {left, labelHeight(), one, cellHeight(width)};
}

// Filled cells are raised, and with the caret the next empty one too. A full code has no such next
// cell.
bool OrganisationCodeField::isRaised(int index) const {
    return index < text().size() || (hasCaret() && index == text().size());
}

std::vector<ShadowCaster::Cast> OrganisationCodeField::partShadows() const {
    std::vector<Cast> casts;
    // A disabled field casts no shadows: the loop's condition fails at the first step.
    for (int i = 0; i < length() && isEnabled(); ++i) {
        if (isRaised(i)) casts.push_back(partCast(cell(i), 18, look().surface().shadowCard));
    }
    return casts;
}

void OrganisationCodeField::paintCell(Canvas& canvas, int index) const {
    const SurfaceTheme& theme = canvas.surface();
    const QRectF cell = this->cell(index);
    const double mark = 0.42 * cell.height();
    // Cells don't grow with the text scale, so their characters don't either.
    TextStyle style{qRound(mark), TextWeight::heavy, theme.ink, 1, 0, true};
    // Follows filled() in fractions: at 2.5, cells 0 and 1 are fully raised and cell 2 half. The
    // caret's cell is raised at once.
    const double raised = hasCaret() && index == text().size() ? 1 : std::clamp(filled() - index, 0.0, 1.0);
    paintFieldGround(canvas, cell, 18, mixed(theme.well, theme.card, raised));
    QString character = text().mid(index, 1);
    if (character.isEmpty()) {
        if (hasCaret() && index == text().size()) {
            canvas.fill({cell.center().x() - 1.5, cell.center().y() - mark / 2, 3, mark}, 2, theme.accent);
            return;
        }
        // An empty cell without the caret shows a faint sample of what belongs there.
        character = index < letters ? u"A"_s : u"0"_s;
        style.weight = TextWeight::bold;
        style.colour = withOpacity(theme.inkMuted, 0.3);
    }
    paintText(canvas.painter, cell, character, style,
              {.alignment = Qt::AlignCenter, .fit = TextFit::overflow});
}

void OrganisationCodeField::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    canvas.painter.setOpacity(isEnabled() ? 1 : 0.5);
    canvas.text({0, 0, box.width(), labelHeight() - 8}, label(), labelStyle(canvas.look));
    for (int i = 0; i < length(); ++i)
        paintCell(canvas, i);
    const double bar = barSlot(box.width()) / 2;
    // The bar is centred in the slot: at width 560 its middle is (266 + 294) / 2 = 280 and it runs
    // from 273 to 287.
    const double middle = (cell(letters - 1).right() + cell(letters).left()) / 2;
    canvas.fill({middle - bar / 2, cell(0).center().y() - 2, bar, 4}, 2, withOpacity(theme.inkMuted, 0.5));
    const double below = cell(0).bottom() + 8;
    if (!error().isEmpty()) paintErrorLine(canvas, {0, below, box.width(), box.bottom() - below}, error());
}

}  // namespace zeq
