#pragma once

#include <QString>
#include <vector>

#include "app/core/host.h"
#include "app/database/live.h"

namespace zeq {

/// A place of a branch that holds stock.
struct Storage {
    /// Empty: not saved yet.
    QString id;
    QString branchId;
    QString name;
    QString code;
    /// Sales of the branch take their goods from here.
    bool isDefault = false;
    /// As lists of several branches name it: "Салон · Үндсэн агуулах". Each new branch gets one of the same
    /// name.
    QString label = {};
    /// Its branch sells. What lies in the others can only be sent away.
    bool isInOpenBranch = true;
    bool operator==(const Storage&) const = default;
};

/// Where goods may be brought and counted: in open branches, and in the one that was chosen before.
std::vector<Storage> storagesInUse(std::vector<Storage> storages, const QString& chosenId = {});

/// The storages in use: those of this till's branch first, of each group the default ones first.
struct StoragesQuery : HostQuery<const Live<std::vector<Storage>>&> {};

}  // namespace zeq
