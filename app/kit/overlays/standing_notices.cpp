/*
 * Reads the list of open matters at the start and again on a change, has the notices of its kind
 * cut down to the ids on that list, and shows a persistent error notice for a matter that it
 * hasn't told yet.
 */
#include "app/kit/overlays/standing_notices.h"

#include "app/kit/overlays/layer.h"
#include "app/kit/stage.h"

namespace zeq {

StandingNotices::StandingNotices(QWidget* screen, const QString& kind, const Watchable& changes, Matters open)
    : QObject(screen), screen_(screen), kind_(kind), open_(std::move(open)), refresh_(nullptr, [this] {
          tell();
      }) {
    refresh_.watch(changes);
    refresh_.ask();
}

void StandingNotices::tell() {
    const std::vector<Matter> open = open_();
    QStringList ids;
    for (const Matter& matter : open)
        ids << matter.id;
    if (Stage* stage = Stage::windowOf(screen_)) stage->layer().notices().keepOnly(kind_, ids);
    for (const Matter& matter : open) {
        if (told_.contains(matter.id)) continue;
        // Ids stay here after their matter has closed, so the same id isn't told twice; a matter
        // with an empty text counts as told, too.
        told_ << matter.id;
        if (!matter.text.isEmpty())
            showNotice(
                screen_, matter.text,
                {.isError = true, .persistent = true, .key = kind_ + matter.id, .offer = matter.offer});
    }
}

}  // namespace zeq
