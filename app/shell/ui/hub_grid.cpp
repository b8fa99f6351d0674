/*
 * Arranges the hub's cards in a grid that fills the widget, or scrolls when the rows would become
 * too low. setEntries() keeps the cards it already knows and ends in arrange(), which also runs
 * when the widget is reshaped. arrange() settles columns, row height and parent, then gives the
 * cards their rectangles; a card works out its own look from its size through shape(), both for
 * measuring and for painting. The arrow keys go by the cards' actual positions, so they need no
 * knowledge of the grid.
 */
#include "app/shell/ui/hub_grid.h"

#include <QKeyEvent>
#include <QScrollArea>

#include "app/core/literals.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/toned_tile.h"

namespace zeq {

namespace {

constexpr double lowestRow = 72;
// Once the page scrolls, height is no longer scarce, so rows get at least this much instead of the
// lowest height.
constexpr double scrolledRow = 96;
constexpr int noteLines = 3;

}  // namespace

/// How a card arranges itself: low ones put the icon beside the texts.
struct HubCard::Shape {
    bool isRow, isLarge;
    // The icon's edge, the margin at either side and the width left for the texts; below them the
    // heights of title and note.
    double icon, side, texts;
    double title, note;
};

HubCard::HubCard(const QString& key, QWidget* parent) : Control(key, parent) {}

void HubCard::setEntry(const HubEntry& entry, int place) {
    title_ = entry.title;
    subtitle_ = entry.subtitle;
    icon_ = entry.icon;
    // The place picks the card's colour in paint(), so a card that moves within the hub changes
    // colour.
    place_ = place;
    setAccessibleName(title_);
    setAccessibleDescription(subtitle_);
    whenPressed(entry.open);
    update();
}

TextStyle HubCard::titleStyle(bool isRow) const {
    return {isRow ? 20 : 22, TextWeight::heavy, look().surface().ink, 1.3, isRow ? 0 : -0.3};
}

TextStyle HubCard::noteStyle(bool isRow) const {
    return {isRow ? 14 : 15, TextWeight::regular, look().surface().inkMuted, 1.4};
}

HubCard::Shape HubCard::shape(QSizeF size) const {
    const Look& look = this->look();
    Shape shape{};
    // The limit grows with the text but doesn't fall below 120: at a text scale of 1.5 it is 180,
    // so a card 170 high becomes a row, while at 1.25 the limit is 150 and it stays upright.
    shape.isRow = look.layout() == ScreenLayout::tall || size.height() < 120 * std::max(1.0, look.textScale);
    shape.isLarge = !shape.isRow && size.height() >= 220;
    shape.icon = shape.isRow ? 44 : shape.isLarge ? 68 : 48;
    shape.side = shape.isRow ? 14 : 20;
    // For a width of 300 a row leaves 300 - 28 - 58 = 214 for the texts, an upright card 300 - 40
    // = 260.
    shape.texts = size.width() - 2 * shape.side - (shape.isRow ? shape.icon + 14 : 0);
    shape.title = lineHeight(titleStyle(shape.isRow), look.textScale);
    shape.note = textHeight(subtitle_, noteStyle(shape.isRow), shape.texts, noteLines, look.textScale);
    return shape;
}

double HubCard::leastHeight(double width) const {
    // A height of 0 forces the row arrangement, the lowest a card can take. The 2 and the 16 below
    // match the gap and the margins that paint() uses for it.
    const Shape shape = this->shape({width, 0});
    return shape.title + 2 + shape.note + 16;
}

void HubCard::setNoteRoom(double height) {
    change(noteRoom_, height);
}

double HubCard::noteHeight(QSizeF size) const {
    return shape(size).note;
}

void HubCard::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    canvas.fill(box, radius(), mixed(theme.card, theme.accentWash, std::max(hover(), pressure())));

