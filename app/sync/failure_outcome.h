#pragma once

#include "app/server/api_failure.h"

namespace zeq {

/// What a call that failed says of the line and the server, for pulls and pushes alike. A router's own page
/// isn't the server's word: nobody has barred this till.
template <class Outcome>
Outcome outcomeOf(const ApiFailure& failure) {
    switch (failure.kind) {
        case ApiFailureKind::offline:
            return Outcome::offline;
        case ApiFailureKind::notConfigured:
        case ApiFailureKind::unauthorized:
        case ApiFailureKind::revoked:
        case ApiFailureKind::forbidden:
            return failure.isPage ? Outcome::failed : Outcome::refused;
        default:
            return Outcome::failed;
    }
}

}  // namespace zeq
