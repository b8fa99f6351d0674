#pragma once

#include <QWidget>
#include <vector>

namespace zeq {

/// How far the parts of a page were scrolled down, in their order.
std::vector<int> scrollPlacesOf(const QWidget& page);
/// Scrolls a page that was made anew there, as its rows come. Whoever scrolls meanwhile goes before.
void scrollTo(QWidget& page, const std::vector<int>& places);
void scrollToTop(QWidget& page);

}  // namespace zeq
