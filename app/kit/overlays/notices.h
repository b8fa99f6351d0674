#pragma once

#include <QStringList>
#include <functional>
#include <memory>
#include <vector>

#include "app/core/observable.h"

class QWidget;

namespace zeq {

/// What a notice that stays can do about its matter.
struct NoticeOffer {
    QString label;
    std::function<void()> take;
};

/// A short text over the window for a few seconds, or until it is closed.
struct Notice {
    int id = 0;
    QString text;
    bool isError = false;
    bool persistent = false;
    /// Names the kind: a new notice replaces the older one of its key, and one without a text takes it back.
    QString key;
    std::shared_ptr<const NoticeOffer> offer = {};
    bool operator==(const Notice&) const = default;
};

struct NoticeKind {
    bool isError = false;
    bool persistent = false;
    QString key = {};
    std::shared_ptr<const NoticeOffer> offer = {};
};

/// The notices that show, oldest first; three at most. What succeeds takes the place of the failure before
/// it, also without a text. The window's layer draws them and takes them away in time.
class NoticeQueue : public Observable<std::vector<Notice>> {
  public:
    static constexpr size_t most = 3;

    void show(const QString& text, const NoticeKind& kind = {});
    void dismiss(int id);
    /// Of those whose keys are the kind and an id only these stay: the others' matter is over.
    void keepOnly(const QString& kind, const QStringList& ids = {});

  private:
    int next_ = 0;
};

/// Shows a notice in the widget's window.
void showNotice(const QWidget* widget, const QString& text, const NoticeKind& kind = {});

}  // namespace zeq
