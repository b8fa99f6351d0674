#pragma once

#include "app/core/barred.h"
#include "app/core/open_page.h"
#include "app/kit/motion/motion.h"
#include "app/kit/painted_parts.h"
#include "app/sample/reference_data.h"
#include "app/server/staff_access.h"
#include "app/shell/ui/till_pages.h"
#include "app/shell/ui/till_window.h"
#include "app/sync/refusals.h"
#include "tests/receipts/returning_till.h"

namespace zeq {

/// None: it was done.
using Answer = std::optional<QString>;

/// A till's window before somebody whose rights the office changes, also behind the till's back.
class OfficeAndTill : public ReturningTill {
  protected:
    void addPages() override { addTillPages(*till, theme, preferences); }
    void SetUp() override {
        setMotionPreferences({.animationsDisabled = true});
        addPeople();
        JoinedTill::SetUp();
        window = std::make_unique<TillWindow>(*till, theme, preferences);
        window->resize(1366, 768);
        window->show();
        settle();
    }
    void TearDown() override { window.reset(); }
    virtual void addPeople() {}

    static std::set<Permission> allRights() {
        std::set<Permission> all;
        for (const auto& each : namesOf<Permission>())
            all.insert(each.value);
        return all;
    }
    /// To the person who is signed in. The till hears of it with its next reading.
    void grantAtServer(const std::set<Permission>& rights) {
        Json codes = Json::array();
        for (const Permission right : rights)
            codes.push_back(wireText(right));
        const QString id = shop::sampleId(u"role-manager"_s);
        Json role = *server.cafe().book.find(u"roles"_s, id);
        role["permissions"] = codes;
        // A ready-made one that sells holds more than it lists.
        role["is_system"] = false;
        server.cafe().book.amend(u"roles"_s, id, role);
    }
    void grant(const std::set<Permission>& rights) {
        grantAtServer(rights);
        // The first may join one that began before.
        waitFor(till->sync().pull().pullOnce());
        waitFor(till->sync().pull().pullOnce());
        const auto& person = till->access().signedIn();
        until([&] {
            return *person && std::ranges::all_of(namesOf<Permission>(), [&](const auto& each) {
                return (*person)->hasPermission(each.value) == rights.contains(each.value);
            });
        });
        settle();
    }
    bool isOpen(const QString& page, const QString& key) {
        till->host().write(OpenMenuChange{{}, page});
        until([&] { return bool(findSpot(window.get(), key)); }, key);
        settle();
        return static_cast<Control*>(findSpot(window.get(), key).widget)->canAct();
    }
    Answer tryOut(const std::function<Answer(Till& till)>& work) {
        try {
            return work(*till);
        } catch (const Barred& barred) {
            return barred.text();
        }
    }
    /// Sends what waits; the rights that the server missed for it, which is put aside then.
    std::set<QString> missedByServer() {
        send();
        std::set<QString> missed;
        for (const RefusedOperation& refused : readRefusals(till->database())) {
            const OutboxRecordRow& record = refused.record;
            EXPECT_EQ(record.reasonCode, u"authz.permission_denied"_s) << record.payload.toStdString();
            missed.insert(record.reasonMessage.value_or(record.operationType));
            putAside(till->database(), record.operationId);
        }
        return missed;
    }

    Theme theme;
    Observable<DisplayPreferences> preferences;
    std::unique_ptr<TillWindow> window;
};

}  // namespace zeq
