#pragma once

#include <functional>

#include "app/core/observable.h"
#include "app/shell/customer_snapshot.h"

namespace zeq {

/// The only way between the till's window and the customer's: the customer's sees the published snapshot,
/// and nothing else.
class WindowChannel {
  public:
    WindowChannel();

    /// Both windows say that nothing in them is real, and no setting is kept.
    void beginPreview() { isPreview_ = true; }
    bool isPreview() const { return isPreview_; }

    /// What the customer is shown.
    const Observable<CustomerSnapshot>& customerSnapshot() const { return snapshot_; }
    void setCustomerSnapshot(CustomerSnapshot snapshot) { snapshot_.set(std::move(snapshot)); }

    /// Whether a monitor stands beside the one that shows the till; none: no windows are there that know.
    const Observable<std::optional<bool>>& hasSecondaryDisplay() const { return hasSecondaryDisplay_; }
    void setSecondaryDisplay(bool isThere) { hasSecondaryDisplay_.set(isThere); }
    /// Throws "customer_window_unavailable" when no window can be opened.
    void openCustomerDisplay();

    /// Whether the customer's window fills its monitor. Kept for this user of the PC.
    const Observable<bool>& customerFullscreen() const { return customerFullscreen_; }
    /// Throws when it can't be kept; it counts until the till ends all the same.
    void setCustomerFullscreen(bool fullscreen);

    const Observable<bool>& mainFullscreen() const { return mainFullscreen_; }
    void noteMainFullscreen(bool fullscreen) { mainFullscreen_.set(fullscreen); }
    void setMainFullscreen(bool fullscreen);

    void serve(std::function<void(bool)> setMainFullscreen, std::function<bool()> openCustomerDisplay);

  private:
    bool isPreview_ = false;
    Observable<CustomerSnapshot> snapshot_;
    Observable<bool> customerFullscreen_;
    Observable<bool> mainFullscreen_;
    Observable<std::optional<bool>> hasSecondaryDisplay_;
    std::function<void(bool)> setMainFullscreen_;
    std::function<bool()> openCustomerDisplay_;
};

}  // namespace zeq
