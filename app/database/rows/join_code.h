#pragma once

#include <QString>

namespace zeq {

/// The organisation code with which this till joined: whoever sets up the next one is asked for it.
struct DeviceJoinCodeRow {
    qint64 id = 1;
    QString code;
    bool operator==(const DeviceJoinCodeRow&) const = default;
};

}  // namespace zeq
