#pragma once

#include "launcher/core/launch_run.h"

namespace zeq::launch {

/// The offered release, its package and the shop's consent to it.
class Packages {
  public:
    explicit Packages(const Plan& plan) : plan_(plan), root_(plan.root) {}

    /// None: there is no server or no answer that counts; the log says which.
    Task<std::optional<release::Manifest>> offered() const;
    /// Downloads the package unless it lies there whole.
    Task<> load(const release::Manifest& release, const install::DownloadProgress& progress) const;
    /// What was loaded for the next start, once it is whole.
    Task<std::optional<release::Manifest>> waiting(const QString& version) const;
    void keepForNextStart(const release::Manifest& release) const;
    /// Else the consent goes: it counts once, for the release that the server offered then.
    bool isStillWanted(const release::Manifest& offered) const;
    void settleConsent() const;

  private:
    bool isCached(const release::Manifest& release) const;
    void log(const QString& line) const {
        if (plan_.log) plan_.log(line);
    }

    const Plan& plan_;
    const install::Layout& root_;
};

/// Brings in the package of the release that the shop agreed to, for the next start, as long as the shop
/// wants it. True: it lies there.
Task<bool> bringIn(const Plan& plan);

}  // namespace zeq::launch
