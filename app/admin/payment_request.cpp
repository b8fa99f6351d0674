/*
 * Gives the purposes and states of payment requests the words that stand for them outside the
 * code.
 */
#include "app/admin/payment_request.h"

namespace zeq {

template <>
std::span<const Name<PaymentPurpose>> namesOf<PaymentPurpose>() {
    // Static, since the returned span only points into the table and is used after the call has
    // ended.
    static constexpr Name<PaymentPurpose> names[] = {{PaymentPurpose::sale, u"sale"},
                                                     {PaymentPurpose::refund, u"refund"},
                                                     {PaymentPurpose::repayment, u"repayment"}};
    return names;
}

template <>
std::span<const Name<PaymentRequestState>> namesOf<PaymentRequestState>() {
    // A new state needs its entry here as well, or it has no word.
    static constexpr Name<PaymentRequestState> names[] = {{PaymentRequestState::waiting, u"waiting"},
                                                          {PaymentRequestState::confirmed, u"confirmed"},
                                                          {PaymentRequestState::declined, u"declined"},
                                                          {PaymentRequestState::returned, u"returned"}};
    return names;
}

}  // namespace zeq
