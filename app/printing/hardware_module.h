/*
 * Owns the device settings and the scale, and offers the scale to other modules through
 * ScaleQuery. A changed scale port reaches the scale through a derived value. The handler captures
 * this object, which must therefore outlive its use.
 */
#pragma once

#include "app/printing/hardware.h"
#include "app/sale/scale.h"

namespace zeq {

/// The till's devices and its scale for everybody else.
class HardwareModule {
  public:
    explicit HardwareModule(const QString& folder)
        : hardware_(folder),
          scalePort_([this] { return hardware_.settings()->scalePort; }, hardware_.settings()),
          scale_(scalePort_) {}

    TillModule module() {
        return {.id = QStringLiteral("hardware"),
                .handlers = {answers<ScaleQuery>([this](auto&) -> Scale& { return scale_; })}};
    }
    Hardware& hardware() { return hardware_; }
    Scale& scale() { return scale_; }

  private:
    // The order of these three matters: each is built from the one before it.
    Hardware hardware_;
    Derived<QString> scalePort_;
    Scale scale_;
};

}  // namespace zeq
