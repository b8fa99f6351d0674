#pragma once

#include <QLocalServer>
#include <functional>

namespace zeq {

/// Whoever opens the till a second time means the one that is open: it hears of that here.
class FrontCalls {
  public:
    /// `folder`: of the till's data, whose lock this program holds.
    FrontCalls(const QString& folder, std::function<void()> comeToFront);

    /// False: no till of that folder answers.
    static bool call(const QString& folder);

  private:
    QLocalServer server_;
};

}  // namespace zeq
