#pragma once

#include <functional>

namespace zeq {

class KitTextField;

/// What a finger means that taps the field; one that scrolls the page means nothing. A second call takes the
/// first one's place.
void whenTapped(KitTextField* field, std::function<void()> call);
bool hearsTaps(const KitTextField* field);

}  // namespace zeq
