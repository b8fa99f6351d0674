#include "app/shell/customer_publisher.h"

#include "app/catalog/catalog.h"
#include "app/checkout/checkout.h"
#include "app/kitchen/order_numbers.h"
#include "app/members/member.h"
#include "app/sale/sale.h"
#include "app/shell/window_channel.h"

namespace zeq {

CustomerPublisher::CustomerPublisher(const Host& host, WindowChannel& windows)
    : host_(host), windows_(windows), refresh_(nullptr, [this] { publish(); }) {
    refresh_.watch(host.answer(CurrentOrderState{}));
    refresh_.watch(host.answer(LastSaleState{}));
    watchPriceRules(refresh_, host);
    refresh_.watch(host.answer(ReadyNumberLabelsQuery{}));
}

// Nobody stands before a till that has been closed.
CustomerPublisher::~CustomerPublisher() {
    windows_.setCustomerSnapshot({});
}

void CustomerPublisher::publish() {
    // Who sells to nobody in particular doesn't wait for tens of thousands of members.
    if (host_.answer(CurrentOrderState{})->customerId && !std::exchange(followsMembers_, true))
        refresh_.watch(host_.answer(MembersQuery{}));
    const Instant now = zeq::now();
    CustomerContent content = customerContent(host_, now);
    windows_.setCustomerSnapshot(std::move(content.snapshot));
    if (content.until)
        thanksOver_.set(*content.until - now, [this] { publish(); });
    else
        thanksOver_.cancel();
}

}  // namespace zeq
