#pragma once

namespace zeq {

/// Has Qt describe the kit's controls and their painted parts to screen readers. Controls call it themselves.
void installAccessibility();

}  // namespace zeq
