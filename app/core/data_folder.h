#pragma once

#include <QHash>
#include <QString>
#include <optional>

namespace zeq {

/// The till's profile from `ZEQ_TILL_PROFILE`: several tills on one PC (trials, training) live in folders of
/// their own. None: no profile, or a text that can't be one.
std::optional<QString> tillProfileFrom(const QString& text);

/// Where the till keeps its database and files: the user's application data, or the profile's folder in it.
/// Made when it is missing and the disk takes it.
QString dataFolder(const std::optional<QString>& profile);

/// In place of a folder: what would lie in it, or in a folder of it, stays in the program and goes with it.
const QString& memoryFolder();
bool isInMemory(const QString& path);
/// The files there, by their paths.
QHash<QString, QByteArray>& memoryFiles();

}  // namespace zeq
