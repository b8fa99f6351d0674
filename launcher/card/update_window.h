#pragma once

#include <memory>

#include "app/core/task.h"
#include "launcher/card/card_window.h"
#include "launcher/core/failure.h"

namespace zeq::launch {

/// 0 to 85: the rest of the bar is for unpacking.
int downloadPercent(qint64 done, qint64 total);

/// The card that shows how an update goes on. Without an update it never appears; nobody can close it.
class UpdateWindow {
  public:
    void downloading(qint64 done, qint64 total);
    void installing();
    /// `fallback`: an older release opens instead, and the card says so. Else it goes: an alert follows.
    void failed(bool fallback);
    /// The till takes longer than usual.
    void opening();
    /// Leaves a failure on the screen long enough to read it.
    Task<> close();

    const cardwin::Window* window() const { return window_.get(); }

  private:
    void show(const cardwin::View& view);

    std::unique_ptr<cardwin::Window> window_;
    std::optional<Instant> failedAt_;
};

/// The card of an error that leaves the shop without a till.
cardwin::View alertView(Cause cause);

}  // namespace zeq::launch
