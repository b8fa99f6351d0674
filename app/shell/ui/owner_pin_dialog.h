#pragma once

#include "app/core/task.h"

class QWidget;

namespace zeq {

class Till;

/// The member who signed in with e-mail and password, once everything of the business is here: they may want
/// a PIN for this till. Empty: nobody such.
QString ownerToAskForPin(Till& till);

/// Lets the signed-in owner set the PIN that opens this till the next time.
Task<> showOwnerPinDialog(const QWidget* from, Till& till);

}  // namespace zeq
