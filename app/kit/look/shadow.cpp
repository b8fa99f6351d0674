/*
 * Paints the blurred shadows of widgets onto the backdrop beneath them, and has a backdrop painted
 * again where its shadows changed. For painting, a search through the backdrop's children lists
 * the shadows near the region, and each is drawn from a cached, blurred tile. For changes, a watch
 * object that belongs to the backdrop compares a new search with the last one and with what was
 * painted since. Only updateShadowsOn creates a watch; painting just reports to one that exists.
 * Sizes in tiles are device pixels, places in the search are the backdrop's pixels.
 */
#include "app/kit/look/shadow.h"

#include <QAbstractScrollArea>
#include <QCache>
#include <QCoreApplication>
#include <QEvent>
#include <QPainter>
#include <QPainterPath>
#include <QPixmap>
#include <algorithm>
#include <cmath>

#include "app/kit/look/look.h"
#include "app/kit/look/nine_parts.h"
#include "app/kit/motion/motion_effect.h"

namespace zeq {

namespace {

// The picture is larger than its box by `spread` on each side, which is where the blur runs out.
struct Tile {
    QPixmap picture;
    int spread = 0;
};

struct TileKey {
    QRgb colour;
    int width, height, radius, blur;
    bool operator==(const TileKey&) const = default;
};

size_t qHash(const TileKey& key, size_t seed) {
    return qHashMulti(seed, key.colour, key.width, key.height, key.radius, key.blur);
}

// Three passes of a moving average come close to a Gaussian.
void blurLines(std::vector<float>& values, int width, int height, int reach) {
    // The averages go to a line of their own, since the sum still has to subtract old values that
    // lie behind x. With reach 1, the row 0 0 90 0 0 becomes 0 30 30 30 0 after one pass.
    std::vector<float> line(static_cast<size_t>(width));
    const float share = 1.0F / static_cast<float>(2 * reach + 1);
    for (int y = 0; y < height; ++y) {
        float* row = values.data() + static_cast<size_t>(y) * static_cast<size_t>(width);
        for (int pass = 0; pass < 3; ++pass) {
            float sum = 0;
            // The window starts at x = 0 with its right half only. What lies outside the row
            // counts as zero, so the edges need empty room.
            for (int x = 0; x <= reach && x < width; ++x)
                sum += row[x];
            for (int x = 0; x < width; ++x) {
                line[static_cast<size_t>(x)] = sum * share;
                if (x + reach + 1 < width) sum += row[x + reach + 1];
                if (x - reach >= 0) sum -= row[x - reach];
            }
            std::copy(line.begin(), line.end(), row);
        }
    }
}

// Swaps rows and columns, so that blurLines can also blur downwards. The result has rows of
// `height` values; a second call with the two sizes swapped turns it back.
std::vector<float> turned(const std::vector<float>& values, int width, int height) {
    std::vector<float> result(values.size());
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            result[static_cast<size_t>(x * height + y)] = values[static_cast<size_t>(y * width + x)];
        }
    }
    return result;
}

Tile makeTile(const TileKey& key) {
    // Each of the three passes carries colour at most `reach` pixels outwards, and three times the
    // reach stays within the spread. A blur of 24 has reach 6, so it ends after 18 of 26 pixels.
    const int spread = key.blur + 2;
    const int width = key.width + 2 * spread;
    const int height = key.height + 2 * spread;
    QImage shape(width, height, QImage::Format_Alpha8);
    shape.fill(0);
    {
        QPainter painter(&shape);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(Qt::black);
        painter.drawRoundedRect(QRectF(spread, spread, key.width, key.height), key.radius, key.radius);
    }
    std::vector<float> values(static_cast<size_t>(width * height));
    for (int y = 0; y < height; ++y) {
        // Read row by row, because an image pads its rows to multiples of four bytes and `values`
        // has no such gaps.
        const uchar* line = shape.constScanLine(y);
        for (int x = 0; x < width; ++x)
            values[static_cast<size_t>(y * width + x)] = line[x];
    }
    // A blur of 0 or 1 rounds to no reach and keeps the smoothed edge of the shape as it is.
    if (const int reach = qRound(key.blur / 4.0); reach > 0) {
        blurLines(values, width, height, reach);
        values = turned(values, width, height);
        blurLines(values, height, width, reach);
        values = turned(values, height, width);
    }
    QImage picture(width, height, QImage::Format_ARGB32_Premultiplied);
    const float alpha = static_cast<float>(qAlpha(key.colour)) / 255;
    for (int y = 0; y < height; ++y) {
        auto* line = reinterpret_cast<QRgb*>(picture.scanLine(y));
        for (int x = 0; x < width; ++x) {
            // The blurred coverage from 0 to 255 becomes the alpha: 128 under a colour with alpha
            // 51 gives 26. The colour is then multiplied by it, as the picture's format demands.
            const int a = qRound(values[static_cast<size_t>(y * width + x)] * alpha);
            line[x] = qPremultiply(qRgba(qRed(key.colour), qGreen(key.colour), qBlue(key.colour), a));
        }
    }
    return {QPixmap::fromImage(picture), spread};
}

