/*
 * Hands bytes to the spooler of Windows. For each job, send opens a PrinterHandle, asks it for
 * trouble first and prints only when there is none; the handle closes when send returns. Questions
 * with an answer of unknown length are asked twice: the first call has no buffer, fails and tells
 * the size, the second fills a buffer of that size.
 */
#include <windows.h>
#include <winspool.h>

#include <vector>

#include "platform/raw_printers.h"

namespace zeq {

namespace {

// Owns one handle of the spooler, null when the printer couldn't be opened. Only trouble() looks
// for null, so it has to be asked before print(). A copy would close the handle twice, hence there
// is none.
class PrinterHandle {
  public:
    explicit PrinterHandle(const QString& name) {
        std::wstring text = name.toStdWString();
        if (!OpenPrinterW(text.data(), &handle_, nullptr)) handle_ = nullptr;
    }
    ~PrinterHandle() {
        if (handle_) ClosePrinter(handle_);
    }
    PrinterHandle(const PrinterHandle&) = delete;

    /// None: it is ready, as far as its driver tells.
    std::optional<PrintProblem> trouble() const {
        DWORD needed = 0;
        if (!handle_) return PrintProblem::away;
        GetPrinterW(handle_, 2, nullptr, 0, &needed);
        std::vector<BYTE> buffer(needed);
        if (needed == 0 || !GetPrinterW(handle_, 2, buffer.data(), needed, &needed))
            return PrintProblem::away;
        // The structure and its texts lie in the buffer, and are valid only as long as that is.
        const auto* info = reinterpret_cast<const PRINTER_INFO_2W*>(buffer.data());
        constexpr DWORD away = PRINTER_STATUS_PAUSED | PRINTER_STATUS_OFFLINE | PRINTER_STATUS_NOT_AVAILABLE;
        constexpr DWORD empty = PRINTER_STATUS_PAPER_OUT | PRINTER_STATUS_PAPER_JAM |
                                PRINTER_STATUS_PAPER_PROBLEM | PRINTER_STATUS_DOOR_OPEN;
        // Many drivers call a printer without paper off line, too.
        if (info->Status & empty) return PrintProblem::noPaper;
        // "Use printer offline" is an attribute that a person sets, not a status that the device
        // reports: both have to be asked.
        if (info->Attributes & PRINTER_ATTRIBUTE_WORK_OFFLINE || info->Status & away)
            return PrintProblem::away;
        return {};
    }

    bool print(const QString& job, const QByteArray& bytes) const {
        // The document below holds bare pointers, so both strings must live until StartDocPrinterW
        // has returned.
        std::wstring name = job.toStdWString();
        std::wstring type = dataType();
        // The null in the middle names no output file: the job goes to the printer.
        DOC_INFO_1W document{name.data(), nullptr, type.data()};
        if (StartDocPrinterW(handle_, 1, reinterpret_cast<BYTE*>(&document)) == 0) return false;
        bool written = false;
        if (StartPagePrinter(handle_)) {
            DWORD count = 0;
            // A call that succeeds but takes fewer bytes counts as failed, too.
            written =
                WritePrinter(handle_, const_cast<char*>(bytes.constData()), DWORD(bytes.size()), &count) &&
                count == DWORD(bytes.size());
            EndPagePrinter(handle_);
        }
        // Ended even when the page failed, or the document would stay open in the spooler.
        EndDocPrinter(handle_);
        return written;
    }

  private:
    /// What its driver hands on as it is: newer ones print nothing of a "RAW" job.
    const wchar_t* dataType() const {
        constexpr DWORD newer = 4;
        DWORD needed = 0;
        GetPrinterDriverW(handle_, nullptr, 2, nullptr, 0, &needed);
        std::vector<BYTE> buffer(needed);
        const bool isKnown =
            needed > 0 && GetPrinterDriverW(handle_, nullptr, 2, buffer.data(), needed, &needed);
        const auto* driver = reinterpret_cast<const DRIVER_INFO_2W*>(buffer.data());
        // isKnown comes first: without it the buffer may be empty and must not be read. An unknown
        // driver gets "RAW", as does version 3.
        return isKnown && driver->cVersion >= newer ? L"XPS_PASS" : L"RAW";
    }

    HANDLE handle_ = nullptr;
};

class SpooledPrinters : public RawPrinters {
  public:
    QStringList names() override {
        // The printers of this PC and the network printers that this user has connected.
        constexpr DWORD which = PRINTER_ENUM_LOCAL | PRINTER_ENUM_CONNECTIONS;
        DWORD needed = 0, count = 0;
        EnumPrintersW(which, nullptr, 4, nullptr, 0, &needed, &count);
        std::vector<BYTE> buffer(needed);
        QStringList names;
        if (needed == 0 || !EnumPrintersW(which, nullptr, 4, buffer.data(), needed, &needed, &count))
            return names;
        // The names point into the buffer; fromWCharArray copies them before it goes.
        const auto* printers = reinterpret_cast<const PRINTER_INFO_4W*>(buffer.data());
        for (DWORD i = 0; i < count; ++i) {
            if (printers[i].pPrinterName && *printers[i].pPrinterName)
                names << QString::fromWCharArray(printers[i].pPrinterName);
        }
        return names;
    }

    std::optional<PrintProblem> send(const QString& printer, const QString& job,
                                     const QByteArray& bytes) override {
        const PrinterHandle open(printer);
        // Up to here nothing was sent, so the problem is passed on as it is. After it, each
        // failure is brokeOff, as some bytes may have come through.
        if (const auto trouble = open.trouble()) return trouble;
        if (!open.print(job, bytes)) return PrintProblem::brokeOff;
        return {};
    }
};

}  // namespace

std::shared_ptr<RawPrinters> systemPrinters() {
    return std::make_shared<SpooledPrinters>();
}

}  // namespace zeq
