/*
 * Decides which notices live side by side. Each change works on a copy of the list and sets it as
 * a whole, so watchers see the finished result.
 */
#include "app/kit/overlays/notices.h"

#include <algorithm>

#include "app/kit/overlays/layer.h"
#include "app/kit/stage.h"

namespace zeq {

void NoticeQueue::show(const QString& text, const NoticeKind& kind) {
    const QString trimmed = text.trimmed();
    auto notices = value();
    const bool isSuccess = !kind.isError && !kind.persistent;
    std::erase_if(notices, [&](const Notice& notice) {
        if (isSuccess && notice.isError && !notice.persistent) return true;
        return notice.text == trimmed || (!kind.key.isEmpty() && notice.key == kind.key);
    });
    // A blank text still clears what it matches, but adds nothing.
    if (trimmed.isEmpty()) return set(std::move(notices));
    while (notices.size() >= most) {
        // The oldest passing notice makes room first; a persistent one goes only when all are
        // persistent.
        const auto passing = std::ranges::find(notices, false, &Notice::persistent);
        notices.erase(passing == notices.end() ? notices.begin() : passing);
    }
    notices.push_back({next_++, trimmed, kind.isError, kind.persistent, kind.key, kind.offer});
    set(std::move(notices));
}

void NoticeQueue::dismiss(int id) {
    auto notices = value();
    std::erase_if(notices, [id](const Notice& notice) { return notice.id == id; });
    set(std::move(notices));
}

void NoticeQueue::keepOnly(const QString& kind, const QStringList& ids) {
    auto notices = value();
    std::erase_if(notices, [&](const Notice& notice) {
        // With the kind "printer-" and the id "2", "printer-1" goes and "printer-2" stays.
        return notice.key.startsWith(kind) && !ids.contains(notice.key.mid(kind.size()));
    });
    set(std::move(notices));
}

void showNotice(const QWidget* widget, const QString& text, const NoticeKind& kind) {
    // Without a window the notice is dropped silently.
    if (Stage* stage = Stage::windowOf(widget)) stage->layer().notices().show(text, kind);
}

}  // namespace zeq