Tile tileFor(const TileKey& key) {
    // Kilobytes: boxes that unfold have a shadow of each height.
    static QCache<TileKey, Tile> tiles(32'000);
    if (const Tile* tile = tiles.object(key)) return *tile;
    const Tile tile = makeTile(key);
    // The cache owns its copy and may drop it during this very call, so the caller gets the local
    // one.
    tiles.insert(key, new Tile(tile), 1 + tile.picture.width() * tile.picture.height() / 256);
    return tile;
}

/// `painter` counts in device pixels, of which a unit has `density`.
void paintShadow(QPainter& painter, QRectF box, double radius, const Shadow& shadow, double density) {
    const int blur = qRound(shadow.blur * density);
    const int round = qRound(std::min({radius, box.width() / 2, box.height() / 2}) * density);
    // Both ends together: at each, the rounding, the blur that reaches inwards and one more pixel
    // have to stay unstretched.
    const int corners = 2 * (round + blur + 1);
    const QRect target(qRound(box.x() * density), qRound((box.y() + shadow.down) * density),
                       qRound(box.width() * density), qRound(box.height() * density));
    if (target.isEmpty()) return;
    const Tile tile = tileFor({shadow.colour.rgba(), pictureLength(target.width(), corners),
                               pictureLength(target.height(), corners), round, blur});
    const QRect outer = target.adjusted(-tile.spread, -tile.spread, tile.spread, tile.spread);
    // Most of it lies below the box; small ones are painted in one go.
    QRect hidden = QRectF(box.topLeft() * density, box.size() * density)
                       .toAlignedRect()
                       .adjusted(round / 2 + 1, round / 2 + 1, -round / 2 - 1, -round / 2 - 1)
                       .translated(-outer.topLeft());
    // The part below the box is counted from the corner of `outer`. Moving in by half the radius
    // clears the curve, which takes about 0.3 of the radius on the diagonal, and the extra pixel
    // makes up for the rounding outwards. A radius of 16 gives 9.
    if (hidden.width() < middleOfNine || hidden.height() < middleOfNine) hidden = {};
    paintNineParts(painter, outer.topLeft(), outer.size(), tile.picture, hidden);
}

/// A shadow as it lies on its backdrop.
struct Lying {
    /// May be gone by now, in what is remembered.
    QWidget* caster;
    // Points at the shadow list without owning it, so the list has to live on until the shadow is
    // painted.
    ShadowCaster::Cast cast;
    /// On the backdrop.
    QRectF box;
    MotionEffect::Change motion = {};
    // Worked out during the search, so that comparing remembered shadows later follows no pointer
    // to a widget or a list.
    QRect reach = {};

    // Compares casters and shadow lists by address. `reach` is left out because it follows from
    // the rest.
    bool operator==(const Lying& other) const {
        return caster == other.caster && box == other.box && motion == other.motion &&
               cast.radius == other.cast.radius && cast.shadows == other.cast.shadows &&
               cast.opacity == other.cast.opacity;
    }
};

// Covers the box both at rest and where a motion has shifted it, with room for the widest shadow.
// Shadows of 3 down with blur 10 and 1 down with blur 1 need 17 and 6, so 17 counts. A scale below
// 1 doesn't shrink that room.
QRect reachOf(const ShadowCaster::Cast& cast, QRectF box, QPointF shift, double scale) {
    double margin = 0;
    for (const Shadow& shadow : *cast.shadows)
        margin = std::max(margin, double(shadow.blur + shadow.down + 4));
    margin *= std::max(scale, 1.0);
    return box.united(box.translated(shift * scale))
        .adjusted(-margin, -margin, margin, margin)
        .toAlignedRect();
}

/// No shadow reaches farther from the widget in which it is cast.
constexpr int farthest = 100;

// An enabled effect may draw the widget elsewhere than its geometry says, so neither the search
// nor coveredPart relies on the geometry then.
bool moves(const QWidget* widget) {
    const QGraphicsEffect* effect = widget->graphicsEffect();
    return effect && effect->isEnabled();
}

/// Goes through what stands on a backdrop, and leaves out what lies too far from the region.
class ShadowSearch {
  public:
    ShadowSearch(QWidget* backdrop, const QRegion& region)
        : scale_(lookOf(backdrop).scale),
          near_(region.boundingRect().adjusted(-farthest, -farthest, farthest, farthest)) {
        addBelow(backdrop, {});
    }
    std::vector<Lying> found;

  private:
    void addBelow(const QWidget* parent, QPoint corner) {
        for (QObject* object : parent->children()) {
            auto* child = object->isWidgetType() ? static_cast<QWidget*>(object) : nullptr;
            // isHidden asks about the child itself, so children of a parent that isn't shown yet
            // still count. Windows have their place on the screen, not in the parent.
            if (!child || child->isHidden() || child->isWindow()) continue;
            // Geometry counts from the parent, so corners add up on the way down: a card at 10, 20
            // in a panel at 100, 50 stands at 110, 70 on the backdrop.
            const QRect place = child->geometry().translated(corner);
            if (!place.intersects(near_) && !moves(child)) continue;
            if (const auto* caster = dynamic_cast<const ShadowCaster*>(child))
                add(child, *caster, place.topLeft());
            // Comes after the child's own shadow was added: a backdrop within this one still casts
            // onto it, but what stands on the inner one is not this one's to paint.
            if (!dynamic_cast<Backdrop*>(child) && !qobject_cast<QAbstractScrollArea*>(child))
                addBelow(child, place.topLeft());
        }
    }
    void add(QWidget* widget, const ShadowCaster& caster, QPoint corner) {
        std::vector<ShadowCaster::Cast> casts = caster.partShadows();
        if (auto cast = caster.castShadow()) casts.push_back(*cast);
        for (const ShadowCaster::Cast& cast : casts) {
            // Past this point each found shadow has a list, which reachOf and paintLying use
            // without asking.
            if (!cast.shadows) continue;
            const auto* effect = dynamic_cast<const MotionEffect*>(widget->graphicsEffect());
            const auto motion = effect ? effect->change() : MotionEffect::Change();
            const QRectF box = cast.box.translated(corner);
            found.push_back({widget, cast, box, motion, reachOf(cast, box, motion.shift, scale_)});
        }
    }

    double scale_;
    QRect near_;
};

void paintLying(const Lying& shadow, QPainter& painter, double scale) {
    painter.save();
    // The effect gets the whole widget's rectangle, not that of the part that casts, so that the
    // shadow moves along with its widget. It applies before the scaling because that rectangle is
    // in the backdrop's pixels.
    if (const auto* effect = dynamic_cast<const MotionEffect*>(shadow.caster->graphicsEffect()))
        effect->applyTo(painter,
                        {shadow.box.topLeft() - shadow.cast.box.topLeft(), QSizeF(shadow.caster->size())});
    painter.scale(scale, scale);
    // Dividing by the scale keeps the box in place while radius and blur grow: at 1.5, a box 150
    // wide becomes 100 units, and a blur of 24 covers 36 pixels.
    const QRectF units(shadow.box.topLeft() / scale, shadow.box.size() / scale);
    const ShadowCaster::Cast& cast = shadow.cast;
    paintShadows(painter, units, cast.radius, *cast.shadows, cast.opacity);
    painter.restore();
}

/// Remembers where a backdrop's shadows lay, and has it painted anew only where that changed: layouts move
/// something in each frame of a motion, and hardly ever what casts a shadow.
class ShadowWatch : public QObject {
  public:
    // As a child of the backdrop the watch is deleted with it, so `backdrop_` needs no check.
    explicit ShadowWatch(QWidget* backdrop) : QObject(backdrop), backdrop_(backdrop) {}

    /// Null: nothing has moved there yet.
    static ShadowWatch* find(QWidget* backdrop) {
        for (QObject* child : backdrop->children()) {
            if (auto* watch = dynamic_cast<ShadowWatch*>(child)) return watch;
        }
        return nullptr;
    }
    /// The picture shows these. What differs from the last look, such as a card that was hidden for a
    /// moment, may be over by the next one.
    void noteDrawn(const std::vector<Lying>& shadows, const QRegion& region) {
        // Two calls, one for what was painted but not remembered and one for the reverse. The next
        // look has both places painted again.
        addMissing(drawn_, shadows, shadows_, region);
        addMissing(drawn_, shadows_, shadows, region);
    }
    /// Once for all that moves in this turn, before the next frame.
    void ask() {
        // The event queue owns the event. By the time it arrives, the layout that asked has
        // finished moving things.
        if (!std::exchange(asked_, true)) QCoreApplication::postEvent(this, new QEvent(QEvent::User));
    }
    bool event(QEvent* event) override {
        if (event->type() != QEvent::User) return QObject::event(event);
        // Cleared before the search, so that a request made from here on posts a new event.
        asked_ = false;
        const QRect all = backdrop_->rect();
        const std::vector<Lying> shadows = std::exchange(shadows_, ShadowSearch(backdrop_, all).found);
        QRegion changed = std::exchange(drawn_, {});
        // Where a shadow lay and where it lies now both need paint, hence both directions.
        addMissing(changed, shadows, shadows_, all);
        addMissing(changed, shadows_, shadows, all);
        // Nobody knows where they lay before the first look.
        if (std::exchange(isFirst_, false)) changed = all;
        if (!changed.isEmpty()) backdrop_->update(changed);
        return true;
    }

  private:
    static void addMissing(QRegion& missing, const std::vector<Lying>& from, const std::vector<Lying>& others,
                           const QRegion& region) {
        // Most stand where they stood, in the list, too.
        auto next = others.begin();
        for (const Lying& shadow : from) {
            if (!region.intersects(shadow.reach)) continue;
            // Searches on from the last match first, so two equal lists take one step for each
            // shadow. From A B C to A C, B is missing and C is still found at once.
            auto found = std::find(next, others.end(), shadow);
            if (found == others.end()) found = std::find(others.begin(), next, shadow);
            // When the second search fails it returns `next`, which may be a real but different
            // entry, so the value has to be compared too.
            const bool isThere = found != others.end() && *found == shadow;
            isThere ? void(next = found + 1) : void(missing += shadow.reach);
        }
    }

    QWidget* backdrop_;
    std::vector<Lying> shadows_;
    QRegion drawn_;
    bool asked_ = false;
    bool isFirst_ = true;
};

}  // namespace

