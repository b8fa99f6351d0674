/*
 * Shows the code by which others join the count, with the devices that take part listed below it.
 * The panel watches the state of the counts while the window is open: a change either refills the
 * list or, once the count is gone or closed, closes the window through the same dismissal that the
 * button uses.
 */
#include "app/counts/ui/count_join.h"

#include "app/core/literals.h"
#include "app/counts/ui/count_cards.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/qr_code_box.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/panel_window.h"

namespace zeq {

namespace {

class JoinPanel : public QWidget {
  public:
    JoinPanel(const CountDesk& desk, std::function<void()> close)
        : desk_(desk),
          close_(std::move(close)),
          devices_(new KitSideList(u"count-join-device"_s, u"Тоолж буй"_s)),
          refresh_(this, [this] { refresh(); }) {
        auto* code = new QrCodeBox(u"count-join-code"_s, 280);
        // There must be a count when the window opens. The code is made from it once, and refresh
        // doesn't touch it again.
        code->setText(countJoinPayload(*desk.state().count));
        // The white is fixed instead of taken from the theme, so the code keeps a light ground on
        // a dark theme too.
        auto* sheet = new Surface(QColor(Qt::white), 22, &SurfaceTheme::shadowCard);
        column(sheet)->insets(16).add(code);
        auto* caption =
            paragraph(u"Кассын аппаар уншуулна"_s, {.colour = &SurfaceTheme::inkMuted}, Qt::AlignHCenter);
        column(this)->gap(16).add(sheet, 0, Qt::AlignHCenter).add(caption).add(devices_).stretch();
        refresh_.watch(desk.counts.state());
        refresh();
    }

  private:
    void refresh() {
        const StockCountScreenState& state = desk_.state();
        // The count can end while the window is open. Returning here also keeps the lines below
        // from reading a count that is gone.
        if (!state.count || state.count->isClosed()) return close_();
        devices_->setItems(countingDeviceRows(*state.count, state.sheet.get()));
        // The list stays hidden until a sheet has arrived with at least one counter in it.
        setShown(devices_, state.sheet && !state.sheet->counters.empty());
    }

    const CountDesk desk_;
    const std::function<void()> close_;
    KitSideList* devices_;
    Refresh refresh_;
};

}  // namespace

Task<> inviteToCount(const QWidget* from, const CountDesk& desk) {
    const PanelWindow window{.key = u"count-join-window"_s,
                             .head = {.title = u"Хүн нэмэх"_s,
                                      .icon = KitIconName::qr,
                                      .subtitle = u"Утас, таблетаар хамт тоолно"_s},
                             .width = 480};
    const auto build = [&](const Answer<Done>& answer) {
        auto* done = new KitButton(u"count-join-done"_s, u"Болсон"_s);
        done->whenPressed([answer] { answer.dismiss(); });
        return KitPanelWindow::Content{new JoinPanel(desk, [answer] { answer.dismiss(); }),
                                       holder(&row()->stretch().add(done))};
    };
    co_await showPanelWindow<Done>(from, window, build);
}

}  // namespace zeq
