#pragma once

#include "app/catalog/product.h"
#include "app/core/task.h"

class QKeyEvent;
class QWidget;

namespace zeq {

class Host;
class KeyKeeper;

/// Puts a product into the current order, from whatever screen. Where no scale is set up it asks for the
/// weight of what is sold by weight; who gives none leaves the order as it was.
Task<> takeGoods(const QWidget* screen, Host& host, Product product, int count = 1);

/// What the codes and keys mean that come over a sale's own window.
struct OverSale {
    /// As long as this holds, goods are for this order, and digits its amount, which waits for the payment's
    /// window. Behind an Enter nothing more is taken. Left out: the sale is confirmed.
    std::function<bool()> isChecking = {};
    /// Something was kept for the next customer.
    std::function<void()> kept = {};
};
/// From the confirmation on all is the next customer's. A count that was typed before a code belongs to it.
void takeOverSale(KeyKeeper* window, Host& host, OverSale over = {});

/// Takes up what was kept for this order; a code that no product has is named. What was typed to no end goes
/// to where the screen looks for goods.
Task<> takeNextCodes(const QWidget* screen, Host& host);

/// Another till may have entered the goods of an unknown code a moment ago. Nobody waits long for it.
Task<> hearOfNewGoods(const Host& host);

/// For what is scanned while something is asked or checked: it stands below, and is weighed after it.
void addMeanwhile(const QWidget* screen, Host& host, const QString& code);

/// The stamp of a bottle is read together with it, or at the payment. False: the code isn't one. The line
/// that lacks it gets it; where none does, the till says what it is.
bool takeStamp(const QWidget* screen, Host& host, const QString& code);
/// For what is sold elsewhere.
void tellOfStamp(const QWidget* screen);

/// Asks for each weight that the order still waits for: nobody pays for a kilogram that was never weighed.
/// False: one waits on.
Task<bool> weighWhatWaits(const QWidget* screen, Host& host);

}  // namespace zeq
