#pragma once

#include <QUrl>
#include <functional>

#include "app/core/task.h"

namespace zeq::install {

/// Bytes done, and in total.
using DownloadProgress = std::function<void(qint64 done, qint64 total)>;

/// Puts a package in a file once its size and its digest are as declared; until then, nothing stands there.
/// What has come before the line broke stays beside it, and the next call goes on from there.
Task<> downloadWithProgress(const QUrl& url, const QString& destination, const QString& sha256, qint64 size,
                            const DownloadProgress& progress);

/// Throws when the file's digest is another one.
void verifyFile(const QString& path, const QString& sha256);

}  // namespace zeq::install
