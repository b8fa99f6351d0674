#pragma once

#include "app/core/host.h"
#include "app/core/observable.h"

class QWidget;

namespace zeq {

/// Something that the next sale would be refused for, or filed wrongly, with the page of the menu where it is
/// put right.
struct MissingPart {
    QString key;
    QString title;
    QString hint;
    /// Empty: it is about the tax service on this PC.
    QString page;
    bool operator==(const MissingPart&) const = default;
};

/// All of them at once, in the order in which a new shop fills them in; empty: a sale goes through.
std::vector<MissingPart> missingForSale(const Host& host);
/// Has everything that it follows from ask for a refresh.
void watchMissingParts(Refresh& refresh, const Host& host);

/// Leads to where it is put right; where several parts are missing, by way of their list.
Task<> showMissingParts(const QWidget* from, const Host& host);
/// Shows their list to somebody who may be typing already: nothing of that is lost, nor opens a page.
Task<> offerMissingParts(const QWidget* from, const Host& host);

}  // namespace zeq
