/*
 * Answers a till's tax requests over HTTP by passing them on to TaxService, after refusing with
 * 400 a receipt that would replace another company's.
 */
#include "tests/shop/pos_api.h"

namespace zeq::shop {

/// A company's receipt gives way to none of another company.
static bool replacesAnothers(const Json& document, const std::vector<Json>& filed) {
    for (const Json& receipt : filed)
        if (receipt["id"] == document.value("inactiveId", Json()))
            return receipt["merchantTin"] != document.value("merchantTin", Json());
    return false;
}

HttpReply PosApi::answer(const HttpRequest& request) {
    // Just the body of a POST is parsed. Where that gives no JSON object, the request goes on to
    // TaxService unchanged, which makes the reply.
    const auto document = request.method == u"POST" ? parseJson(request.body) : std::nullopt;
    if (document && document->is_object() && replacesAnothers(*document, receipts()))
        return HttpReply::of({{"status", "ERROR"}, {"message", "inactiveId: өөр татвар төлөгчийн баримт."}},
                             400);
    sample::TaxAnswer reply = TaxService::answer(request.method, request.path, request.body);
    return {reply.status, std::move(reply.body), {{"Content-Type", "application/json; charset=utf-8"}}};
}

}  // namespace zeq::shop
