/*
 * Judges a window twice per look, with usual and with large texts, and turns each fault into a
 * failure that doesn't end the test. Each pass sets ground and text scale, settles, and only then
 * judges. The frames are looked at once, on what the second pass has left.
 */
#include "tests/looks/album.h"

#include <gtest/gtest.h>

#include <QDir>

#include "app/core/literals.h"
#include "tests/support/flow.h"

namespace zeq {

const std::vector<QSize>& sizesToLookAt() {
    static const std::vector<QSize> sizes{{1366, 768}, {1024, 768}, {600, 960}, {1920, 1080}};
    return sizes;
}

std::string nameOf(QSize size) {
    return std::to_string(size.width());
}

void Album::look(QString name, QWidget& window) {
    name.replace(u'/', u'_').replace(u' ', u'_');
    // The first look counts to 1: usual texts on dark, large ones on light. The second counts to 2
    // and swaps them.
    const bool isDark = ++looks_ % 2 == 0;
    judge(name, window, 1, !isDark);
    judge(name, window, 1.5, isDark);
    for (const QString& fault : frames_.look(window, qEnvironmentVariable("ZEQ_PICTURES")))
        ADD_FAILURE() << name.toStdString() << ' ' << window.width() << ": " << fault.toStdString();
}

void Album::judge(const QString& name, QWidget& window, double textScale, bool isDark) {
    // Painted once, for who judges.
    window.setUpdatesEnabled(false);
    theme_.choose(isDark ? ThemeModeChoice::dark : ThemeModeChoice::light);
    setTextScale_(textScale);
    settle();
    window.setUpdatesEnabled(true);
    // A name "till" at 1366 pixels gives till-dark-1366, and with large texts
    // till-light-1366-large.
    const QString shape =
        u"%1-%2-%3%4"_s.arg(name, isDark ? u"dark"_s : u"light"_s, QString::number(window.width()),
                            textScale > 1 ? u"-large"_s : QString());
    for (const QString& fault : judge_.look(window))
        ADD_FAILURE() << shape.toStdString() << ": " << fault.toStdString();
    const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
    if (folder.isEmpty()) return;
    QDir().mkpath(folder);
    // The frame around the focus follows before the next paint that the window asks for.
    settle();
    window.grab().save(folder + u'/' + shape + u".png"_s);
}

}  // namespace zeq
