/*
 * Serves map tiles from a folder and fetches those that are absent or at least 60 days old.
 * `picture` returns at once with what is on disk and queues a download; each fetch that ends
 * starts the next, and a newly stored picture changes `arrived_`.
 */
#include "app/fiscal/map_picture_store.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>

#include "app/core/device_file.h"
#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr int mostAtOnce = 2;
/// Streets change; an old picture shows until the new one is here.
constexpr int freshDays = 60;

bool isPicture(const QByteArray& bytes) {
    return bytes.startsWith("\x89PNG") || bytes.startsWith("\xff\xd8\xff");
}

}  // namespace

MapPictureStore::MapPictureStore(HttpClient& http, QString address, QString folder)
    : http_(http), address_(std::move(address)), folder_(std::move(folder)) {}

QString MapPictureStore::addressOf(int zoom, int x, int y) const {
    static const QStringList servers{u"a"_s, u"b"_s, u"c"_s};
    // The same tile gets the same server each time: x 3 and y 4 give 7 % 3 = 1, the server "b".
    return QString(address_)
        .replace(u"{s}"_s, servers[(x + y) % servers.size()])
        .replace(u"{z}"_s, QString::number(zoom))
        .replace(u"{x}"_s, QString::number(x))
        .replace(u"{y}"_s, QString::number(y));
}

QByteArray MapPictureStore::picture(int zoom, int x, int y) {
    if (address_.isEmpty()) return {};
    const QString name = u"%1/%2-%3-%4"_s.arg(folder_).arg(zoom).arg(x).arg(y);
    const QFileInfo kept(name);
    const bool isFresh =
        kept.exists() && kept.lastModified().daysTo(QDateTime::currentDateTime()) < freshDays;
    // A name stays in `asked_` even when its fetch fails, so this object requests each tile at
    // most once.
    if (!isFresh && asked_.insert(name).second) {
        // What shows now comes first: the person has moved on from the rest.
        waiting_.emplace_front(name, addressOf(zoom, x, y));
        fetchNext();
    }
    return kept.exists() ? DeviceFile(name).read().value_or(QByteArray()) : QByteArray();
}

void MapPictureStore::fetchNext() {
    while (running_ < mostAtOnce && !waiting_.empty()) {
        auto [name, address] = std::move(waiting_.front());
        waiting_.pop_front();
        // Counted before the flow starts, so that a fetch which ends at once still finds itself in
        // the count.
        ++running_;
        flows_.start(fetch(std::move(name), std::move(address)), u"fetch a map's picture"_s);
    }
}

Task<> MapPictureStore::fetch(QString name, QString address) {
    try {
        const HttpCall call{.url = QUrl(address),
                            .headers = {{"User-Agent", "ZEQ-POS/" ZEQ_VERSION}, {"Accept", "image/*"}}};
        const HttpAnswer answer = co_await http_.send(call, {.bytes = 1024 * 1024});
        // A public network answers everything with its sign-in page.
        if (answer.status == 200 && isPicture(answer.body)) {
            QDir().mkpath(folder_);
            DeviceFile(name).write(answer.body);
            // Cleared before `arrived_` changes: a watcher that then reads `hasMap` finds the map
            // back.
            isAway_ = false;
            arrived_.set(*arrived_ + 1);
        }
    } catch (const Failure&) {
        // The ground stays grey: the pin is what matters.
        if (!std::exchange(isAway_, true)) arrived_.set(*arrived_ + 1);
    }
    // Success, an unusable answer and a `Failure` all come here, which frees the place for the
    // next in the queue.
    --running_;
    fetchNext();
}

}  // namespace zeq