    const Shape shape = this->shape(box.size());
    const double iconGap = shape.isLarge ? 18 : 8;
    const double noteGap = shape.isLarge ? 6 : 2;
    // Counts the tallest note of the grid's row and not just this card's, so that titles side by
    // side stand level.
    const double texts = shape.title + noteGap + std::max(shape.note, noteRoom_);
    const double room = box.height() - (shape.isLarge ? 40 : 16);
    const double needed = shape.isRow ? texts : shape.icon + iconGap + texts;
    // Shrinks the whole content when it doesn't fit, but doesn't enlarge it: a small upright card
    // 130 high has room for 114, so content that needs 120 is drawn at 0.95.
    const double scale = std::min(1.0, room / needed);
    QPainter& painter = canvas.painter;
    painter.save();
    painter.translate(box.center());
    painter.scale(scale, scale);

    const TonePair tone = paletteColorFor(theme, ColourKey(place_));
    const Qt::Alignment side = shape.isRow ? Qt::AlignLeft : Qt::AlignHCenter;
    QRectF text(-shape.texts / 2, -needed / 2, shape.texts, shape.title);
    if (shape.isRow) {
        // Divided by the scale so that the margin comes out unscaled. At width 300 and scale 0.5
        // this is 28 - 300 = -272, drawn at -136, which is 14 from the card's edge at -150.
        const double left = shape.side / scale - box.width() / 2 / scale;
        paintIconTile(canvas, {left, -shape.icon / 2, shape.icon, shape.icon}, icon_, tone);
        text.moveLeft(left + shape.icon + 14);
    } else {
        paintIconTile(canvas, {-shape.icon / 2, -needed / 2, shape.icon, shape.icon}, icon_, tone);
        text.moveTop(text.top() + shape.icon + iconGap);
    }
    canvas.text(text, title_, titleStyle(shape.isRow),
                {.alignment = side | Qt::AlignTop, .fit = TextFit::shrink});
    canvas.text({text.left(), text.bottom() + noteGap, text.width(), shape.note}, subtitle_,
                noteStyle(shape.isRow), {.alignment = side | Qt::AlignTop, .lines = noteLines});
    painter.restore();
}

int hubColumns(const Look& look, int cards) {
    const bool isLarge = look.textScale > 1.4;
    if (look.layout() == ScreenLayout::tall) return 1;
    if (look.layout() == ScreenLayout::square) return isLarge ? 1 : 2;
    if (isLarge) return 2;
    // Four cards stand in 2 columns, five or six in 3, seven or more in 4.
    return cards < 5 ? 2 : cards < 7 ? 3 : 4;
}

HubGrid::HubGrid(const QString& key, QWidget* parent)
    : QWidget(parent), scroll_(new QScrollArea(this)), page_(new Surface(QColor(), 0)) {
    setObjectName(key);
    useKitScrollBars(scroll_);
    scroll_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    scroll_->setWidget(page_);
    // Comes after setWidget(), which turns the filling on.
    page_->setAutoFillBackground(false);
    page_->installEventFilter(this);
    whenReshaped(this, [this] { arrange(); });
}

void HubGrid::setEntries(const std::vector<HubEntry>& entries) {
    std::vector<HubCard*> cards;
    for (const HubEntry& entry : entries) {
        const QString key = objectName() + u"-card-"_s + entry.id;
        const auto known = std::ranges::find(cards_, key, &QObject::objectName);
        HubCard* card = known == cards_.end() ? new HubCard(key, this) : *known;
        // Taking a found card out leaves just the cards without an entry in cards_, to be removed
        // below. It also means that a second entry with the same id gets a card of its own.
        if (known != cards_.end()) cards_.erase(known);
        card->setEntry(entry, static_cast<int>(cards.size()));
        card->show();
        cards.push_back(card);
    }
    for (HubCard* card : cards_)
        card->deleteLater();
    cards_ = std::move(cards);
    // The Tab key goes through them as they stand.
    for (HubCard* card : cards_)
        card->raise();
    arrange();
}

QSize HubGrid::sizeHint() const {
    return lookOf(this).px(QSizeF(800, 500));
}

/// Cards that fit stand on the page itself, whose backdrop has room for their shadows.
void HubGrid::moveTo(QWidget* place) {
    scroll_->setVisible(place == page_);
    for (HubCard* card : cards_) {
        if (card->parentWidget() == place) continue;
        card->setParent(place);
        // A change of parent hides a widget.
        card->show();
    }
}

