#pragma once

#include <functional>

#include "app/core/values.h"
#include "app/tables/ui/link_button.h"

namespace zeq {

/// A line of an order that the kitchen has, as the button of what can still be done with it.
struct SentLine {
    /// Before the keys of everything in it: "table-sent-0-line".
    QString prefix;
    QString name;
    QString note;
    QString station;
    /// Of this send.
    Thousandths quantity;
    /// Why it can't be taken back; empty: it can.
    QString refusal;
};

struct SentLineActions {
    /// Takes so much of it back; with a remark that only some pieces have, one of those.
    std::function<void(Thousandths, const QString& remark)> takeBack;
    /// To another table.
    std::function<void()> move;
};

KitLinkButton* sentLineMenu(const SentLine& line, QWidget* leading, const SentLineActions& actions);

/// What its menu offers: a row and what choosing it does.
struct SentLineEntry {
    PopupRow row;
    std::function<void()> work;
};
std::vector<SentLineEntry> sentLineEntries(const SentLine& line, const SentLineActions& actions);

}  // namespace zeq
