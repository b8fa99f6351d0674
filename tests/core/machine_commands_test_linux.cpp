/*
 * Runs real programs to test commandOutput() and probeNetworkPlace(). Small scripts put first in
 * PATH play the network tools and log their calls, so the log shows whether a result was found
 * anew or remembered.
 */
#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include "app/core/literals.h"
#include "app/core/machine_facts.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

TEST(MachineFacts, ACommandThatHangsOrIsMissingGivesNothing) {
    EXPECT_EQ(waitFor(commandOutput(u"echo"_s, {u"үсэг"_s})).trimmed(), u"үсэг");
    EXPECT_EQ(waitFor(commandOutput(u"no-such-program"_s, {})), QString());
    // Allowed 50 ms, a program that runs 5 s gives an empty text, as a missing one does.
    EXPECT_EQ(waitFor(commandOutput(u"sleep"_s, {u"5"_s}, 50ms)), QString());
}

/// A program of the system that says something and notes that it was asked.
void play(const QDir& folder, const QString& program, const QString& says) {
    QFile script(folder.filePath(program));
    ASSERT_TRUE(script.open(QIODevice::WriteOnly));
    script.write(
        u"#!/bin/sh\necho %1 >> %2\necho '%3'\n"_s.arg(program, folder.filePath(u"asked"_s), says).toUtf8());
    script.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

TEST(MachineFacts, TheNetworkIsAskedUntilItIsKnownAndNeverAgain) {
    const QTemporaryDir folder;
    const QByteArray before = qgetenv("PATH");
    qputenv("PATH", folder.path().toUtf8() + ':' + before);
    play(folder.path(), u"route"_s, {});
    // The script says nothing yet, and this empty result must not be remembered.
    EXPECT_EQ(waitFor(probeNetworkPlace()), QString());
    play(folder.path(), u"route"_s, u"0.0.0.0 0.0.0.0 192.168.1.1 192.168.1.7 25"_s);
    play(folder.path(), u"arp"_s, u"192.168.1.1 a4-2b-b0-11-22-33 dynamic"_s);
    for (int payment = 0; payment < 3; ++payment)
        EXPECT_EQ(waitFor(probeNetworkPlace()), u"A4:2B:B0:11:22:33");
    // Put back before the ASSERT below, which could leave the test early.
    qputenv("PATH", before);
    QFile asked(folder.filePath(u"asked"_s));
    ASSERT_TRUE(asked.open(QIODevice::ReadOnly));
    // One route for the empty try, then route and arp once for three payments.
    EXPECT_EQ(asked.readAll(), "route\nroute\narp\n");
}

}  // namespace
}  // namespace zeq
