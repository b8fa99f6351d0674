#pragma once

#include "app/core/host.h"
#include "app/database/database.h"
#include "app/sample/tax_service.h"
#include "app/server/http.h"

namespace zeq {

/// Where a preview's requests end: its own tax service answers, and whatever any shop would look up is known
/// here, also what a visitor brings along: their own company, their own goods. Nothing else is there.
class PreviewHttp : public HttpClient {
  public:
    /// Both are asked with the first request.
    PreviewHttp(const Host& host, Database& database) : host_(host), database_(database) {}

    Task<HttpAnswer> send(HttpCall request, HttpLimits limits = {}) override;

  private:
    std::optional<Json> lookUpAt(const QString& method, const QUrl& address, const Json& body);
    void addTaxpayer(const QString& number);

    const Host& host_;
    Database& database_;
    sample::TaxService taxes_;
};

}  // namespace zeq
