#pragma once

#include <QStringList>
#include <set>

#include "app/kit/painted_parts.h"

namespace zeq {

/// Takes the keyboard once to every kind of control that a window shows, and names those around which no
/// whole frame can be seen.
class FrameJudge {
  public:
    /// `folder`: keeps a picture of each frame there. The focus is where it was afterwards.
    QStringList look(QWidget& window, const QString& folder);

  private:
    /// Empty: it is whole.
    QString faultOf(const Spot& spot, QWidget& window, const QString& picture) const;

    std::set<QString> seen_;
};

}  // namespace zeq
