/*
 * Words a FiscalHealth for the person at the till. serviceLines() puts the block and the warnings
 * first, marked as problems, then the facts from the service's info, and last the results of the
 * network and disk probe. A block is turned back into a PosApiFailure, so that it reads the same
 * as the failure of a call would. Nothing is asked or stored here: the texts depend on the
 * arguments alone.
 */
#include "app/fiscal/service_texts.h"

#include "app/core/day_text.h"
#include "app/core/literals.h"

namespace zeq {

std::optional<QString> serviceBlockText(const FiscalHealth& health) {
    using Kind = PosApiFailureKind;
    if (!health.block) return {};
    // The last branch takes whatever is left, so a value added to FiscalServiceBlock would read as
    // merchantNotRegistered until it gets its own case.
    const Kind kind = *health.block == FiscalServiceBlock::notRunning     ? Kind::notRunning
                      : *health.block == FiscalServiceBlock::notActivated ? Kind::notActivated
                                                                          : Kind::merchantNotRegistered;
    return fiscalFailureText(PosApiFailure(kind, health.merchantTin));
}

QString serviceWarningText(FiscalWarning warning, const FiscalHealth& health) {
    // There is no default, so that a compiler can point out a new warning without a text. diskLow
    // leaves the switch for the return at the end, which gives the function a value on each path.
    switch (warning) {
        case FiscalWarning::notSentForADay:
            return u"И-баримт програм татварын системд 1 хоног илгээгээгүй: өдөр бүрийн автомат илгээлт "
                   u"ажиллахгүй байж магадгүй. «Илгээх» дарна уу."_s;
        case FiscalWarning::sendDeadlineNear:
            return u"Татварын системд 2 хоног илгээгээгүй. Хуулийн 3 хоногийн хугацаа дуусах гэж байна: "
                   u"«Илгээх» дарна уу."_s;
        case FiscalWarning::sendDeadlinePassed:
            return u"Татварын системд 3 хоног илгээгээгүй: хуулийн хугацаа дууссан. «Илгээх» дарна уу."_s;
        case FiscalWarning::lotteriesLow: {
            // The 0 is for a health put together by hand: evaluateFiscalHealth() gives this
            // warning for a known count below 100.
            const qint64 left = health.info ? health.info->lotteriesLeft.value_or(0) : 0;
            return u"Сугалааны дугаар цөөрсөн: %1 үлдсэн. «Илгээх» дарна уу."_s.arg(left);
        }
        case FiscalWarning::lotteriesExhausted:
            return u"Сугалааны дугаар дууссан. «Илгээх» дарна уу."_s;
        case FiscalWarning::taxAuthorityUnreachable: {
            const QStringList hosts = health.check ? health.check->unreachableHosts : QStringList();
            return u"Энэ компьютер %1 руу холбогдож чадсангүй: И-баримт програм татварын системд илгээж "
                   u"чадахгүй. Интернэт, галт ханыг шалгана уу."_s.arg(hosts.join(u", "_s));
        }
        case FiscalWarning::diskLow:
            break;
    }
    return u"И-баримт програмын дискэнд 1 ГБ-аас бага зай үлдсэн. Зай чөлөөлнө үү."_s;
}

/// In gigabytes with one decimal, cut: what isn't there isn't promised.
static QString freeSpaceText(qint64 bytes) {
    // Counts tenths of a GiB in whole numbers: 2,000,000,000 bytes give 18 and read as 1.8, not
    // 1.9. Without a result from multiplyDivide() it shows 0.0.
    const qint64 tenths = multiplyDivide(bytes, 10, qint64(1) << 30, Rounding::towardZero).value_or(0);
    return u"%1.%2"_s.arg(tenths / 10).arg(tenths % 10);
}

static void addCheckLines(std::vector<ServiceLine>& lines, const std::optional<TaxServiceCheck>& check,
                          const QStringList& hosts) {
    if (!check) return lines.push_back({u"Сүлжээ, дискийг хараахан шалгаагүй байна."_s});
    for (const QString& host : hosts) {
        // The check names the failures alone, so a host that was never probed would read as
        // reached. `hosts` must be the list that the check was made with.
        const bool isReached = !check->unreachableHosts.contains(host);
        lines.push_back({host + (isReached ? u": холбогдож байна"_s : u": холбогдохгүй байна"_s)});
    }
    lines.push_back(
        {check->freeDiskBytes
             ? u"И-баримт програмын дискэнд %1 ГБ сул"_s.arg(freeSpaceText(*check->freeDiskBytes))
             : u"И-баримт програмын дискний сул зайг И-баримт програм хэлээгүй тул шалгаагүй."_s});
}

std::vector<ServiceLine> serviceLines(const FiscalHealth& health, const QStringList& hosts) {
    using enum FiscalWarning;
    std::vector<ServiceLine> lines;
    if (const auto block = serviceBlockText(health)) lines.push_back({*block, true});
    for (const FiscalWarning warning : health.warnings)
        lines.push_back({serviceWarningText(warning, health), true});
    // Said once, right after the warnings, however many of these four are there. A single day of
    // silence, an unreachable host or a full disk doesn't bring it up.
    if (std::ranges::any_of(health.warnings, [](FiscalWarning warning) {
            return warning == sendDeadlineNear || warning == sendDeadlinePassed || warning == lotteriesLow ||
                   warning == lotteriesExhausted;
        }))
        lines.push_back({u"Үүнээс хойш хэвлэсэн баримтад сугалаа гарахгүй."_s});
    // Without info the facts below have no source. The network and disk lines are left out with
    // them, even if a check is there.
    if (!health.info) return lines;
    const PosApiInfo& info = *health.info;
    lines.push_back({u"Оператор: "_s + info.operatorName});
    lines.push_back({info.lastSentAt ? u"Сүүлд илгээсэн: "_s + formatSlashDateTime(*info.lastSentAt)
                                     : u"Сүүлд илгээсэн огноо алга"_s});
    // A dash for a count that wasn't told, so that it can't be taken for 0.
    lines.push_back(
        {u"Үлдсэн сугалаа: "_s + (info.lotteriesLeft ? QString::number(*info.lotteriesLeft) : u"—"_s)});
    if (!info.version.isEmpty()) lines.push_back({u"И-баримт програмын хувилбар: "_s + info.version});
    addCheckLines(lines, health.check, hosts);
    return lines;
}

}  // namespace zeq
