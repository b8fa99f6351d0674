#pragma once

#include <QByteArray>
#include <QString>
#include <optional>

#include "app/core/task.h"

namespace zeq {

enum class PinProblem { length, notDigits };

/// None: four digits.
std::optional<PinProblem> checkPinFormat(const QString& pin);

/// The cost of a hash. What a server asks of the till is bounded, see `parseStoredPinHash`.
struct PinHashParams {
    quint32 memoryKib = 65536;
    quint32 passes = 3;
    quint32 lanes = 4;
    bool operator==(const PinHashParams&) const = default;
};

struct StoredPinHash {
    PinHashParams params;
    QByteArray salt;
    QByteArray hash;
};

/// The standard text of an Argon2id hash. None: it is something else, or asks for too much.
std::optional<StoredPinHash> parseStoredPinHash(const QString& text);

/// Both take some hundred milliseconds and 64 MiB, on a worker thread.
Task<QString> hashPin(QString pin, PinHashParams params = {});
/// False also for a stored text that is no hash.
Task<bool> verifyPin(QString stored, QString pin);

}  // namespace zeq
