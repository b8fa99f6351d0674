/*
 * Measures, wraps and paints texts. A style leads to a Face, the font with its measured widths,
 * and shaped() turns a face and a text into positioned glyphs that are cached. wrapped() and
 * elided() use quick sums of character widths where they can, and paintStruckText places the
 * resulting lines, with paintText as its case without a stroke. Faces, glyphs and the witness are
 * kept per thread, so no thread sees another's. Widths are divided by the text scale before
 * measuring, and the painter or the caller multiplies the results back.
 */
#include "app/text/text_painting.h"

#include <QCache>
#include <QFontMetricsF>
#include <QGlyphRun>
#include <QHash>
#include <QPainter>
#include <QPainterPath>
#include <QRawFont>
#include <QTextLayout>
#include <memory>

#include "app/core/literals.h"
#include "app/text/fonts.h"
#include "app/text/struck_text.h"
#include "app/text/text_witness.h"

namespace zeq {

namespace {

// Everything below is measured at the style's own size; both scales are left to the painter, so that one
// entry serves every window.
struct FaceKey {
    int size;
    TextWeight weight;
    double letterSpacing;
    bool tabular;
    bool operator==(const FaceKey&) const = default;
};

size_t qHash(const FaceKey& key, size_t seed) {
    return qHashMulti(seed, key.size, static_cast<int>(key.weight), key.letterSpacing, key.tabular);
}

// One font with what was measured from it. Widths fill up as characters are met, which is why
// charWidth and its callers need it without const.
struct Face {
    QFont font;
    double ascent = 0;
    double descent = 0;
    bool tabular = false;
    double digitWidth = 0;
    QHash<QChar, float> widths;
    // By UTF-16 code, 0 to 1327; -1 means not measured yet. Other characters go to `widths`.
    std::array<float, 1328> commonWidths{};
    QHash<quint32, double> digits;  // glyph to width, of the main font only
    QString family;
};

// Glyphs placed from the left end of the baseline, at the style's own size.
struct Shaped {
    QList<QGlyphRun> runs;
    double width = 0;
};

Face makeFace(const FaceKey& key) {
    Face face;
    face.font = kitFont(key.weight, key.size);
    if (key.letterSpacing != 0) face.font.setLetterSpacing(QFont::AbsoluteSpacing, key.letterSpacing);
    // A 1 in the middle of its cell has more room beside it than a blank is wide.
    if (key.tabular) face.font.setWordSpacing(key.size * 0.1);
    const QFontMetricsF metrics(face.font);
    face.ascent = metrics.ascent();
    face.descent = metrics.descent();
    face.tabular = key.tabular;
    face.commonWidths.fill(-1);
    const QRawFont raw = QRawFont::fromFont(face.font);
    const auto glyphs = raw.glyphIndexesForString(u"0123456789"_s);
    const auto advances = raw.advancesForGlyphIndexes(glyphs);
    for (qsizetype i = 0; i < glyphs.size(); ++i) {
        face.digits.insert(glyphs[i], advances[i].x());
        face.digitWidth = std::max(face.digitWidth, advances[i].x());
    }
    face.family = raw.familyName();
    return face;
}

// Colour and line height are not in the key, so styles that differ only there share a face.
Face& faceOf(const TextStyle& style) {
    // Each thread has its own: fonts don't cross them, and long papers are drawn beside the window.
    // Never destroyed: see utf8View().
    static thread_local auto& faces = *new QHash<FaceKey, std::shared_ptr<Face>>;
    const FaceKey key{style.size, style.weight, style.letterSpacing, style.tabular};
    const auto found = faces.constFind(key);
    // Held by pointer: the face keeps its address when the table grows, and TextKey relies on that
    // address.
    return found != faces.constEnd() ? **found : **faces.insert(key, std::make_shared<Face>(makeFace(key)));
}

// Each digit stands in the middle of a cell of one width; what follows moves along.
void alignFigures(const Face& face, Shaped& shaped) {
    // With a widest digit of 10, a 1 that is 6 wide has 4 to spare: it shifts by 2 and all after
    // it by 4, over the ends of runs too.
    double moved = 0;
    for (QGlyphRun& run : shaped.runs) {
        const auto glyphs = run.glyphIndexes();
        auto positions = run.positions();
        // Glyph numbers belong to one font; in a fallback font the same number may be another
        // sign.
        const bool isMain = run.rawFont().familyName() == face.family;
        for (qsizetype i = 0; i < positions.size(); ++i) {
            const auto digit = isMain ? face.digits.constFind(glyphs[i]) : face.digits.constEnd();
            const double spare = digit == face.digits.constEnd() ? 0 : face.digitWidth - *digit;
            positions[i].rx() += moved + spare / 2;
            moved += spare;
        }
        run.setPositions(positions);
    }
    shaped.width += moved;
}

Shaped shape(const Face& face, const QString& text) {
    QTextLayout layout(text, face.font);
    QTextOption option;
    option.setWrapMode(QTextOption::NoWrap);
    option.setUseDesignMetrics(true);
    layout.setTextOption(option);
    layout.beginLayout();
    QTextLine line = layout.createLine();
    line.setLineWidth(1e6);
    layout.endLayout();
    Shaped shaped{layout.glyphRuns(), line.naturalTextWidth()};
    for (QGlyphRun& run : shaped.runs) {
        // Qt places glyphs from the top of the line; without its ascent they count from the
        // baseline, where the callers draw them.
        auto positions = run.positions();
        for (QPointF& position : positions)
            position.ry() -= line.ascent();
        run.setPositions(positions);
    }
    if (face.tabular) alignFigures(face, shaped);
    return shaped;
}

struct TextKey {
    const Face* face;
    QString text;
    bool operator==(const TextKey&) const = default;
};

size_t qHash(const TextKey& key, size_t seed) {
    return qHashMulti(seed, key.face, key.text);
}

// The cache owns the entry, and a later call with a new text may delete it: use the reference
// before then or copy what is needed.
const Shaped& shaped(const Face& face, const QString& text) {
    static thread_local auto& texts = *new QCache<TextKey, Shaped>(20000);
    const TextKey key{&face, text};
    if (const Shaped* known = texts.object(key)) return *known;
    auto* fresh = new Shaped(shape(face, text));
    texts.insert(key, fresh);
    return *fresh;
}

float charWidth(Face& face, QChar character) {
    const auto measure = [&] {
        if (face.tabular && character >= u'0' && character <= u'9')
            return static_cast<float>(face.digitWidth);
        // Blanks at the end of a line don't count in its natural width, so the character is
        // measured between two bars and the bars' own width taken off.
        return static_cast<float>(shape(face, u"|"_s + character + u"|"_s).width -
                                  shape(face, u"||"_s).width);
    };
    if (character.unicode() < face.commonWidths.size()) {
        float& width = face.commonWidths[character.unicode()];
        if (width < 0) width = measure();
        return width;
    }
    const auto found = face.widths.constFind(character);
    return found != face.widths.constEnd() ? *found : *face.widths.insert(character, measure());
}

double estimate(Face& face, QStringView text) {
    double width = 0;
    for (const QChar character : text) {
        // A pair of surrogates counts by its second half, which is measured as a missing glyph: near enough.
        if (!character.isHighSurrogate()) width += charWidth(face, character);
    }
    return width;
}

/// Of its size, for words that are too long for their line.
constexpr double smallestWord = 0.7;

QString elided(Face& face, const QString& text, double width) {
    if (shaped(face, text).width <= width) return text;
    // In a width of 100 with a "…" of 12, characters are taken while they sum to at most 88; if
    // none fits, the "…" stands alone.
    const double room = width - charWidth(face, u'…');
    double used = 0;
    qsizetype length = 0;
    while (length < text.size() && used + charWidth(face, text[length]) <= room)
        used += charWidth(face, text[length++]);
    // The cut fell inside a surrogate pair: drop its first half too.
    if (length > 0 && length < text.size() && text[length].isLowSurrogate()) --length;
    return text.left(length).trimmed() + u"…"_s;
}

/// What belongs to the number before it stands there.
bool isUnitAt(const QString& text, qsizetype start) {
    static const QStringView units[] = {u"₮", u"ш", u"кг", u"г", u"л", u"мл", u"ц", u"мин"};
    // The whole word up to a blank or punctuation must match: "г" and "г," count, "гар" doesn't.
    qsizetype end = start;
    while (end < text.size() && !text[end].isSpace() && !text[end].isPunct())
        ++end;
    return std::ranges::count(units, QStringView(text).sliced(start, end - start)) > 0;
}

/// Has no line end inside "1 250 000 ₮" or "30 мин".
void keepAmountsWhole(QString& text) {
    const auto isDigit = [&](qsizetype at) { return at >= 0 && at < text.size() && text[at].isDigit(); };
    for (qsizetype i = text.indexOf(u' '); i >= 0; i = text.indexOf(u' ', i + 1)) {
        // Exactly three digits make a group: "1 250" is held together, "5 2500" is not.
        const bool isGroup = isDigit(i + 1) && isDigit(i + 2) && isDigit(i + 3) && !isDigit(i + 4);
        // One character for one, so the length stays and offsets found in the changed copy hold
        // for the original.
        if (isDigit(i - 1) && (isGroup || isUnitAt(text, i + 1))) text[i] = QChar::Nbsp;
    }
}

/// Below 1 where the longest word is wider than the line: it is drawn smaller before it is broken.
double wordScale(Face& face, const QString& text, double width) {
    double longest = 0;
    for (const QStringView line : QStringView(text).tokenize(u'\n')) {
        for (const QStringView word : line.tokenize(u' '))
            longest = std::max(longest, estimate(face, word));
    }
    // A width of 101 with a word of 125 gives 100 / 125 = 0.8. A word of 200 would need 0.5, gets
    // 0.7 and is broken after all.
    return longest <= width ? 1 : std::max(smallestWord, (width - 1) / longest);
}

// Zero lines means no limit. The caller draws at wordScale() of the same text and width, as the
// lines here are laid out for it.
QStringList wrapped(Face& face, const QString& text, double width, int lines) {
    // Most texts are short, and laying one out takes long.
    if (!text.contains(u'\n') && estimate(face, text) + 2 < width) return {text.trimmed()};
    // Instead of a smaller font the line is made wider: 101 at a scale of 0.8 is laid out as
    // 126.25.
    width /= wordScale(face, text, width);
    // Line ends are found in this copy, while the results are cut from `text`: each change must
    // keep every character's place.
    QString measured = text;
    keepAmountsWhole(measured);
    // Figures in cells are as wide as the widest digit.
    if (face.tabular) {
        for (QChar& character : measured) {
            if (character.isDigit()) character = u'0';
        }
    }
    QStringList result;
    const auto paragraphs = measured.split(u'\n');
    qsizetype start = 0;
    for (const QString& paragraph : paragraphs) {
        QTextLayout layout(paragraph, face.font);
        QTextOption option;
        option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
        option.setUseDesignMetrics(true);
        layout.setTextOption(option);
        layout.beginLayout();
        for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
            line.setLineWidth(width);
            // The last line allowed, with more of this paragraph or another one to come.
            if (lines > 0 && result.size() == lines - 1 &&
                (line.textStart() + line.textLength() < paragraph.size() ||
                 start + paragraph.size() < text.size())) {
                // Later paragraphs flow into this line, with blanks for their line ends.
                QString rest = text.mid(start + line.textStart());
                rest.replace(u'\n', u' ');
                // The 40 characters beyond the line give elided() something to cut, without
                // measuring the whole of a long text.
                result << elided(face, rest.left(line.textLength() + 40), width);
                layout.endLayout();
                return result;
            }
            result << text.mid(start + line.textStart(), line.textLength()).trimmed();
        }
        layout.endLayout();
        start += paragraph.size() + 1;
    }
    return result;
}

struct Line {
    QString text;
    double width;
    double scale = 1;
};

void paintFading(QPainter& painter, QRectF box, const Face& face, const Line& line, QPointF base,
                 QColor colour) {
    QLinearGradient fade(box.left(), 0, box.right(), 0);
    // The last 20 units fade: a box of 100 starts at 0.8, one of 20 or less at once.
    const double start = std::max(0.0, 1 - 20 / std::max(1.0, box.width()));
    QColor end = colour;
    end.setAlpha(0);
    fade.setColorAt(0, colour);
    fade.setColorAt(start, colour);
    fade.setColorAt(1, end);
    painter.save();
    painter.setClipRect(box, Qt::IntersectClip);
    // Glyph runs take plain colours only: draw them as outlines.
    QPainterPath path;
    for (const QGlyphRun& run : shaped(face, line.text).runs) {
        const QRawFont font = run.rawFont();
        for (qsizetype i = 0; i < run.glyphIndexes().size(); ++i) {
            path.addPath(font.pathForGlyph(run.glyphIndexes()[i]).translated(run.positions()[i]));
        }
    }
    painter.setRenderHint(QPainter::Antialiasing);
    // The path is moved and scaled rather than the painter, so the gradient stays tied to the box.
    painter.fillPath(QTransform::fromTranslate(base.x(), base.y()).scale(line.scale, line.scale).map(path),
                     fade);
    painter.restore();
}

/// Tests set it; a till has none.
TextWitness& textWitness() {
    static thread_local auto& witness = *new TextWitness;
    return witness;
}

}  // namespace