void paintShadows(QPainter& painter, QRectF box, double radius, const Shadows& shadows, double opacity) {
    const QTransform& transform = painter.deviceTransform();
    // The length of one unit along x in device pixels, which holds for a turned painter too: at
    // scale 2 and a quarter turn, m11 is 0 and m12 is 2.
    const double density = std::hypot(transform.m11(), transform.m12());
    painter.save();
    // Setting an opacity replaces the old one, so the two are multiplied to keep what a motion has
    // set.
    painter.setOpacity(painter.opacity() * opacity);
    painter.scale(1 / density, 1 / density);
    for (const Shadow& shadow : shadows)
        paintShadow(painter, box, radius, shadow, density);
    painter.restore();
}

void paintShadowsBelow(QWidget* backdrop, QPainter& painter, const QRegion& region) {
    const double scale = lookOf(backdrop).scale;
    const std::vector<Lying> shadows = ShadowSearch(backdrop, region).found;
    for (const Lying& shadow : shadows) {
        // The search went by the region's bounding rectangle and a wide margin; this tests the
        // region itself.
        if (region.intersects(shadow.reach)) paintLying(shadow, painter, scale);
    }
    if (ShadowWatch* watch = ShadowWatch::find(backdrop)) watch->noteDrawn(shadows, region);
}

