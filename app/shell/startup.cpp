/*
 * Settles, before the till works, where its servers are and whether its data can be opened, and
 * words the reason when it can't start. An address goes from its source through settingOf(), which
 * masks, checks and normalizes it, and apiUrlRefusal() turns a problem found there into text.
 * databaseRefusal() opens the database, waits for a while if other programs hold the files, and
 * leaves the wording to folderRefusal(). Both of these probe the folder anew with isFull() and
 * isWritable(), so an answer tells how the disk is at that moment.
 */
#include "app/shell/startup.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QStorageInfo>
#include <QTemporaryFile>
#include <QThread>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"

namespace zeq {

namespace {

// The match is greedy up to the last @, so a password with an @ in it goes whole: "me:p@ss@host"
// becomes "***@host". A scheme is kept by the group; text without an @ stays as it is.
QString withoutCredentials(const QString& address) {
    // Also without a scheme, "me:secret@b.mn", and with a slip in it, "https//me:secret@b.mn".
    static const QRegularExpression credentials(u"^([a-z][a-z0-9+.-]*:?/+)?.*@"_s,
                                                QRegularExpression::CaseInsensitiveOption);
    return QString(address).replace(credentials, u"\\1***@"_s);
}

// The check and the address both come from the raw text, while only the masked one is kept for
// showing. Where normalizing fails the address stays empty.
ApiUrlSetting settingOf(ApiUrlSource source, const QString& given) {
    ApiUrlSetting setting{source, {}, withoutCredentials(given), checkApiBaseUrl(given)};
    if (const auto address = normalizeApiBaseUrl(given))
        setting.address = address->toString(QUrl::FullyEncoded);
    return setting;
}

QString sourceLabel(ApiUrlSource source) {
    switch (source) {
        case ApiUrlSource::commandLine:
            return u"--api-url"_s;
        case ApiUrlSource::environment:
            return u"ZEQ_API_URL"_s;
        default:
            return u"-DZEQ_API_URL"_s;
    }
}

/// A database begins with a few pages.
bool isFull(const QString& folder) {
    // Where there is no room for the folder itself the one above it tells.
    const QStorageInfo disk(QFileInfo::exists(folder) ? folder : QFileInfo(folder).path());
    // 256 * 1024 is 262144 bytes. A disk that can't be asked doesn't count as full, so the reason
    // is then looked for elsewhere.
    return disk.isValid() && disk.bytesAvailable() < 256 * 1024;
}

/// False: this person has no right to it, or another program keeps the data to itself.
bool isWritable(const QString& folder) {
    // Files are opened for writing but not created or changed. Without any of them all_of is true,
    // and the temporary file alone decides; it removes itself. In a folder that doesn't exist it
    // can't open, which gives false.
    const QFileInfoList files = QDir(folder).entryInfoList({u"*.sqlite"_s});
    const bool isFree = std::ranges::all_of(files, [](const QFileInfo& each) {
        return QFile(each.filePath()).open(QIODevice::ReadWrite | QIODevice::ExistingOnly);
    });
    return isFree && QTemporaryFile(folder + u"/XXXXXX"_s).open();
}

QString reasonOf(ApiUrlProblem problem) {
    switch (problem) {
        case ApiUrlProblem::missingValue:
            return u"Хаяг хоосон байна."_s;
        case ApiUrlProblem::notAbsolute:
            return u"Бүтэн хаяг байх ёстой, жишээ нь https://api.example.mn."_s;
        default:
            return u"Зөвхөн https хаяг хүлээн авна; http зөвхөн localhost, 127.0.0.1, ::1 дээр болно."_s;
    }
}

}  // namespace

// Arguments are read to the end, so the last one wins. A bare "--api-url" counts as given with no
// value, and neither the environment nor the build is asked then. The value begins after
// flag.size() + 1 = 10 characters.
ApiUrlSetting resolveApiUrl(const QStringList& arguments, const QProcessEnvironment& environment) {
    const QString flag = u"--api-url"_s;
    std::optional<QString> given;
    for (const QString& argument : arguments) {
        if (argument == flag) given = QString();
        if (argument.startsWith(flag + u'=')) given = argument.mid(flag.size() + 1);
    }
    if (given) return settingOf(ApiUrlSource::commandLine, *given);
    const QString variable = environment.value(u"ZEQ_API_URL"_s);
    // A variable of blanks alone counts as not set.
    if (!variable.trimmed().isEmpty()) return settingOf(ApiUrlSource::environment, variable);
    const QString compiled = QStringLiteral(ZEQ_API_URL);
    // Without any address the source stays none and there is no problem, so apiUrlRefusal() has
    // nothing against it.
    return compiled.isEmpty() ? ApiUrlSetting() : settingOf(ApiUrlSource::compiled, compiled);
}

QString resolveMapUrl(const QProcessEnvironment& environment) {
    const QString variable = environment.value(u"ZEQ_MAP_URL"_s).trimmed();
    return variable.isEmpty() ? QStringLiteral(ZEQ_MAP_URL) : variable;
}

QStringList resolveTaxHosts(const QProcessEnvironment& environment) {
    // simplified() makes each run of white space, line breaks too, one space, which remove() then
    // drops: "a, b,," gives "a,b,," and, with empty parts skipped, two hosts.
    const QString variable = environment.value(u"ZEQ_TAX_HOSTS"_s).simplified().remove(u' ');
    const QString hosts = variable.isEmpty() ? QStringLiteral(ZEQ_TAX_HOSTS) : variable;
    return hosts.split(u',', Qt::SkipEmptyParts);
}

std::optional<QString> apiUrlRefusal(const ApiUrlSetting& setting) {
    if (!setting.problem) return {};
    // One arg() call fills all three places in one pass, so a "%20" in the address isn't taken for
    // a place to fill.
    return u"Серверийн хаяг (%1) буруу байна: \"%2\". %3 Хаягийг засаад дахин нээнэ үү."_s.arg(
        sourceLabel(setting.source), setting.given, reasonOf(*setting.problem));
}

std::optional<DatabaseRefusal> databaseRefusal(Database& database, const QString& folder) {
    // A virus scanner may read years of sales for a while, and lets nobody else near them. Whoever finds them
    // free again tries once more.
    bool wasHeld = true;
    // It starts as true, so the first failure is tried again whatever its cause. After that a try
    // follows a failure if the files are held now or were at the failure before: held, held, free,
    // free makes three pauses of 200 ms and gives up at the fourth. Ten seconds end it in any
    // case, and a newer database isn't waited for.
    for (const QDeadlineTimer patience(10s);;) {
        try {
            database.open();
            // Whose till this is: without it there is nothing to start.
            readRegistrationId(database);
            return {};
        } catch (const Failure& failure) {
            const bool isNewer = failure.kind() == FailureKind::state;
            const bool isHeld = !isNewer && !isFull(folder) && !isWritable(folder);
            if (!isNewer && !patience.hasExpired() && (std::exchange(wasHeld, isHeld) || isHeld)) {
                QThread::msleep(200);
                continue;
            }
            // Only the failure that ends the waiting is reported, not those that were tried again.
            reportFailure(std::current_exception(), u"open the database"_s);
            if (!isNewer) return DatabaseRefusal{folderRefusal(folder)};
            return DatabaseRefusal{
                u"Энэ компьютер дээрх мэдээллийг ZEQ POS-ийн илүү шинэ хувилбар хадгалсан байна. Програмаа "
                u"шинэчлээд дахин нээнэ үү. Борлуулалт, бүртгэл хэвээр байгаа."_s,
                true};
        }
    }
}

QString folderRefusal(const QString& folder) {
    const QString place = QDir::toNativeSeparators(folder);
    // Room comes first: a full disk can also keep the probe file from being made, and would then
    // pass for a missing right.
    if (isFull(folder)) {
        return u"Компьютерийн диск дүүрсэн тул касс нээгдсэнгүй. Хэрэггүй файлаа устгаж зай гаргаад дахин "
               u"нээнэ үү. Энэ хавтсыг бүү устгаарай, борлуулалт тэнд байгаа: %1"_s.arg(place);
    }
    if (!isWritable(folder)) {
        return u"Кассын хавтсанд бичиж болохгүй байна (%1). Өөр програм эзэлсэн байж магадгүй: компьютерээ "
               u"дахин асаагаад нээж үзнэ үү. Болохгүй бол энэ хэрэглэгчид хавтсанд бичих эрх олгоно уу. "
               u"Хавтсыг бүү устгаарай: илгээж амжаагүй борлуулалт тэнд байгаа."_s.arg(place);
    }
    return u"Кассын мэдээлэл нээгдсэнгүй (%1). Компьютерээ дахин асаагаад нээж үзнэ үү. Болохгүй бол ZEQ-ийн "
           u"тусламжид хандана уу. Хавтсыг бүү устгаарай: илгээж амжаагүй борлуулалт тэнд байгаа."_s.arg(
               place);
}

QString failedStartText(const QString& reason) {
    return u"Касс ажиллаж чадсангүй. Дахин нээнэ үү. Болохгүй бол ZEQ-ийн тусламжид хандаж, энэ мөрийг "
           u"дамжуулна уу: "_s +
           reason;
}

QString secondCopyRefusal() {
    return u"ZEQ POS касс энэ компьютер дээр аль хэдийн нээлттэй байна. Нээлттэй цонхыг ашиглана уу; хоёр "
           u"дахь "
           u"хуулбар нэг мэдээллийн санг зэрэг ашиглах боломжгүй."_s;
}

}  // namespace zeq
