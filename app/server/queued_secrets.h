#pragma once

#include <optional>

#include "app/core/json.h"
#include "platform/secret_store.h"

namespace zeq {

/// Keeps the PINs and passwords in the bodies of queued writes unreadable in the database. They are open only
/// on their way to the server.
class QueuedSecrets {
  public:
    explicit QueuedSecrets(const SecretStore& store) : store_(store) {}

    /// Both take the payload of a queued operation.
    Json seal(Json payload) const;
    /// None: the key has gone, so that this operation can never be sent. Throws when the key can't be read.
    std::optional<Json> open(Json payload) const;
    /// For an operation that is over: its secrets become empty texts. None: it holds none.
    static std::optional<Json> blank(Json payload);

  private:
    const SecretStore& store_;
};

}  // namespace zeq
