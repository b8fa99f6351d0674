/*
 * Rewrites the GTK settings file and waits for a Desktop that is already running to show each
 * change.
 */
#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QStandardPaths>

#include "app/core/literals.h"
#include "platform/desktop.h"
#include "tests/support/flow.h"

namespace zeq {

static void write(const QByteArray& settings) {
    const QString path =
        QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + u"/gtk-3.0"_s;
    QDir().mkpath(path);
    QFile file(path + u"/settings.ini"_s);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write("[Settings]\n" + settings);
}

TEST(Desktop, IsFollowedWhileItChanges) {
    // Moves Qt's configuration folder away from the user's own, so it has to come before the first
    // write.
    QStandardPaths::setTestModeEnabled(true);
    write({});
    const Desktop desktop;
    EXPECT_EQ(*desktop.look(), DesktopLook());
    // GTK counts this in 1024ths of a dot per inch: 147456 / 1024 = 144, and 144 / 96 = 1.5.
    write("gtk-application-prefer-dark-theme=1\ngtk-enable-animations=0\ngtk-xft-dpi=147456\n");
    until([&] { return *desktop.look() == DesktopLook{true, true, 1.5}; });
    write({});
    until([&] { return *desktop.look() == DesktopLook(); });
    QStandardPaths::setTestModeEnabled(false);
}

}  // namespace zeq
