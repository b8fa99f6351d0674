/*
 * Settles which server and which release key apply, and gathers a log line for each decision. A
 * refused server url doesn't throw: serverUrl stays empty and a note says why. The key is chosen
 * apart from that, so a bad url doesn't change which key counts.
 */
#include "launcher/core/release_plan.h"

#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "launcher/core/server_url.h"

namespace zeq::launch {

ReleasePlan planFrom(const install::Config& config, const QString& builtInKey) {
    ReleasePlan plan;
    if (!config.serverBaseUrl.isEmpty()) {
        try {
            // The plan takes the returned text, which has lost its outer blanks and closing
            // slashes.
            plan.serverUrl = release::checkServerUrl(config.serverBaseUrl);
        } catch (const Failure& failure) {
            plan.notes << u"REFUSED server url in launcher.json: %1; not checking for updates, and the "
                          u"terminal keeps the "
                          u"url it was built with"_s.arg(failure.text());
        }
    }
    const QString builtIn = builtInKey.trimmed();
    // A built-in key of nothing but blanks counts as none, and launcher.json's key applies.
    plan.key = builtIn.isEmpty() ? config.releasePublicKey : builtIn;
    if (!builtIn.isEmpty()) {
        if (!config.releasePublicKey.isEmpty() && config.releasePublicKey != builtIn) {
            plan.notes
                << u"launcher.json names a different release key; the one built into this launcher is used"_s;
        }
        plan.notes << u"releases must be signed (key built into this launcher)"_s;
    } else if (!plan.key.isEmpty()) {
        plan.notes << u"releases must be signed (key from launcher.json)"_s;
    } else {
        plan.notes << u"WARNING: no release signing key is configured; an update is checked against its "
                      u"SHA-256 only, "
                      u"which does not prove who published it"_s;
    }
    return plan;
}

}  // namespace zeq::launch
