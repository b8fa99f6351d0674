#include "app/shell/startup.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QTemporaryDir>

#include "app/core/literals.h"

namespace zeq {
namespace {

ApiUrlSetting resolve(const QStringList& arguments, const QString& variable = {}) {
    QProcessEnvironment environment;
    environment.insert(u"ZEQ_API_URL"_s, variable);
    return resolveApiUrl(arguments, environment);
}

TEST(Startup, TheLastArgumentCountsBeforeTheEnvironment) {
    EXPECT_EQ(resolve({}, u"  "_s).source, ApiUrlSource::none);
    EXPECT_EQ(resolve({}, u"https://a.mn/ "_s).address, u"https://a.mn");
    EXPECT_EQ(resolve({u"--api-url=https://b.mn:8443/x/?q"_s}, u"https://a.mn"_s).address,
              u"https://b.mn:8443/x");
    EXPECT_EQ(resolve({u"--api-url"_s, u"https://b.mn"_s}).problem, ApiUrlProblem::missingValue);
    EXPECT_EQ(resolve({u"--api-url=http://192.168.1.2"_s}).problem, ApiUrlProblem::notHttps);
    EXPECT_EQ(resolve({u"--api-url=http://localhost:8080/"_s}).address, u"http://localhost:8080");
}

TEST(Startup, TheRefusalNamesTheAddressWithoutItsPassword) {
    EXPECT_EQ(
        apiUrlRefusal(resolve({u"--api-url=http://me:secret@b.mn"_s})),
        u"Серверийн хаяг (--api-url) буруу байна: \"http://***@b.mn\". Зөвхөн https хаяг хүлээн авна; http "
        u"зөвхөн localhost, 127.0.0.1, ::1 дээр болно. Хаягийг засаад дахин нээнэ үү.");
    EXPECT_EQ(resolve({u"--api-url=me:secret@b.mn"_s}).given, u"***@b.mn");
    EXPECT_EQ(resolve({u"--api-url=https//me:secret@b.mn"_s}).given, u"https//***@b.mn");
    EXPECT_EQ(apiUrlRefusal(resolve({})), std::nullopt);
}

TEST(Startup, AFolderThatIsNowhereIsNamed) {
    for (const QString& folder : {QString(), u"D:/ZEQ POS"_s, u"/none/such/ZEQ POS"_s})
        EXPECT_TRUE(folderRefusal(folder).contains(QDir::toNativeSeparators(folder)));
}

TEST(Startup, AFileThatCannotBeOpenedIsRefusedAndLeftAsItIs) {
    const QTemporaryDir folder;
    const QString path = folder.path() + u"/till.sqlite"_s;
    const auto refusal = [&] {
        Database database(path);
        return databaseRefusal(database, folder.path()).value_or(DatabaseRefusal()).text;
    };
    EXPECT_EQ(refusal(), QString());
    {
        Database open(path);
        open.run("ALTER TABLE device_registrations RENAME COLUMN tenant_id TO damaged");
        EXPECT_TRUE(refusal().contains(folder.path()));
        open.run("ALTER TABLE device_registrations RENAME COLUMN damaged TO tenant_id");
        EXPECT_EQ(refusal(), QString());
        open.run("PRAGMA user_version = 9999");
    }
    EXPECT_TRUE(refusal().contains(u"илүү шинэ хувилбар"_s));
    QFile damaged(path);
    ASSERT_TRUE(damaged.open(QIODevice::WriteOnly));
    damaged.write(QByteArray(5000, 'x'));
    damaged.close();
    EXPECT_TRUE(refusal().contains(folder.path()));
    EXPECT_EQ(QFileInfo(path).size(), 5000);
}

}  // namespace
}  // namespace zeq
