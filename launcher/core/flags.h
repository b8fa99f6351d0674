#pragma once

#include <QStringList>
#include <optional>
#include <variant>
#include <vector>

namespace zeq {

/// A flag of a command line: a text, or a switch.
struct Flag {
    QString name;
    QString help;
    std::variant<QString*, bool*> value;
};

/// Reads "-name value", "-name=value" and "-switch"; two dashes serve, too. An exit code: the program ends
/// here, because the help was asked for or a flag is wrong, and that has been said.
std::optional<int> readFlags(const QStringList& arguments, const std::vector<Flag>& flags);

}  // namespace zeq
