#pragma once

#include <functional>
#include <memory>

#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/sale/scale_frames.h"
#include "app/sale/scale_port.h"

namespace zeq {

/// What the scale last said; none: there is no scale, or it can't be read. Every frame counts, so that also a
/// weight that stays is heard of.
struct ScaleState {
    std::optional<ScaleReading> reading;
    qint64 frames = 0;
    bool operator==(const ScaleState&) const = default;
};

/// The till's scale. Its port is open while somebody watches; a port that is missing or lost is tried again
/// every three seconds.
class Scale : public Observable<ScaleState> {
  public:
    explicit Scale(const Observable<QString>& port, PortOpener open = besideWindow(SerialPort::open));
    ~Scale() override;

    /// Whether the till has one; it need not answer.
    bool isSetUp() const;
    /// Whether the scale says anything within four seconds.
    Task<bool> answers();

  private:
    struct Link;
    void firstWatcherCame() const override;
    void lastWatcherLeft() const override;

    std::shared_ptr<Link> link_;
    Watch portWatch_;
};

struct ScaleQuery : HostQuery<Scale&> {};

}  // namespace zeq
