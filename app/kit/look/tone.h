#pragma once

namespace zeq {

/// How much something asks for attention, in a text's colour and on a badge. None: the colour that stands
/// around it.
enum class Tone { none, plain, good, care, problem, news };

}  // namespace zeq
