#pragma once

#include <functional>

class QWidget;

namespace zeq {

/// What a finger means that taps the field; one that scrolls the page means nothing. A second call takes the
/// first one's place.
void whenTapped(QWidget* field, std::function<void()> call);

/// A finger on any number below this opens a pad for it, also where the field has no button for that.
void letFingersType(const QWidget& form);

}  // namespace zeq
