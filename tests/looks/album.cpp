#include "tests/looks/album.h"

#include <gtest/gtest.h>

#include <QDir>

#include "app/core/literals.h"
#include "tests/support/flow.h"

namespace zeq {

std::vector<Shape> shapesToLookAt() {
    std::vector<Shape> shapes{{{1366, 768}, 1}, {{1024, 768}, 1.5}, {{600, 960}, 1.5}};
    if (qEnvironmentVariableIsSet("ZEQ_PICTURES"))
        shapes.insert(shapes.end(), {{{1366, 768}, 1.5}, {{1024, 768}, 1}, {{600, 960}, 1}});
    return shapes;
}

std::string nameOf(const Shape& shape) {
    return std::to_string(shape.size.width()) + (shape.textScale > 1 ? "Large" : "");
}

void Album::look(QString name, QWidget& window) {
    for (const QString& fault : judge_.look(window))
        ADD_FAILURE() << name.toStdString() << ": " << fault.toStdString();
    const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
    if (folder.isEmpty()) return;
    QDir().mkpath(folder);
    name.replace(u'/', u'_').replace(u' ', u'_');
    for (const auto& [mode, colour] :
         {std::pair(ThemeModeChoice::dark, u"dark"_s), {ThemeModeChoice::light, u"light"_s}}) {
        theme_.choose(mode);
        settle();
        window.grab().save(u"%1/%2-%3-%4%5.png"_s.arg(folder, name, colour,
                                                      QString::number(shape_.size.width()),
                                                      shape_.textScale > 1 ? u"-large"_s : QString()));
    }
}

}  // namespace zeq
