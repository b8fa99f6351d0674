#pragma once

#include <QString>
#include <string_view>

namespace zeq {

/// The text in UTF-8, as `toUtf8()` gives it, which asks for three times its length of new memory. Valid
/// until this thread's next call.
std::string_view utf8View(const QString& text);

}  // namespace zeq
