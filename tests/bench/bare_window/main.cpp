#include <QApplication>
#include <QLabel>

#include "app/text/fonts.h"
#include "runner/first_frame.h"

/// What any Qt program pays for its start: one label in the till's font.
int main(int argc, char** argv) {
    QApplication application(argc, argv);
    QLabel label(QStringLiteral("ZEQ"));
    label.setFont(zeq::kitFont(zeq::TextWeight::regular, 20));
    zeq::FirstFrame first(&label, [] {});
    label.resize(1280, 720);
    label.showMaximized();
    return QApplication::exec();
}
