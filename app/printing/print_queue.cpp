/*
 * Brings jobs to each printer in the order they came. send refuses unusable connections and runs
 * sendInTurn as one of jobs_, which waits for its turn, draws the bytes on a worker and hands them
 * over through onDevice. Jobs for one printer share a Device, which holds their turns and what
 * earlier jobs learned about the printer.
 */
#include "app/printing/print_queue.h"

#include "app/core/literals.h"
#include "app/core/workers.h"
#include "app/printing/printer_bytes.h"

namespace zeq {

std::shared_ptr<PrintQueue::Device> PrintQueue::deviceOf(const PrinterConnection& connection) {
    const auto* network = std::get_if<NetworkPrinter>(&connection);
    const QString place = network ? u"//"_s + network->host.trimmed() + u':' + QString::number(network->port)
                                  : std::get<SystemPrinter>(connection).name;
    // A place seen for the first time gets an empty pointer here, filled just below.
    std::shared_ptr<Device>& device = devices_[place];
    if (!device) {
        device = std::make_shared<Device>();
        // The program may have ended in the middle of its last job.
        device->habits.wasCutOff = network != nullptr;
    }
    return device;
}

Task<std::optional<PrintProblem>> PrintQueue::send(PrinterConnection printer, PrintJob job, Draw draw) {
    if (!isUsable(printer)) co_return PrintProblem::away;
    co_return co_await runFor(jobs_, sendInTurn(std::move(printer), std::move(job), std::move(draw)));
}

Task<std::optional<PrintProblem>> PrintQueue::sendInTurn(PrinterConnection printer, PrintJob job, Draw draw) {
    const auto device = deviceOf(printer);
    // Counted on arrival, before the wait, so that missed can cover the jobs already standing in
    // line. If job 1 finds the printer away while 2 and 3 wait, missed becomes 3 and both give up
    // at once; job 4 tries again.
    const int number = ++device->jobs;
    Turn turn(device->turns);
    co_await turn.came;
    if (number <= device->missed) co_return PrintProblem::away;
    try {
        if (draw) job.bytes = co_await onWorker(std::move(draw));
    } catch (...) {
        reportFailure(std::current_exception(), u"draw "_s + job.name);
        co_return PrintProblem::unreadable;
    }
    // Zeros first complete the picture that the last job left unfinished; otherwise the printer
    // would take this job's commands for dots.
    if (device->habits.wasCutOff && job.kind != PrintJob::labels) job.bytes.prepend(restOfPicture());
    auto work = [printers = printers_, device, printer, job]() -> std::optional<PrintProblem> {
        if (const auto* network = std::get_if<NetworkPrinter>(&printer))
            return sendOverNetwork(*network, job, device->habits);
        const auto problem = printers->send(std::get<SystemPrinter>(printer).name, job.name, job.bytes);
        device->habits.wasCutOff = problem == PrintProblem::brokeOff;
        return problem;
    };
    try {
        const auto problem = co_await onDevice(std::move(work));
        if (problem == PrintProblem::away) device->missed = device->jobs;
        co_return problem;
    } catch (...) {
        reportFailure(std::current_exception(), u"print "_s + job.name);
    }
    co_return PrintProblem::brokeOff;
}

}  // namespace zeq
