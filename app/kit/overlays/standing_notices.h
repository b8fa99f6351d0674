#pragma once

#include <QStringList>

#include "app/kit/overlays/notices.h"

namespace zeq {

/// What somebody has to end, wherever he works: each matter is told once, and its notice goes with it. It
/// lives as long as the screen.
class StandingNotices : public QObject {
  public:
    struct Matter {
        QString id;
        /// Empty: somebody sees it already.
        QString text;
        std::shared_ptr<const NoticeOffer> offer = {};
        bool operator==(const Matter&) const = default;
    };
    using Matters = std::function<std::vector<Matter>()>;

    /// `kind` stands before the ids in the notices' keys.
    StandingNotices(QWidget* screen, const QString& kind, const Watchable& changes, Matters open);

  private:
    void tell();

    QWidget* screen_;
    QString kind_;
    Matters open_;
    QStringList told_;
    Refresh refresh_;
};

}  // namespace zeq
