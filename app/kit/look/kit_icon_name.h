/*
 * Keeps the list of icons in a single table, from which both the enum and the path data come.
 * ZEQ_KIT_ICONS takes the name of another macro and applies it to each row, so a user of the table
 * decides what a row turns into. A row's place becomes the enum's value, and icon.cpp uses that
 * value as the index into zeqIconPaths; the path data must therefore keep the order of the rows.
 * Names have to be unique, but drawings needn't be: barcode and scan share "upc-scan". Each row
 * except the last needs its backslash, or the macro ends there.
 */
#pragma once

// The kit's icons and the drawings that show them. The build reads this table and turns the drawings into
// path data (cmake/icons.cmake).
// clang-format off
#define ZEQ_KIT_ICONS(icon) \
    icon(product, "box-seam") \
    icon(stock, "boxes") \
    icon(storage, "archive") \
    icon(supplier, "truck") \
    icon(memberList, "people") \
    icon(tier, "award") \
    icon(transfer, "arrow-left-right") \
    icon(payment, "credit-card") \
    icon(fiscal, "receipt-cutoff") \
    icon(alert, "exclamation-triangle") \
    icon(info, "info-circle") \
    icon(backspace, "backspace") \
    icon(orders, "clipboard-check") \
    icon(receipt, "receipt") \
    icon(returns, "arrow-return-left") \
    icon(catalog, "grid") \
    icon(category, "folder") \
    icon(tag, "tag") \
    icon(barcode, "upc-scan") \
    icon(discount, "percent") \
    icon(movement, "arrow-down-up") \
    icon(purchaseOrder, "clipboard-plus") \
    icon(receiving, "box-arrow-in-down") \
    icon(consignment, "handbag") \
    icon(customers, "person-vcard") \
    icon(today, "calendar-event") \
    icon(branch, "shop") \
    icon(channel, "diagram-3") \
    icon(floorPlan, "columns-gap") \
    icon(booking, "calendar-check") \
    icon(taxCategory, "journal-text") \
    icon(activityLog, "activity") \
    icon(hardware, "pc-display") \
    icon(window, "window") \
    icon(weightScale, "speedometer2") \
    icon(search, "search") \
    icon(close, "x-lg") \
    icon(back, "arrow-left") \
    icon(plus, "plus-lg") \
    icon(arrowUp, "arrow-up") \
    icon(arrowDown, "arrow-down") \
    icon(edit, "pencil") \
    icon(trash, "trash3") \
    icon(chevronLeft, "chevron-left") \
    icon(chevronDown, "chevron-down") \
    icon(check, "check-lg") \
    icon(pos, "calculator") \
    icon(note, "chat-left-text") \
    icon(cashDrawer, "cash-stack") \
    icon(keypad, "grid-3x3-gap") \
    icon(minus, "dash-lg") \
    icon(chevronUp, "chevron-up") \
    icon(menu, "list") \
    icon(calendar, "calendar3") \
    icon(role, "person-badge") \
    icon(clock, "clock") \
    icon(phone, "telephone") \
    icon(person, "person") \
    icon(building, "building") \
    icon(wallet, "wallet2") \
    icon(cash, "cash") \
    icon(qr, "qr-code") \
    icon(scan, "upc-scan") \
    icon(bag, "bag") \
    icon(bank, "bank") \
    icon(checkCircle, "check-circle") \
    icon(fitScreen, "arrows-fullscreen") \
    icon(print, "printer") \
    icon(smartphone, "phone") \
    icon(cloudUpload, "cloud-arrow-up") \
    icon(cloudDone, "cloud-check") \
    icon(play, "play") \
    icon(filter, "funnel") \
    icon(chevronRight, "chevron-right") \
    icon(history, "clock-history") \
    icon(inventory, "clipboard-data") \
    icon(lock, "lock") \
    icon(membership, "gem") \
    icon(moon, "moon") \
    icon(report, "bar-chart-line") \
    icon(sell, "basket") \
    icon(settings, "gear") \
    icon(sun, "sun") \
    icon(passwordHidden, "eye-slash") \
    icon(passwordVisible, "eye")
// clang-format on

namespace zeq {

// Keeps the name of a row, drops its drawing and adds a comma, so the first row becomes
// "product,". Values count from 0: product is 0, stock 1, storage 2. A new row in the middle
// shifts all values behind it, so the numbers only hold within one build.
enum class KitIconName {
#define ZEQ_KIT_ICON(name, drawing) name,
    ZEQ_KIT_ICONS(ZEQ_KIT_ICON)
#undef ZEQ_KIT_ICON
};

}  // namespace zeq
