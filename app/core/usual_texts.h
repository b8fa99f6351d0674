/*
 * Shares fixed Mongolian sentences and two small text helpers between screens, as inline values
 * that several sources can include without defining them twice.
 */
#pragma once

#include "app/core/literals.h"

namespace zeq {

/// Sentences that many rooms say alike.
inline const QString fillInText = u"Энэ талбарыг бөглөнө үү."_s;
inline const QString nothingFoundText = u"Хайлтад тохирох бүртгэл олдсонгүй."_s;
inline const QString notSavedText = u"Хадгалж чадсангүй. Дахин оролдоно уу."_s;
inline const QString savedText = u"Хадгалагдлаа."_s;
inline const QString signInEndedText = u"Серверийн нэвтрэлт дууссан. Имэйлээр дахин нэвтэрнэ үү."_s;
inline const QString signInFirstText = u"Өөрчлөхийн тулд нэрээрээ нэвтэрнэ үү."_s;
inline const QString wholeAmountText = u"Дүнг бүхэл тоогоор оруулна уу."_s;

inline QString yesOrNo(bool yes) {
    return yes ? u"Тийм"_s : u"Үгүй"_s;
}

/// "—" for what isn't there.
inline QString orDash(const QString& text) {
    // A null text counts as empty too, but one of spaces is kept as it is.
    return text.isEmpty() ? u"—"_s : text;
}

}  // namespace zeq
