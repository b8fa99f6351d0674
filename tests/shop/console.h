/*
 * Declares the console that steers a running shop server and tax service by text. The caller
 * passes one line to obey and shows what comes back; the private members each carry out one order
 * and are reached through the orders table.
 */
#pragma once

#include "tests/shop/pos_api.h"
#include "tests/shop/shop_server.h"

namespace zeq::shop {

/// Orders to the running program, one a line: who may join, what fails, what came.
class Console {
  public:
    // Keeps references, so both servers must outlive the console.
    Console(ShopServer& shop, PosApi& tax) : shop_(shop), tax_(tax) {}

    /// The text to show.
    QString obey(const QString& line);

  private:
    // One table entry; obey points to the member that gets the words after the name.
    struct Order {
        const char* name;
        const char* help;
        QString (Console::*obey)(QStringList words);
    };
    static const Order orders[];

    QString help(QStringList words);
    QString approve(QStringList words);
    QString reject(QStringList words);
    QString wait(QStringList words);
    QString revoke(QStringList words);
    QString endSessions(QStringList words);
    QString resync(QStringList words);
    QString offline(QStringList words);
    QString online(QStringList words);
    QString fail(QStringList words);
    QString heal(QStringList words);
    QString judge(QStringList words);
    QString requests(QStringList words);
    QString vat(QStringList words);
    QString release(QStringList words);
    QString office(QStringList words);
    QString count(QStringList words);

    ShopServer& shop_;
    PosApi& tax_;
};

}  // namespace zeq::shop