// Works down through the children: each gets the region in its own pixels, and its answer is moved
// back. A child at 10, 20 sees a region of 50 by 50 as 40 by 30. A backdrop with an opaque part
// answers for itself; otherwise its children are asked.
QRegion coveredPart(const QWidget* widget, const QRegion& region) {
    QRegion covered;
    for (const QObject* object : widget->children()) {
        const auto* child = object->isWidgetType() ? static_cast<const QWidget*>(object) : nullptr;
        if (!child || child->isHidden() || child->isWindow() || !child->updatesEnabled() || moves(child))
            continue;
        const QRegion inside = (region & child->geometry()).translated(-child->pos());
        if (inside.isEmpty()) continue;
        const auto* backdrop = dynamic_cast<const Backdrop*>(child);
        const QRegion ground = backdrop ? backdrop->opaquePart() : QRegion();
        covered += (ground.isEmpty() ? coveredPart(child, inside) : ground & inside).translated(child->pos());
    }
    return covered;
}

void updateShadowsOn(QWidget* widget) {
    // Starts with the widget itself, which may be the backdrop, and stops at the nearest backdrop
    // or window.
    for (QWidget* above = widget; above; above = above->parentWidget()) {
        if (!above->isWindow() && !dynamic_cast<Backdrop*>(above)) continue;
        ShadowWatch* watch = ShadowWatch::find(above);
        return (watch ? watch : new ShadowWatch(above))->ask();
    }
}

void updateShadowOf(QWidget* caster) {
    // Starts with the parent, because a caster that is a backdrop itself has its shadow on the one
    // below. This asks for paint directly, without the watch.
    for (QWidget* above = caster->parentWidget(); above; above = above->parentWidget()) {
        if (!above->isWindow() && !dynamic_cast<Backdrop*>(above)) continue;
        return above->update(
            QRect(caster->mapTo(above, QPoint(0, 0)), caster->size()).adjusted(-40, -40, 40, 40));
    }
}

}  // namespace zeq
