#pragma once

#include <QWidget>
#include <vector>

namespace zeq {

/// Makes widgets or takes them away at the end until there are so many; the others stay as they are, with
/// their focus.
template <class Widget, class Make>
void keepCount(std::vector<Widget*>& widgets, qsizetype count, const Make& make) {
    while (qsizetype(widgets.size()) > count) {
        widgets.back()->hide();
        widgets.back()->deleteLater();
        widgets.pop_back();
    }
    while (qsizetype(widgets.size()) < count)
        widgets.push_back(make(int(widgets.size())));
}

}  // namespace zeq
