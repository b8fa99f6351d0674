#include "app/sale/scale_port.h"

#include <QThreadPool>
#include <atomic>

namespace zeq {

namespace {

/// One thread: a port can't be opened again before its last closing is over.
QThreadPool& lane() {
    static QThreadPool lane;
    lane.setMaxThreadCount(1);
    return lane;
}

class PortBesideWindow : public SerialPort {
  public:
    PortBesideWindow(const QString& name, Take take) {
        lane().start([port = port_, name, take = std::move(take)] {
            if (port->isLeft) return;
            port->line = SerialPort::open(name, take);
            if (!port->line && !port->isLeft) take({});
        });
    }
    ~PortBesideWindow() override {
        port_->isLeft = true;
        lane().start([port = port_] { port->line.reset(); });
    }

  private:
    struct Port {
        std::atomic<bool> isLeft = false;
        /// The lane's.
        std::unique_ptr<SerialPort> line;
    };
    const std::shared_ptr<Port> port_ = std::make_shared<Port>();
};

}  // namespace

std::unique_ptr<SerialPort> openScalePort(const QString& name, SerialPort::Take take) {
    return std::make_unique<PortBesideWindow>(name, std::move(take));
}

}  // namespace zeq
