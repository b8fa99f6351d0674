#include "app/sale/scale_port.h"

#include <QThreadPool>
#include <atomic>
#include <map>

namespace zeq {

namespace {

/// One thread: a port can't be opened again before its last closing is over. Who tries another one doesn't
/// wait for that.
QThreadPool& laneOf(const QString& port) {
    static std::map<QString, QThreadPool> lanes;
    QThreadPool& lane = lanes[port];
    lane.setMaxThreadCount(1);
    return lane;
}

class PortBesideWindow : public SerialPort {
  public:
    PortBesideWindow(const PortOpener& open, const QString& name, Take take) : lane_(laneOf(name)) {
        lane_.start([port = port_, open, name, take = std::move(take)] {
            if (port->isLeft) return;
            port->line = open(name, take);
            if (!port->line && !port->isLeft) take({});
        });
    }
    ~PortBesideWindow() override {
        port_->isLeft = true;
        lane_.start([port = port_] { port->line.reset(); });
    }

  private:
    struct Port {
        std::atomic<bool> isLeft = false;
        /// The lane's.
        std::unique_ptr<SerialPort> line;
    };
    QThreadPool& lane_;
    const std::shared_ptr<Port> port_ = std::make_shared<Port>();
};

}  // namespace

PortOpener besideWindow(PortOpener open) {
    return [open = std::move(open)](const QString& name, SerialPort::Take take) {
        return std::make_unique<PortBesideWindow>(open, name, std::move(take));
    };
}

}  // namespace zeq
