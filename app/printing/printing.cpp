/*
 * Words the outcome of a failed print for the person at the till and opens the cash drawer without
 * making the caller wait.
 */
#include "app/printing/printing.h"

#include "app/core/literals.h"

namespace zeq {

QString printProblemText(PrintProblem problem, PrinterRole role) {
    const QString printer = role == PrinterRole::receipt   ? u"баримтын принтер"_s
                            : role == PrinterRole::kitchen ? u"гал тогооны принтер"_s
                                                           : u"баркодын принтер"_s;
    switch (problem) {
        case PrintProblem::noPrinter:
            return printer + u" сонгоогүй. Тохиргоо → Тоног төхөөрөмж."_s;
        case PrintProblem::away:
            return printer + u" хариу өгсөнгүй. Асаалттай эсэхийг шалгана уу."_s;
        case PrintProblem::noPaper:
            // No space in front: the case ending joins the printer's name, giving "принтерийн".
            return printer + u"ийн цаас дууссан. Цаас солино уу."_s;
        case PrintProblem::brokeOff:
            return printer + u" дутуу хэвлэлээ. Цаас, холболтыг шалгана уу."_s;
        case PrintProblem::unreadable:
            // Here the paper is at fault and no printer, so the sentence below names none.
            break;
    }
    return u"хэвлэх зүйлийг уншиж чадсангүй."_s;
}

QString notPrintedText(PrintProblem problem, PrinterRole role) {
    return u"Хэвлэгдсэнгүй: "_s + printProblemText(problem, role);
}

// Drops the command's answer: a drawer that stays shut is not told to whoever asked for it.
static Task<> askForDrawer(const Host& host) {
    co_await host.carryOut(OpenCashDrawerCommand());
}

void openCashDrawer(const Host& host) {
    background(u"open the drawer"_s, askForDrawer(host));
}

}  // namespace zeq