void HubGrid::arrange() {
    const Look& look = lookOf(this);
    const int count = static_cast<int>(cards_.size());
    // Without cards there would be no rows to divide by, and no first card at the end.
    if (count == 0) return;
    const int columns = hubColumns(look, count);
    const int rows = (count + columns - 1) / columns;
    const double gap = look.layout() == ScreenLayout::tall ? 10 : 14;
    QSizeF size = look.units(QSizeF(this->size()));
    const double fitted = (size.height() - gap * (rows - 1)) / rows;
    double least = lowestRow;
    // Measured as if the scroll bar had already taken its 14, so the texts' height is reckoned for
    // the narrower of the two cases.
    for (const HubCard* card : cards_)
        least = std::max(least, card->leastHeight((size.width() - gap * (columns - 1)) / columns - 14));
    const bool fits = fitted >= least;
    const double height = fits ? fitted : std::max(scrolledRow, least);
    // The scroll bar stands beside the cards.
    if (!fits) size.rwidth() -= 14;
    moveTo(fits ? this : page_);
    scroll_->setGeometry(rect());
    page_->resize(width(), look.px(rows * height + (rows - 1) * gap + 4));
    for (int row = 0; row < rows; ++row) {
        const auto cards = std::span(cards_).subspan(size_t(row * columns),
                                                     size_t(std::min(columns, count - row * columns)));
        const auto inRow = static_cast<double>(cards.size());
        // Divides by the cards in this row, not by the columns: with seven cards in 4 columns the
        // three in the last row are wider and fill the width.
        const QSizeF card((size.width() - gap * (inRow - 1)) / inRow, height);
        double note = 0;
        for (const HubCard* each : cards)
            note = std::max(note, each->noteHeight(card));
        QPointF corner(0, row * (height + gap));
        for (HubCard* each : cards) {
            each->setNoteRoom(note);
            each->setGeometry(QRectF(corner * look.scale, card * look.scale).toRect());
            corner.rx() += card.width() + gap;
        }
    }
    // After moveTo() the cards share one parent, so the first one's stands for all.
    updateShadowsOn(cards_.front()->parentWidget());
}

// What scrolls around the cards would take the arrows.
bool HubGrid::eventFilter(QObject* object, QEvent* event) {
    if (event->type() != QEvent::KeyPress) return QWidget::eventFilter(object, event);
    keyPressEvent(static_cast<QKeyEvent*>(event));
    // Key events arrive accepted, and keyPressEvent() ignores those it has no use for; these go on
    // to the page as usual.
    return event->isAccepted();
}

// The arrows go to the nearest card in their direction.
void HubGrid::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    const QPoint way = key == Qt::Key_Left    ? QPoint(-1, 0)
                       : key == Qt::Key_Right ? QPoint(1, 0)
                       : key == Qt::Key_Up    ? QPoint(0, -1)
                       : key == Qt::Key_Down  ? QPoint(0, 1)
                                              : QPoint();
    const auto from = std::ranges::find_if(cards_, &QWidget::hasFocus);
    if (way.isNull() || from == cards_.end()) return event->ignore();
    HubCard* best = nullptr;
    int least = std::numeric_limits<int>::max();
    for (HubCard* card : cards_) {
        const QPoint step = card->geometry().center() - (*from)->geometry().center();
        const int ahead = QPoint::dotProduct(step, way);
        const int beside = std::abs(step.x() * way.y()) + std::abs(step.y() * way.x());
        // Distance to the side counts four times: a card 200 to the right costs 200, one 100 to
        // the right and 100 down costs 500. Cards behind or level are passed over, the focused one
        // among them, and a single pixel ahead still counts as level.
        if (ahead <= 1 || ahead + 4 * beside >= least) continue;
        least = ahead + 4 * beside;
        best = card;
    }
    if (!best) return event->ignore();
    best->setFocus(Qt::OtherFocusReason);
    // Does nothing while the cards stand on the grid itself, as they are then outside the scrolled
    // page.
    scroll_->ensureWidgetVisible(best);
}

}  // namespace zeq
