#include "app/printing/paper_prints.h"

#include "app/core/literals.h"

namespace zeq {

Task<bool> printReceiptCopy(const Host& host, LocalReceipt receipt, std::optional<FiscalReceipt> record) {
    const ReceiptSheetQuery query{{}, std::move(receipt), std::move(record)};
    PrintReceiptCommand command{{}, host.answer(query)};
    command.sheet.copy = true;
    co_return co_await host.carryOut(std::move(command));
}

QString receiptCopyNotice(bool printed) {
    return printed ? u"Баримтын хуулбар хэвлэгдлээ."_s : u"Хэвлэгдсэнгүй: баримтын принтер хариу өгсөнгүй."_s;
}

}  // namespace zeq
