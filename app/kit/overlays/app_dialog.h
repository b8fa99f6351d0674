#pragma once

#include "app/core/task.h"
#include "app/kit/overlays/layer.h"

namespace zeq {

/// Ends a dialog with its answer. Only the first answer counts; copies share it.
template <class T>
class Answer {
  public:
    void operator()(T value) const {
        result_.give(std::move(value));
        overlay_->close();
    }
    void dismiss() const {
        result_.give(std::nullopt);
        overlay_->close();
    }

  private:
    template <class U>
    friend Task<std::optional<U>> showAppDialog(const QWidget*, std::function<QWidget*(const Answer<U>&)>,
                                                OverlayOptions);
    Pending<std::optional<T>> result_;
    std::shared_ptr<Overlay> overlay_ = std::make_shared<Overlay>();
};

/// Opens an overlay over the widget's whole window and waits for a person. Dismissing it means nothing; when
/// the waiting flow ends, the overlay closes.
///
///     auto day = co_await showAppDialog<QDate>(this, [](const Answer<QDate>& answer) { return new
///     DayPanel(answer); });
template <class T>
Task<std::optional<T>> showAppDialog(const QWidget* from, std::function<QWidget*(const Answer<T>&)> build,
                                     OverlayOptions options = {}) {
    struct Close {
        std::shared_ptr<Overlay> overlay;
        ~Close() { overlay->close(); }
    };
    const Answer<T> answer;
    const Close close{answer.overlay_};
    QWidget* content = build(answer);
    *answer.overlay_ = layerOf(from).open(content, std::move(options), [answer] { answer.dismiss(); });
    co_return co_await answer.result_;
}

}  // namespace zeq
