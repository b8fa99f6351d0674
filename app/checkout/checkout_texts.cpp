/*
 * Builds the Mongolian messages for sales, e-receipts and returns that could not be finished. The
 * functions keep no state, and longer messages are put together from shorter ones: notSoldText
 * adds the sentence that nothing was sold, and eReceiptPageAddress supplies the one address for
 * each message that sends the reader to that page.
 */
#include "app/checkout/checkout_texts.h"

#include "app/core/literals.h"

namespace zeq {

QString eReceiptPageAddress() {
    return u"http://localhost:7080/web/"_s;
}

QString refusalText(SaleFailureKind kind) {
    switch (kind) {
        case SaleFailureKind::loan:
            return u"Кредитийг бичих боломжгүй боллоо; юу ч бүртгэгдээгүй. Төлбөрийг дахин авна уу."_s;
        case SaleFailureKind::noStorage:
            return u"Энэ салбарт агуулах алга тул борлуулалт бүртгэх боломжгүй. Нөөц → Агуулах хэсэгт нэмнэ үү."_s;
        case SaleFailureKind::points:
            return u"Оноог ашиглах боломжгүй боллоо; юу ч бүртгэгдээгүй. Төлбөрийг дахин авна уу."_s;
        case SaleFailureKind::orderChanged:
            return u"Захиалга өөрчлөгдсөн тул юу ч бүртгэгдээгүй. Төлбөрийг дахин шалгана уу."_s;
        // This kind leaves the switch instead of returning, so it gets the text that the e-receipt
        // program isn't running. A value without a case ends there too, so the function always has
        // a text to give.
        case SaleFailureKind::fiscal:
            break;
    }
    return notSoldText(eReceiptNotRunningText());
}

QString cancelThereText() {
    return u"Бүртгэгдсэн бол тэнд хүчингүй болгоно уу."_s;
}

QString notSoldText(const QString& why) {
    return why + u" Борлуулалт хийгдээгүй."_s;
}

// The withdrawn case comes first, so isOrganisations matters only while the receipt still stands.
// An organisation is then told that paying again replaces the receipt; any other buyer's receipt
// has to be voided by hand.
QString unkeptFilingText(bool withdrawn, bool isOrganisations) {
    const QString start = u"И-баримт програм баримтыг бүртгэсэн ч борлуулалт хадгалагдсангүй. "_s;
    if (withdrawn) return notSoldText(start + u"Баримтыг И-баримт програмаас хүчингүй болголоо."_s);
    return notSoldText(start + eReceiptPageAddress() +
                       (isOrganisations
                            ? u" хаягаар баримтыг шалгана уу. Дахин төлөхөд шинэ баримт түүнийг орлоно."_s
                            : u" хаягаар баримтыг хүчингүй болгоно уу."_s));
}

QString eReceiptNotRunningText() {
    return u"Энэ компьютер дээрх И-баримт програм ажиллахгүй байна. И-баримт програмыг асаагаад дахин "
           u"оролдоно уу."_s;
}

QString eReceiptNotActivatedText() {
    return u"Энэ компьютер дээрх И-баримт програм идэвхжээгүй байна. "_s + eReceiptPageAddress() +
           u" хаягаар операторыг сонгож идэвхжүүлнэ үү."_s;
}

QString unansweredReceiptsText(int count) {
    return u"И-баримт програмд илгээсэн %1 баримтын хариу ирээгүй. И-баримт програмын цонхонд «Төлөв шалгах» дарна уу."_s
        .arg(count);
}

QString unfinishedReturnText() {
    return u"Энэ борлуулалтын дуусаагүй буцаалт байна. Дээд мөрийн «Буцаагдсан» дээр дарж дуусгана уу."_s;
}

}  // namespace zeq
