#pragma once

#include <QTemporaryDir>

#include "app/core/host.h"
#include "app/core/literals.h"
#include "app/server/till_access.h"
#include "tests/support/flow.h"

namespace zeq {

/// The part of a till that joins, signs in and speaks with a server. Made again over the same folder it is
/// the till after a restart. The host and `access` have still to be started.
struct TillParts {
    Database database;
    SecretStore secrets;
    DeviceSettings settings;
    HttpClient http;
    Host host;
    TillAccess access;

    TillParts(const QString& folder, const QString& serverUrl)
        : database(folder + u"/zeq_terminal.sqlite"_s),
          secrets(folder, {}),
          settings(folder),
          access(database, secrets, settings, host.routes(), serverUrl, http) {}
};

/// Such a till on its own, started.
class BareTill {
  public:
    BareTill(QString folder, QString serverUrl)
        : folder_(std::move(folder)), serverUrl_(std::move(serverUrl)) {
        restart();
    }

    void restart() {
        running_.reset();
        running_ = std::make_unique<TillParts>(folder_, serverUrl_);
        running_->host.start({running_->access.module()});
        running_->access.start();
    }

    TillAccess& access() { return running_->access; }
    Database& database() { return running_->database; }
    Host& host() { return running_->host; }
    const AuthState& auth() { return *access().signIn().state(); }

  private:
    QString folder_;
    QString serverUrl_;
    std::unique_ptr<TillParts> running_;
};

}  // namespace zeq
