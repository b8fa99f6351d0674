#pragma once

#include "app/sample/tax_service.h"
#include "app/server/http.h"

namespace zeq {

/// Where a preview's requests end: its own tax service answers, and whatever any shop would look up is known
/// here. Nothing else is there.
class PreviewHttp : public HttpClient {
  public:
    Task<HttpAnswer> send(HttpCall request, HttpLimits limits = {}) override;

  private:
    sample::TaxService taxes_;
};

}  // namespace zeq
