/*
 * Tests what is read from hand-written settings files and from the output of network commands,
 * damaged or odd input included. The fixture writes raw files into a temporary folder, and read()
 * builds new DeviceSettings over it, so a value checked through read() comes from the disk and not
 * from the object that set it.
 */
#include "app/core/device_settings.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

#include "app/core/literals.h"
#include "app/core/machine_facts.h"

namespace zeq {
namespace {

class SettingsFiles : public testing::Test {
  protected:
    void write(const char* name, const QByteArray& content) {
        QFile file(folder_.filePath(QString::fromUtf8(name)));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(content);
    }
    DeviceSettings read() { return DeviceSettings(folder_.path()); }

    QTemporaryDir folder_;
};

TEST_F(SettingsFiles, IdleLockFallsBackToFiveMinutes) {
    EXPECT_EQ(*read().idleLockMinutes(), 5);
    // Whole numbers from 0 to 240 count. Anything else, even 5.5 or a number in quotes, gives 5,
    // the same as no file.
    const std::pair<const char*, int> cases[] = {{"{\"minutes\":0}", 0},
                                                 {"{\"minutes\":240}", 240},
                                                 {"{\"minutes\":241}", 5},
                                                 {"{\"minutes\":-1}", 5},
                                                 {"{\"minutes\":5.5}", 5},
                                                 {"{\"minutes\":\"10\"}", 5},
                                                 {"[1]", 5},
                                                 {"{\"min", 5}};
    for (const auto& [content, minutes] : cases) {
        write("zeq_idle_lock.json", content);
        EXPECT_EQ(*read().idleLockMinutes(), minutes) << content;
    }
    DeviceSettings settings(folder_.path());
    // Too large a value is not refused but cut to the limit: 300 is stored as 240.
    settings.setIdleLockMinutes(300);
    EXPECT_EQ(*read().idleLockMinutes(), 240);
}

TEST_F(SettingsFiles, ADamagedFileIsSetAsideBeforeItIsWrittenOver) {
    write("zeq_idle_lock.json", "{\"minutes\":1");
    DeviceSettings settings(folder_.path());
    settings.setIdleLockMinutes(12);
    QFile aside(folder_.filePath(u"zeq_idle_lock.json.damaged"_s));
    ASSERT_TRUE(aside.open(QIODevice::ReadOnly));
    EXPECT_EQ(aside.readAll(), "{\"minutes\":1");
    EXPECT_EQ(*read().idleLockMinutes(), 12);
}

TEST_F(SettingsFiles, WhatIsNoPlaceIsSkipped) {
    write("zeq_shop_place.json", R"(["x",5,"y"])");
    DeviceSettings settings(folder_.path());
    EXPECT_TRUE(settings.isShopPlace(u"x"_s) && settings.isShopPlace(u"y"_s));
    // The list is written anew here, and "y", which stands behind the bad 5, must survive it.
    settings.addShopPlace(u"z"_s);
    EXPECT_TRUE(read().isShopPlace(u"z"_s) && read().isShopPlace(u"y"_s));
}

TEST(MachineFacts, TheGatewayWithTheSmallestMetricCounts) {
    // The fifth column is the metric: 25 beats 50, and of the two rows with 25 the first wins.
    const QString routes =
        u"Network\r\n  0.0.0.0  0.0.0.0  192.168.1.1  192.168.1.7   50\r\n"
        u"  0.0.0.0  0.0.0.0  10.0.0.1  10.0.0.7   25\r\n  0.0.0.0  0.0.0.0  10.0.0.2  10.0.0.7   25\r\n"_s;
    EXPECT_EQ(gatewayIn(routes), u"10.0.0.1");
    EXPECT_EQ(gatewayIn(u"nothing"_s), QString());
    EXPECT_EQ(gatewayMacIn(u"  10.0.0.10  aa-aa-aa-aa-aa-aa dynamic\n  10.0.0.1  0a-1b-2c-3d-4e-5f dynamic"_s,
                           u"10.0.0.1"_s),
              u"0A:1B:2C:3D:4E:5F");
    EXPECT_EQ(macIn(u"\"00-11-22-33-44-5f\",\"x\""_s), u"00:11:22:33:44:5F");
}

}  // namespace
}  // namespace zeq
