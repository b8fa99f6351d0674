#pragma once

#include <QString>

namespace zeq {

/// What was settled when these programs were built.
QString builtVersion();
/// The key (base64) that signs the releases; empty: launcher.json may name one.
QString builtReleaseKey();
/// The server of a PC that was never told one; empty: none.
QString builtServerUrl();

}  // namespace zeq
