/*
 * Offers one release of the till: publish keeps the package and its manifest, and answer serves
 * both over GET.
 */
#include "tests/shop/releases.h"

#include "launcher/core/packing.h"
#include "tests/shop/business.h"

namespace zeq::shop {

void Releases::publish(const QString& version, const QByteArray& package, const QByteArray& secretKey,
                       const QString& notes) {
    package_ = package;
    const QString url = u"/packages/%1.zip"_s.arg(version);
    manifest_ = Json::parse(packing::manifestText(packing::manifestOf(version, url, package, secretKey)));
    // Added after manifestOf has run, so the notes are no part of what it was given.
    manifest_["notes"] = notes;
}

std::optional<HttpReply> Releases::answer(const HttpRequest& request) const {
    bool offer = request.path == u"/v1/terminal-release"_s;
    if (request.method != u"GET"_s || (!offer && !request.path.startsWith(u"/packages/"_s))) return {};
    // Just the package that the current manifest names is served; another version's path gets 404.
    if (manifest_.is_null() || (!offer && request.path != textOf(manifest_, "url")))
        throw Refused{404, u"releases.none"_s};
    if (offer) return HttpReply::of(manifest_);
    return HttpReply{.body = package_, .headers = {{"Content-Type", "application/zip"}}};
}

}  // namespace zeq::shop