void setTextWitness(TextWitness witness) {
    textWitness() = std::move(witness);
}

double textWidth(const QString& text, const TextStyle& style, double textScale) {
    return shaped(faceOf(style), text).width * textScale;
}

double estimatedTextWidth(const QString& text, const TextStyle& style, double textScale) {
    return estimate(faceOf(style), text) * textScale;
}

double lineHeight(const TextStyle& style, double textScale) {
    return style.size * style.lineHeight * textScale;
}

QStringList wrappedText(const QString& text, const TextStyle& style, double width, int lines,
                        double textScale) {
    Face& face = faceOf(style);
    // Half a pixel of grace: a label's own width must hold its text.
    return wrapped(face, text, width / textScale + 0.5, lines);
}

double textHeight(const QString& text, const TextStyle& style, double width, int lines, double textScale) {
    // Most texts of long lists surely stand in one line.
    if (!text.isEmpty() && !text.contains(u'\n') && 1.05 * estimatedTextWidth(text, style, textScale) < width)
        return lineHeight(style, textScale);
    // An empty text takes this way too and has the height of one line, as wrapped() returns one
    // empty line for it.
    return static_cast<double>(wrappedText(text, style, width, lines, textScale).size()) *
           lineHeight(style, textScale);
}

QFont fontOf(const TextStyle& style, double pixelsPerUnit) {
    // 13 at 1.25 pixels a unit is 16.25 and becomes 16; a font can't have 0 pixels.
    QFont font = kitFont(style.weight, std::max(1, qRound(style.size * pixelsPerUnit)));
    if (style.letterSpacing != 0)
        font.setLetterSpacing(QFont::AbsoluteSpacing, style.letterSpacing * pixelsPerUnit);
    return font;
}

