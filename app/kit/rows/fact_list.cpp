#include "app/kit/rows/fact_list.h"

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/toned_tile.h"

namespace zeq {

namespace {

const TextStyle captionStyle{13, TextWeight::strong, {}, 1.3};
const TextStyle detailStyle{18, TextWeight::heavy, {}, 1.3, 0, true};

}  // namespace

QString spokenFacts(const std::vector<FactRow>& facts) {
    QStringList spoken;
    for (const FactRow& fact : facts)
        spoken << fact.label + u' ' + fact.value;
    return spoken.join(u", "_s);
}

FactList::FactList(const QString& key, QWidget* parent)
    : KitCard(KitCardSize::small, key, parent), lines_(column(this)) {
    static_cast<Box*>(lines_)->insets(18, 10);
}

FactList::Row FactList::makeRow(const FactRow& fact) {
    const bool hasIcon = fact.icon.has_value();
    Row made{
        fact, nullptr,
        new Label(
            {}, {.size = hasIcon ? 15 : 14, .weight = TextWeight::strong, .colour = &SurfaceTheme::inkMuted},
            {.lines = 2}),
        new Label({},
                  {.size = hasIcon ? 22 : 15,
                   .weight = hasIcon ? TextWeight::heavy : TextWeight::bold,
                   .tabular = !hasIcon,
                   .lineHeight = 1.35,
                   .letterSpacing = hasIcon ? -0.3 : 0},
                  {.alignment = Qt::AlignRight | (hasIcon ? Qt::AlignVCenter : Qt::AlignTop),
                   .lines = hasIcon ? 1 : 0,
                   .fit = hasIcon ? TextFit::shrink : TextFit::ellipsis})};
    auto* line = row();
    line->insets(0, 8).gap(12);
    if (hasIcon)
        line->add(new TonedTile({.icon = fact.icon, .colourKey = ColourKey(fact.label), .size = 40}));
    const Qt::Alignment place = hasIcon ? Qt::AlignVCenter : Qt::AlignTop;
    line->add(made.label, 2, place).add(made.value, 3, place);
    made.widget = holder(line);
    return made;
}

void FactList::setFacts(const std::vector<FactRow>& facts) {
    for (size_t i = 0; i < facts.size(); ++i) {
        const FactRow& fact = facts[i];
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
        rows_.back().widget->hide();
        rows_.back().widget->deleteLater();
        rows_.pop_back();
    }
}

void FactList::setTrailing(const QString& label, QWidget* widget) {
    const auto row = std::ranges::find(rows_, label, [](const Row& row) { return row.fact.label; });
    if (row == rows_.end()) return delete widget;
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

double InfoTiles::tileHeight() const {
    return 26 + lineHeight(captionStyle, look().textScale) + lineHeight(detailStyle, look().textScale);
}

QSizeF InfoTiles::wishedSize() const {
    const int rows = (static_cast<int>(facts_.size()) + columns_ - 1) / columns_;
    return {columns_ * 130 + (columns_ - 1) * 10.0, std::max(0.0, rows * tileHeight() + (rows - 1) * 10)};
}

QRectF InfoTiles::tile(int index) const {
    const double width = (box().width() - (columns_ - 1) * 10) / columns_;
    return {index % columns_ * (width + 10), index / columns_ * (tileHeight() + 10), width, tileHeight()};
}

std::vector<ShadowCaster::Cast> InfoTiles::partShadows() const {
    std::vector<Cast> casts;
    for (int i = 0; i < static_cast<int>(facts_.size()); ++i)
        casts.push_back(partCast(tile(i), 18, look().surface().shadowCard));
    return casts;
}

static QColor inkOf(const AppTheme& theme, TextTone tone) {
    if (tone == TextTone::danger) return theme.surface.dangerTone.ink;
    return tone == TextTone::warning ? theme.colours.warningText : theme.surface.ink;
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
