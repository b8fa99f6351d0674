#pragma once

#include "app/catalog/product.h"
#include "app/core/task.h"

class QKeyEvent;
class QWidget;

namespace zeq {

class Host;

/// Puts a product into the current order, from whatever screen. Where no scale is set up it asks for the
/// weight of what is sold by weight; who gives none leaves the order as it was.
Task<> takeGoods(const QWidget* screen, Host& host, Product product, int count = 1);

/// What is scanned or typed while the last sale has the window is the next customer's. A count that was typed
/// before a code belongs to it. False: the key means nothing there.
void keepForNext(const QWidget* screen, Host& host, const QString& code);
bool keepForNext(const QWidget* screen, Host& host, const QKeyEvent& key);
/// Whoever has pressed "pay" types the amount in one go: it waits for the payment's window.
bool keepAmount(const QWidget* screen, const QKeyEvent& key);

/// Takes up what was kept for this order; a code that no product has is named. What was typed to no end goes
/// to where the screen looks for goods.
Task<> takeNextCodes(const QWidget* screen, Host& host);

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
