#pragma once

#include <QThreadPool>

namespace zeq {

/// The threads of `onWorker`. Qt's own pool helps to paint the window, which would wait for what runs there.
QThreadPool& workers();

}  // namespace zeq
