/*
 * Reads how far a page's vertical bars are scrolled and brings them back there later, even when
 * the rows come in bit by bit. Places belong to bars by their order in the page, so it must have
 * the same scroll areas both times.
 */
#include "app/shell/ui/scroll_places.h"

#include <QScrollBar>
#include <algorithm>

#include "app/core/clock.h"

namespace zeq {

namespace {

std::vector<QScrollBar*> barsOf(const QWidget& page) {
    std::vector<QScrollBar*> bars;
    for (QScrollBar* bar : page.findChildren<QScrollBar*>()) {
        if (bar->orientation() == Qt::Vertical) bars.push_back(bar);
    }
    return bars;
}

/// Each step lets a long list read on.
class WayBack : public QObject {
  public:
    // A child of the bar, so it goes with the bar if the page is deleted first.
    WayBack(QScrollBar* bar, int place) : QObject(bar), bar_(bar), place_(place) {
        connect(bar, &QScrollBar::rangeChanged, this, &WayBack::goOn);
        connect(bar, &QScrollBar::valueChanged, this, [this](int value) {
            // `goOn` notes its target before it moves the bar, so its own moves pass; any other
            // value, such as a person's scrolling, ends the way back.
            if (value != reached_) end();
        });
        // The rows may be fewer than they were.
        over_.set(3s, [this] { end(); });
        goOn();
    }

  private:
    void goOn() {
        // For place 900 and a maximum of 400 it goes to 400 and waits. Once more rows raise the
        // maximum to 1000, it goes to 900 and ends.
        reached_ = std::min(place_, bar_->maximum());
        bar_->setValue(reached_);
        if (reached_ == place_) end();
    }

    // Rows that come before it is deleted move nothing any more.
    void end() {
        disconnect(bar_, nullptr, this, nullptr);
        deleteLater();
    }

    QScrollBar* bar_;
    int place_;
    int reached_ = 0;
    Alarm over_;
};

}  // namespace

std::vector<int> scrollPlacesOf(const QWidget& page) {
    std::vector<int> places;
    for (const QScrollBar* bar : barsOf(page))
        places.push_back(bar->value());
    return places;
}

void scrollTo(QWidget& page, const std::vector<int>& places) {
    const auto bars = barsOf(page);
    // Bars without a place, and places without a bar, are passed over.
    for (size_t i = 0; i < std::min(bars.size(), places.size()); ++i) {
        if (places[i] > 0) new WayBack(bars[i], places[i]);
    }
}

void scrollToTop(QWidget& page) {
    for (QScrollBar* bar : barsOf(page))
        bar->setValue(0);
}

}  // namespace zeq
