#include "app/shell/ui/scroll_places.h"

#include <gtest/gtest.h>

#include <QScrollArea>
#include <QScrollBar>

#include "tests/support/flow.h"

namespace zeq {
namespace {

TEST(ScrollPlaces, APageThatWasMadeAnewComesBackToThemAsItsRowsDo) {
    const auto pageWith = [](int height) {
        auto area = std::make_unique<QScrollArea>();
        area->resize(200, 200);
        area->setWidget(new QWidget);
        area->widget()->resize(100, height);
        area->show();
        settle();
        return area;
    };
    const auto left = pageWith(1000);
    left->verticalScrollBar()->setValue(300);
    const std::vector<int> places = scrollPlacesOf(*left);
    const auto comeBack = [&] {
        auto page = pageWith(10);
        scrollTo(*page, places);
        page->widget()->resize(100, 300);
        settle();
        EXPECT_EQ(page->verticalScrollBar()->value(), page->verticalScrollBar()->maximum());
        return page;
    };
    const auto page = comeBack();
    page->widget()->resize(100, 1000);
    settle();
    EXPECT_EQ(page->verticalScrollBar()->value(), 300);

    const auto touched = comeBack();
    touched->verticalScrollBar()->setValue(5);
    touched->widget()->resize(100, 1000);
    settle();
    EXPECT_EQ(touched->verticalScrollBar()->value(), 5) << "somebody has scrolled since";
}

}  // namespace
}  // namespace zeq
