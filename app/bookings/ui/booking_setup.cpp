/*
 * Shows a message with a button for each thing that must be set up before booking, and each button
 * asks the host to open its settings page.
 */
#include "app/bookings/ui/booking_setup.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/layout/scroll_box.h"

namespace zeq {

BookingSetup::BookingSetup(const Host& host, QWidget* parent) : QWidget(parent), host_(host) {
    resources_ = makeGap(u"resources"_s, u"Ажилтан, өрөө нэмээгүй байна"_s,
                         u"Ажилтан: Ажилтны мэдээлэлд «Цаг захиалгад харагдана»"_s, u"Ажилтан нэмэх"_s,
                         u"settings.staff"_s);
    hours_ = makeGap(u"hours"_s, u"Ажлын цаг тохируулаагүй"_s, {}, u"Ажлын цаг тохируулах"_s,
                     u"settings.bookingHours"_s);
    column(this)->add(new ScrollBox(holder(&column()->gap(28).add(resources_).add(hours_))), 1);
}

// The button is remembered with its page, so that setGaps() can later ask whether that page may be
// opened. An empty hint leaves only the title.
QWidget* BookingSetup::makeGap(const QString& key, const QString& message, const QString& hint,
                               const QString& label, const QString& page) {
    auto* open = new KitButton(u"booking-setup-%1-open"_s.arg(key), label);
    open->whenPressed([this, page] { host_.write(OpenMenuChange{{}, page}); });
    buttons_.emplace_back(open, page);
    return new KitEmptyState(u"booking-setup-"_s + key,
                             {.title = message, .message = hint, .icon = KitIconName::booking}, open);
}

// Both messages exist from the start and are only shown or hidden. Whether a page is refused is
// asked again on each call, for hidden buttons too, so a button follows the host's answer as of
// the last call.
void BookingSetup::setGaps(const std::vector<BookingSetupGap>& gaps) {
    setShown(resources_, std::ranges::count(gaps, BookingSetupGap::resources) > 0);
    setShown(hours_, std::ranges::count(gaps, BookingSetupGap::hours) > 0);
    for (const auto& [button, page] : buttons_)
        button->setBlocked(host_.answer(OpenMenuRefusalQuery{{}, page}));
}

}  // namespace zeq
