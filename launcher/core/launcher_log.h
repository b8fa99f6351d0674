#pragma once

#include <QFile>

namespace zeq::launch {

/// launcher.log and the error stream: a line for everything that the launcher decided, in UTC.
class Log {
  public:
    explicit Log(const QString& path);
    void write(const QString& message);

  private:
    QFile file_;
};

}  // namespace zeq::launch
