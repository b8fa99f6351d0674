/*
 * Shows the next order number beside the choice between eating here and taking away. Neither is
 * stored in the widget: refresh reads both from the host's states, which refresh_ watches, and a
 * choice is written back to CounterScreenState. The host is held by reference and must outlive the
 * widget.
 */
#include "app/kitchen/ui/counter/ticket_head.h"

#include "app/core/literals.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"

namespace zeq {

TicketHead::TicketHead(const Host& host, QWidget* parent)
    : QWidget(parent),
      host_(host),
      number_(new Label({},
                        {.size = 34,
                         .weight = TextWeight::heavy,
                         .tabular = true,
                         .lineHeight = 1.1,
                         .letterSpacing = -0.7},
                        {.fit = TextFit::shrink})),
      dining_(new KitSegmentedChoice(u"counter-dining"_s)),
      refresh_(this, [this] { refresh(); }) {
    number_->setObjectName(u"counter-next-number"_s);
    dining_->setOptions({{u"counter-here"_s, u"Энд идэх"_s}, {u"counter-away"_s, u"Авч явах"_s}});
    dining_->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
    // The order of the options gives place its meaning: 0 is eating here, 1 taking away. The state
    // is copied, changed in one field and set as a whole, so that its other fields stay as they
    // are.
    dining_->whenChosen([&host](int place) {
        CounterMemory state = *host.answer(CounterScreenState{});
        state.takeAway = place == 1;
        host.answer(CounterScreenState{}).set(state);
    });
    number_->setAccessibleName(u"Дараагийн дугаар"_s);
    auto* caption = new Label(u"Дараагийн дугаар"_s, {.size = 12, .colour = &SurfaceTheme::inkMuted});
    auto* texts = column();
    texts->add(caption).add(number_);
    row(this)->gap(12).add(texts, 1).add(dining_, 0, Qt::AlignVCenter);
    // Large letters have no room for it, and the order's lines need its height.
    whenReshaped(this, [this, caption] { setShown(caption, lookOf(this).textScale < 1.25); });
    refresh_.watch(host.answer(NextOrderNumberQuery{}));
    refresh_.watch(host.answer(CounterScreenState{}));
    refresh();
}

void TicketHead::refresh() {
    number_->setText(u"№"_s + host_.answer(NextOrderNumberQuery{})->label());
    // The reverse of the mapping in whenChosen: both must change if the options are reordered.
    dining_->setSelected(host_.answer(CounterScreenState{})->takeAway ? 1 : 0);
}

}  // namespace zeq
