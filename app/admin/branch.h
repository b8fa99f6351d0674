#pragma once

#include <QString>
#include <QStringList>
#include <optional>
#include <vector>

#include "app/core/host.h"
#include "app/core/names.h"
#include "app/core/values.h"
#include "app/database/live.h"

namespace zeq {

/// `registerSale` is "register" in files and messages: the word belongs to C++.
enum class SaleMode { registerSale, table, counter, booking };
template <>
std::span<const Name<SaleMode>> namesOf<SaleMode>();
/// The modes with these names, each once and in their own order.
std::vector<SaleMode> saleModesNamed(const QStringList& names);

struct Branch {
    /// Empty: not saved yet.
    QString id;
    QString name;
    QString code;
    QString timezone;
    QString address;
    QString phone;
    std::vector<SaleMode> saleModes;
    bool active = true;
    bool operator==(const Branch&) const = default;
};

enum class StockPolicy { block, allowNegative };
template <>
std::span<const Name<StockPolicy>> namesOf<StockPolicy>();

/// The rules that a branch sells by; as they stand here when nobody has set any.
struct BranchPolicies {
    QString branchId;
    StockPolicy stockPolicy = StockPolicy::allowNegative;
    BasisPoints maxManualDiscount{1000};
    bool voidNeedsReason = true;
    BasisPoints serviceCharge;
    std::optional<QString> serviceChargeProductId;
    bool operator==(const BranchPolicies&) const = default;
};

/// The branch that this till works for.
struct CurrentBranch {
    /// Whether the server has given the till its branch. Otherwise it works for the first in the list.
    bool assigned = false;
    /// Empty: no branch is known yet.
    QString id;
    /// None: the branch's record hasn't come yet.
    std::optional<Branch> record;
    /// The till has been given to another branch, and goes there once its day is closed and its guests have
    /// paid. Empty: it stays.
    QString nextId = {};
    bool operator==(const CurrentBranch&) const = default;
};

/// This till's branch first, the others by name, archived ones too.
struct BranchListQuery : HostQuery<const Live<std::vector<Branch>>&> {};
struct CurrentBranchQuery : HostQuery<const Live<CurrentBranch>&> {};
struct BranchPoliciesQuery : HostQuery<const Live<BranchPolicies>&> {
    QString branchId;
};

}  // namespace zeq
