#pragma once

#include <QString>
#include <deque>
#include <set>

#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/server/http.h"

namespace zeq {

/// The pictures of a street map, fetched two at a time from the server that this build or PC names, and kept
/// on the PC for the next time.
class MapPictureStore {
  public:
    /// `address`: "https://{s}.tiles.example/{z}/{x}/{y}.png"; empty: there are none.
    MapPictureStore(HttpClient& http, QString address, QString folder);

    /// Empty while it isn't here: then it is fetched, and `arrived` tells.
    QByteArray picture(int zoom, int x, int y);
    const Watchable& arrived() const { return arrived_; }
    /// Whether there is a map at all: no address, or no line, and the ground stays grey. `arrived` tells.
    bool hasMap() const { return !address_.isEmpty() && !isAway_; }

  private:
    Task<> fetch(QString name, QString address);
    void fetchNext();
    QString addressOf(int zoom, int x, int y) const;

    HttpClient& http_;
    QString address_;
    QString folder_;
    std::deque<std::pair<QString, QString>> waiting_;
    std::set<QString> asked_;
    int running_ = 0;
    bool isAway_ = false;
    Observable<int> arrived_;
    Flows flows_;
};

struct MapPicturesQuery : HostQuery<MapPictureStore&> {};

}  // namespace zeq
