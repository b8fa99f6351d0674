#pragma once

#include <functional>

class QWidget;

namespace zeq {

/// What a finger means that taps the field; one that scrolls the page means nothing. A second call takes the
/// first one's place.
void whenTapped(QWidget* field, std::function<void()> call);

}  // namespace zeq
