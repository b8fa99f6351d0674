/*
 * Gives each reason for a failed join or sign-in its name and the Mongolian sentence for it, and
 * finds the reason that fits a failed API call. The failure's code decides where it says more than
 * the kind, and whether the answer was a mere page counts too. What fits nothing better becomes
 * `unavailable`. Some reasons, such as unknownTenant and branchChoiceRequired, don't come out of
 * this mapping.
 */
#include "app/server/sign_in_problem.h"

#include "app/core/literals.h"

namespace zeq {

template <>
std::span<const Name<DeviceAccessErrorReason>> namesOf<DeviceAccessErrorReason>() {
    using Reason = DeviceAccessErrorReason;
    // Static, because the returned span only points at the array and is read after the function
    // has ended. The compiler doesn't ask for an entry when a reason is added to the enum, so it
    // has to be added here by hand.
    static constexpr Name<Reason> names[] = {
        {Reason::unavailable, u"unavailable", u"Нэвтрэх боломжгүй байна. Дахин оролдоно уу."},
        {Reason::invalidOwner, u"invalidOwner", u"Имэйл эсвэл нууц үг буруу байна."},
        {Reason::unknownTenant, u"unknownTenant", u"Байгууллага олдсонгүй. Кодоо шалгана уу."},
        {Reason::differentTenant, u"differentTenant", u"Энэ төхөөрөмж өөр байгууллагад бүртгэлтэй байна."},
        {Reason::revoked, u"revoked", u"Төхөөрөмжийн эрх цуцлагдсан. Эзэмшигчтэй холбогдоно уу."},
        {Reason::credentialRejected, u"credentialRejected",
         u"Сервер энэ төхөөрөмжийг хүлээн зөвшөөрөхгүй байна. Эзэмшигчтэй холбогдоно уу."},
        {Reason::requestExpired, u"requestExpired", u"Хүсэлтийн хугацаа дууссан. Дахин хүсэлт илгээнэ үү."},
        {Reason::offline, u"offline", u"Сервертэй холбогдож чадсангүй. Сүлжээгээ шалгаад дахин оролдоно уу."},
        {Reason::distrusted, u"distrusted",
         u"Сервертэй аюулгүй холбогдсонгүй. Компьютерийн огноо, цагаа шалгана уу."},
        {Reason::credentialUnreadable, u"credentialUnreadable",
         u"Энэ компьютер кассын нууц түлхүүрийг уншиж чадахгүй байна. Кассыг дахин холбоно уу."},
        {Reason::rateLimited, u"rateLimited", u"Хэт олон оролдлого хийлээ. Түр хүлээгээд дахин оролдоно уу."},
        {Reason::tenantChoiceRequired, u"tenantChoiceRequired",
         u"Энэ имэйл хэд хэдэн байгууллагад бүртгэлтэй. Эхлээд «Кодоор» хэсэгт байгууллагын кодоо "
         u"оруулна уу."},
        {Reason::ownerNotAllowed, u"ownerNotAllowed", u"Энэ хэрэглэгч төхөөрөмж бүртгэх эрхгүй байна."},
        {Reason::notConfigured, u"notConfigured",
         u"Серверийн хаяг тохируулаагүй байна. Кассын суулгацыг шалгана уу."},
        {Reason::invalidRequest, u"invalidRequest",
         u"Сервер хүсэлтийг хүлээж авсангүй. Мэдээллээ шалгана уу."},
        {Reason::branchChoiceRequired, u"branchChoiceRequired", u"Салбараа сонгоно уу."},
        {Reason::passwordChangeRequired, u"passwordChangeRequired", u"Нууц үгээ Оффист тохируулна уу."},
    };
    return names;
}

DeviceAccessErrorReason signInProblemOf(const ApiFailure& failure, bool asOwner) {
    using Reason = DeviceAccessErrorReason;
    // Asked before the kind, which would otherwise hide it: a forbidden failure with this code
    // would be shown as a missing right to register devices.
    if (failure.code == u"auth.password_change_required") return Reason::passwordChangeRequired;
    switch (failure.kind) {
        case ApiFailureKind::notConfigured:
            return Reason::notConfigured;
        case ApiFailureKind::offline:
            // A TLS failure arrives as offline too, told apart only by its code. The person is
            // then asked to check the PC's date and time and not the network.
            return failure.code == u"tls" ? Reason::distrusted : Reason::offline;
        case ApiFailureKind::unauthorized:
            // A router's page says nothing about a password.
            if (failure.isPage) return Reason::unavailable;
            // The same kind has two meanings: the owner typed a wrong e-mail or password, or the
            // server doesn't accept this device.
            return asOwner ? Reason::invalidOwner : Reason::credentialRejected;
        case ApiFailureKind::revoked:
            return Reason::revoked;
        case ApiFailureKind::forbidden:
            return failure.isPage ? Reason::unavailable : Reason::ownerNotAllowed;
        case ApiFailureKind::rateLimited:
            return Reason::rateLimited;
        case ApiFailureKind::validation:
            return Reason::invalidRequest;
        // These are listed without a default, so that a compiler which warns of unhandled enum
        // values points here when a kind is added.
        case ApiFailureKind::notFound:
        case ApiFailureKind::conflict:
        case ApiFailureKind::preconditionFailed:
        case ApiFailureKind::server:
            break;
    }
    return Reason::unavailable;
}

}  // namespace zeq
