#include "app/text/fonts.h"

#include <QFontDatabase>
#include <array>

#include "app/core/literals.h"

static void loadFontFiles() {
    Q_INIT_RESOURCE(fonts);
}

namespace zeq {

namespace {

// Some systems file every weight under a family of its own: ask which name each file was given.
QStringList loadFamily(const char* file) {
    static const bool loaded = (loadFontFiles(), true);
    Q_UNUSED(loaded);
    const int id = QFontDatabase::addApplicationFont(u":/fonts/"_s + QLatin1String(file));
    QStringList families = QFontDatabase::applicationFontFamilies(id).mid(0, 1);
    return families << u"Noto Sans"_s << u"Inter"_s << u"Segoe UI"_s << u"sans-serif"_s;
}

}  // namespace

QFont kitFont(TextWeight weight, int pixelSize) {
    static const std::array families{loadFamily("Manrope-Medium.ttf"), loadFamily("Manrope-SemiBold.ttf"),
                                     loadFamily("Manrope-Bold.ttf"), loadFamily("Manrope-ExtraBold.ttf")};
    QFont font;
    font.setFamilies(families[static_cast<size_t>(static_cast<int>(weight) / 100 - 5)]);
    font.setWeight(static_cast<QFont::Weight>(weight));
    font.setPixelSize(pixelSize);
    // Texts are drawn at fractional scales: only unhinted outlines keep their widths there.
    font.setHintingPreference(QFont::PreferNoHinting);
    font.setStyleStrategy(QFont::PreferAntialias);
    return font;
}

}  // namespace zeq