void paintText(QPainter& painter, QRectF box, const QString& text, const TextStyle& style, TextPlace place,
               double textScale) {
    paintStruckText(painter, box, text, style, 0, place, textScale);
}

void paintStruckText(QPainter& painter, QRectF box, const QString& text, const TextStyle& style,
                     double thickness, TextPlace place, double textScale) {
    if (text.isEmpty() || box.width() <= 0 || style.colour.alpha() == 0) return;
    Face& face = faceOf(style);
    // At a text scale of 1.25 a box of 200 holds 160 units of text; the half unit lets a text into
    // a box of its own measured width.
    const double width = box.width() / textScale + 0.5;
    std::vector<Line> lines;
    bool fades = false;
    if (place.lines == 1) {
        Line line{text};
        // Several lines of a text in one.
        line.text.replace(u'\n', u' ');
        line.width = shaped(face, line.text).width;
        if (line.width > width) {
            // No lower limit here: 125 in a width of 100 is drawn at 0.8, 400 at 0.25.
            if (place.fit == TextFit::shrink) line.scale = width / line.width;
            if (place.fit == TextFit::ellipsis) line.text = elided(face, line.text, width);
            fades = place.fit == TextFit::fade;
        }
        lines.push_back(line);
    } else {
        const QStringList broken = wrapped(face, text, width, place.lines);
        // wrapped() worked with the same value, from the same text and width; another would make
        // the lines too wide or too narrow.
        const double scale = wordScale(face, text, width);
        for (const QString& part : broken)
            lines.push_back({part, 0, scale});
    }

    const double height = lineHeight(style);
    const double used = height * static_cast<double>(lines.size()) * textScale;
    double top = box.top();
    // Two lines of 21 in a box of 60 begin 9 below its top; where they need more than the box, the
    // start moves above it.
    if (place.alignment & Qt::AlignVCenter) top += (box.height() - used) / 2;
    if (place.alignment & Qt::AlignBottom) top += box.height() - used;
    painter.save();
    painter.setPen(style.colour);
    painter.translate(box.left(), top);
    painter.scale(textScale, textScale);
    QRectF ink;
    double y = 0;
    for (Line& line : lines) {
        const Shaped& glyphs = shaped(face, line.text);
        const double spare = box.width() / textScale - glyphs.width * line.scale;
        double x = 0;
        if (place.alignment & Qt::AlignRight) x = spare;
        if (place.alignment & Qt::AlignHCenter) x = spare / 2;
        // Ascent and descent are centred in the line height: with 21, 15 and 4 the baseline is at
        // 1 + 15 = 16.
        const double baseline =
            y + (height - (face.ascent + face.descent) * line.scale) / 2 + face.ascent * line.scale;
        if (fades) {
            paintFading(painter, {0, 0, box.width() / textScale, height}, face, line, {0, baseline},
                        style.colour);
        } else if (line.scale == 1) {
            for (const QGlyphRun& run : glyphs.runs)
                painter.drawGlyphRun({x, baseline}, run);
        } else {
            painter.save();
            painter.translate(x, baseline);
            painter.scale(line.scale, line.scale);
            for (const QGlyphRun& run : glyphs.runs)
                painter.drawGlyphRun({}, run);
            painter.restore();
        }
        if (thickness > 0) {
            // The painter is scaled by `textScale` here; dividing keeps the stroke at the
            // thickness asked for.
            const double stroke = thickness / textScale;
            painter.fillRect(QRectF(x, y + (height - stroke) / 2, glyphs.width * line.scale, stroke),
                             style.colour);
        }
        if (textWitness()) {
            ink |= {x, baseline - face.ascent * line.scale, glyphs.width * line.scale,
                    (face.ascent + face.descent) * line.scale};
        }
        y += height;
    }
    if (textWitness()) {
        // A "…" that the text itself ends in is no cut.
        const bool isCut = fades || (lines.back().text.endsWith(u'…') && !text.endsWith(u'…'));
        textWitness()(painter, {text, isCut, style.size * lines.front().scale, ink, style.colour});
    }
    painter.restore();
}

}  // namespace zeq
