#pragma once

#include <QTemporaryDir>

#include "app/core/till_modules.h"
#include "app/server/till_access.h"
#include "tests/support/flow.h"

namespace zeq {

/// The part of a till that joins, signs in and speaks with a server, on files of its own. `restart` ends it
/// as the end of its program would.
class TestTill {
  public:
    explicit TestTill(QString serverUrl) : serverUrl_(std::move(serverUrl)) { restart(); }

    void restart() {
        running_.reset();
        running_ = std::make_unique<Running>(folder_.path(), serverUrl_);
        running_->access.start();
    }

    TillAccess& access() { return running_->access; }
    Database& database() { return running_->database; }
    Host& host() { return running_->host; }
    const AuthState& auth() { return *access().signIn().state(); }

  private:
    struct Running {
        Database database;
        SecretStore secrets;
        DeviceSettings settings;
        Host host;
        HttpClient http;
        TillAccess access;

        Running(const QString& folder, const QString& serverUrl)
            : database(folder + QStringLiteral("/till.sqlite")),
              secrets(folder, {}),
              settings(folder),
              access(database, secrets, settings, host.routes(), serverUrl, http) {
            host.start(tillModules({access.module()}));
        }
    };

    QTemporaryDir folder_;
    QString serverUrl_;
    std::unique_ptr<Running> running_;
};

}  // namespace zeq
