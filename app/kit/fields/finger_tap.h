#pragma once

#include <functional>

class QWidget;

namespace zeq {

class KitTextField;

/// What a finger means that taps the field; one that scrolls the page means nothing. A second call takes the
/// first one's place.
void whenTapped(KitTextField* field, std::function<void()> call);
bool hearsTaps(const KitTextField* field);

/// A finger on any number below this opens a pad for it, also where the field has no button for that.
void letFingersType(const QWidget& form);

}  // namespace zeq
