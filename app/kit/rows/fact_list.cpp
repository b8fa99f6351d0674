/*
 * Shows labelled values as lines on a card or as painted tiles, and joins them into one text for
 * screen readers. FactList keeps rows_ and the layout in the order of the facts: setFacts() reuses
 * lines of the same kind, inserts or drops others, and then fitValues() finds one text size for
 * the values with an icon, as it does again when the card is reshaped. InfoTiles paints its facts
 * itself, with the boxes for fills and shadows both taken from tile().
 */
#include "app/kit/rows/fact_list.h"

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/toned_tile.h"

namespace zeq {

namespace {

const TextStyle captionStyle{13, TextWeight::strong, {}, 1.3};
const TextStyle detailStyle{18, TextWeight::heavy, {}, 1.3, 0, true};

constexpr int largestValue = 22;
constexpr int smallestValue = 15;
constexpr double cardSide = 18;
constexpr double tileSize = 40;
constexpr double lineGap = 12;
/// Of the room that the label and the value share.
constexpr int labelShare = 2;
constexpr int valueShare = 3;

TextRole valueRole(bool hasIcon, int size) {
    return {.size = size,
            .weight = hasIcon ? TextWeight::heavy : TextWeight::bold,
            .tabular = !hasIcon,
            .lineHeight = 1.35,
            .letterSpacing = hasIcon ? -0.3 : 0};
}

}  // namespace

// "Paid" with "5" and "Due" with "3" become "Paid 5, Due 3"; no facts give an empty text.
QString spokenFacts(const std::vector<FactRow>& facts) {
    QStringList spoken;
    for (const FactRow& fact : facts)
        spoken << fact.label + u' ' + fact.value;
    return spoken.join(u", "_s);
}

FactList::FactList(const QString& key, QWidget* parent)
    : KitCard(KitCardSize::small, key, parent), lines_(column(this)) {
    static_cast<Box*>(lines_)->insets(cardSide, 10);
    whenReshaped(this, [this] { fitValues(); });
}

FactList::Row FactList::makeRow(const FactRow& fact) {
    const bool hasIcon = fact.icon.has_value();
    // The widget stays null until the line is built below, and both texts stay empty until
    // setFacts() fills them.
    Row made{
        fact, nullptr,
        new Label(
            {}, {.size = hasIcon ? 15 : 14, .weight = TextWeight::strong, .colour = &SurfaceTheme::inkMuted},
            {.lines = 3}),
        new Label({}, valueRole(hasIcon, hasIcon ? valueSize_ : smallestValue),
                  {.alignment = Qt::AlignRight | (hasIcon ? Qt::AlignVCenter : Qt::AlignTop),
                   .lines = hasIcon ? 2 : 0})};
    auto* line = row();
    line->insets(0, 8).gap(lineGap);
    if (hasIcon)
        line->add(new TonedTile({.icon = fact.icon, .colourKey = ColourKey(fact.label), .size = tileSize}));
    const Qt::Alignment place = hasIcon ? Qt::AlignVCenter : Qt::AlignTop;
    // The stretch factors split the room 2 to 3, the same shares that fitValues() reckons with.
    line->add(made.label, labelShare, place).add(made.value, valueShare, place);
    made.widget = holder(line);
    return made;
}

void FactList::setFacts(const std::vector<FactRow>& facts) {
    for (size_t i = 0; i < facts.size(); ++i) {
        const FactRow& fact = facts[i];
        // A line is built with or without an icon, so it can serve only a fact of the same kind.
        // Otherwise a new line goes in at i and the old one moves back, where it may fit the next
        // fact: with plain lines A and B, an icon fact followed by a plain one puts a new line
        // first, reuses A and drops B.
        const bool fits = i < rows_.size() && rows_[i].fact.icon.has_value() == fact.icon.has_value();
        if (!fits) {
            Row made = makeRow(fact);
            lines_->insertWidget(static_cast<int>(i), made.widget);
            rows_.insert(rows_.begin() + static_cast<std::ptrdiff_t>(i), made);
        }
        Row& row = rows_[i];
        row.fact = fact;
        row.label->setText(fact.label);
        row.value->setText(fact.value);
        row.value->setObjectName(objectName() + u'-' + fact.label);
    }
    while (rows_.size() > facts.size()) {
        // Hidden at once, because deleteLater() waits for the event loop. Until then the dropped
        // widgets stand behind the lines in use, so positions in lines_ still match rows_.
        rows_.back().widget->hide();
        rows_.back().widget->deleteLater();
        rows_.pop_back();
    }
    fitValues();
}

// All in the size that the longest one allows.
void FactList::fitValues() {
    const Look& look = lookOf(this);
    // What the value gets beside the icon tile: a width of 400 leaves 400 - 36 - 40 - 24 = 300,
    // and three fifths of it are 180.
    const double room = (look.units(width()) - 2 * cardSide - tileSize - 2 * lineGap) * valueShare /
                        (labelShare + valueShare);
    // Without room, as may be before the first layout, the size stays as it is.
    if (room <= 0) return;
    double share = 1;
    for (const Row& row : rows_) {
        // Measured at the largest size and not the present one, so the values can grow again when
        // there is more room.
        const TextStyle style = valueRole(true, largestValue).in(*look.theme);
        if (row.fact.icon)
            share = std::min(share, room / (textWidth(row.fact.value, style, look.textScale) + 2));
    }
    // With a room of 180, a text of 238 gives 180 / 240 = 0.75 and so 16; one of 358 gives 0.5,
    // and 11 is raised to 15.
    const int size = std::max(smallestValue, int(largestValue * share));
    // Lines added meanwhile were made with valueSize_, so an unchanged size leaves nothing to do.
    if (size == valueSize_) return;
    valueSize_ = size;
    for (const Row& row : rows_) {
        if (row.fact.icon) row.value->setRole(valueRole(true, size));
    }
}

void FactList::setTrailing(const QString& label, QWidget* widget) {
    const auto row = std::ranges::find(rows_, label, [](const Row& row) { return row.fact.label; });
    // The list owns the widget even when no line has this label, so it is deleted here.
    if (row == rows_.end()) return delete widget;
    // The earlier control is deleted, so a caller must pass a new one or null, not the one already
    // there.
    delete std::exchange(row->trailing, widget);
    setShown(row->value, !widget);
    if (widget) static_cast<Box*>(row->widget->layout())->add(widget, 0, Qt::AlignVCenter);
}

InfoTiles::InfoTiles(const QString& key, int columns, QWidget* parent)
    : Control(key, parent), columns_(columns) {}

void InfoTiles::setFacts(std::vector<FactRow> facts) {
    facts_ = std::move(facts);
    setAccessibleName(spokenFacts(facts_));
    sizeChanged();
    stateChanged();
}

// The 26 are the 12 above and below the text and the 2 between caption and value in paint().
double InfoTiles::tileHeight() const {
    return 26 + lineHeight(captionStyle, look().textScale) + lineHeight(detailStyle, look().textScale);
}

QSizeF InfoTiles::wishedSize() const {
    // Rounded up: 7 facts in 3 columns need 3 rows. Without facts there are 0 rows and the height
    // would come to -10, hence the limit at 0.
    const int rows = (static_cast<int>(facts_.size()) + columns_ - 1) / columns_;
    return {columns_ * 130 + (columns_ - 1) * 10.0, std::max(0.0, rows * tileHeight() + (rows - 1) * 10)};
}

QRectF InfoTiles::tile(int index) const {
    const double width = (box().width() - (columns_ - 1) * 10) / columns_;
    // Whole-number arithmetic finds the place: in 3 columns, index 4 is column 1 of row 1. At a
    // width of 320 each tile is 100 wide, so that one starts at 110.
    return {index % columns_ * (width + 10), index / columns_ * (tileHeight() + 10), width, tileHeight()};
}

std::vector<ShadowCaster::Cast> InfoTiles::partShadows() const {
    std::vector<Cast> casts;
    // The tiles are painted in one control, so each needs a shadow of its own, with the corner
    // radius that paint() uses.
    for (int i = 0; i < static_cast<int>(facts_.size()); ++i)
        casts.push_back(partCast(tile(i), 18, look().surface().shadowCard));
    return casts;
}

static QColor inkOf(const AppTheme& theme, Tone tone) {
    if (tone == Tone::problem) return theme.surface.dangerTone.ink;
    return tone == Tone::care ? theme.colours.warningText : theme.surface.ink;
}

void InfoTiles::paint(Canvas& canvas, QRectF) {
    const SurfaceTheme& theme = canvas.surface();
    for (int i = 0; i < static_cast<int>(facts_.size()); ++i) {
        const FactRow& fact = facts_[static_cast<size_t>(i)];
        const QRectF tile = this->tile(i);
        canvas.fill(tile, 18, theme.card);
        const double caption = canvas.height(captionStyle);
        const QRectF text = tile.adjusted(14, 12, -14, -12);
        canvas.text({text.left(), text.top(), text.width(), caption}, fact.label,
                    withColour(captionStyle, theme.inkMuted), {.fit = TextFit::shrink});
        canvas.text(text.adjusted(0, caption + 2, 0, 0), fact.value,
                    withColour(detailStyle, inkOf(*canvas.look.theme, fact.tone)),
                    {.alignment = Qt::AlignTop, .fit = TextFit::shrink});
    }
}

}  // namespace zeq
