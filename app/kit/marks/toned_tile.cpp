/*
 * Picks a tone for a thing and paints its disc with a letter or an icon. A `ColourKey` boils a
 * text or number down to a place from 0 to 5, `RowMark` chooses between key, fixed tone and its
 * own content, and `TonedTile` puts such a mark into a layout.
 */
#include "app/kit/marks/toned_tile.h"

#include "app/core/text.h"

namespace zeq {

ColourKey::ColourKey(const QString& text) {
    quint32 hash = 0;
    for (const QChar unit : text)
        hash = (hash * 31 + unit.unicode()) & 0x7FFF'FFFF;
    place_ = static_cast<int>(hash % 6);
}

TonePair paletteColorFor(const SurfaceTheme& theme, const ColourKey& key) {
    // The place is not checked here: both constructors of the key keep it below 6.
    return theme.tones()[static_cast<size_t>(key.place())];
}

void paintTonedDisc(Canvas& canvas, QRectF box, const TonePair& tone) {
    QLinearGradient gradient(box.topLeft(), box.bottomRight());
    gradient.setColorAt(0, tone.background);
    gradient.setColorAt(1, mixed(tone.background, tone.foreground, 0.18));
    canvas.fill(box, box.width(), gradient);
}

void paintMonogram(Canvas& canvas, QRectF box, const QString& name, const TonePair& tone) {
    paintTonedDisc(canvas, box, tone);
    // A letter of its disc's size: it must not grow with the text scale out of it.
    const TextStyle letter{qRound(0.42 * box.width()), TextWeight::heavy, tone.foreground, 1, 0, true};
    // Trimmed first, so that a leading blank does not become the letter.
    paintText(canvas.painter, box, firstCharacters(name.trimmed(), 1).toUpper(), letter,
              {.alignment = Qt::AlignCenter, .fit = TextFit::overflow});
}

void paintIconTile(Canvas& canvas, QRectF box, KitIconName icon, const TonePair& tone) {
    paintTonedDisc(canvas, box, tone);
    const double size = 0.46 * box.width();
    canvas.icon({box.center() - QPointF(size, size) / 2, QSizeF(size, size)}, icon, tone.foreground);
}

TonePair RowMark::toneIn(const SurfaceTheme& theme) const {
    // A fixed tone beats the key, and the key beats the content. An icon counts by its number, so
    // renumbering the icons changes their tones.
    if (tone) return theme.*tone;
    if (colourKey) return paletteColorFor(theme, *colourKey);
    return paletteColorFor(theme, icon ? ColourKey(static_cast<qint64>(*icon)) : ColourKey(name));
}

void RowMark::paint(Canvas& canvas, QRectF box) const {
    const double side = sizeIn(canvas.look);
    // The side comes from the mark and not from the box: 44 at a text scale of 1.5 gives 57.2, as
    // growth ends at 1.3.
    const QRectF disc(box.left(), box.center().y() - side / 2, side, side);
    if (icon) {
        paintIconTile(canvas, disc, *icon, toneIn(canvas.surface()));
    } else {
        paintMonogram(canvas, disc, name, toneIn(canvas.surface()));
    }
}

TonedTile::TonedTile(RowMark mark, const QString& key, QWidget* parent)
    : Control(key, parent), mark_(std::move(mark)) {
    // The name is read out even where an icon is drawn in place of its letter.
    setAccessibleName(mark_.name);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void TonedTile::setMark(RowMark mark) {
    mark_ = std::move(mark);
    setAccessibleName(mark_.name);
    updateGeometry();
    update();
}

}  // namespace zeq
