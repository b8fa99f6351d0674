#pragma once

#include "app/core/observable.h"
#include "app/kit/motion/motion.h"

namespace zeq {

/// For what goes on moving and has to follow.
const Observable<MotionPreferences>& wantedMotion();

}  // namespace zeq
