#pragma once

#include "app/admin/branch_office.h"

class QWidget;

namespace zeq {

/// Opens the window in which a branch is changed, archived or, without one, made.
Task<> editBranch(const QWidget* from, BranchOffice& office, const Host& host, std::optional<Branch> branch);

}  // namespace zeq
