// Lives a year of the café in quick motion, and compares all books after each night:
//   zeq_year [SEED [DAYS [MINUTES OF WORK A DAY]]]
#include <gtest/gtest.h>

#include <QGuiApplication>
#include <ctime>
#include <iostream>

#include "app/core/literals.h"
#include "tests/business/year.h"

namespace {

quint32 seed;
int days, minutes;

TEST(Year, EndsWithoutADifferenceInAnyBook) {
    std::cout << "seed " << seed << std::endl;
    zeq::Year year(seed);
    for (int day = 0; day < days; ++day) {
        const std::string date = year.day().toString(Qt::ISODate).toStdString();
        SCOPED_TRACE(date);
        // No day may take longer than the first ones did.
        if (day % 10 == 0) std::cout << date << ": " << std::clock() / CLOCKS_PER_SEC << " s" << std::endl;
        year.liveDay(std::chrono::minutes(minutes));
        if (HasFailure()) break;
    }
    for (const auto& [what, times] : year.tally())
        std::cout << times << "\t" << what.toStdString() << std::endl;
}

}  // namespace

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    // Papers are drawn, but nothing shows.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    const QStringList arguments = QCoreApplication::arguments();
    const auto number = [&arguments](int place, int otherwise) {
        return place < arguments.size() ? arguments[place].toInt() : otherwise;
    };
    seed = quint32(number(1, int(QRandomGenerator::global()->bounded(1'000'000))));
    days = number(2, 365);
    minutes = number(3, 60);
    return RUN_ALL_TESTS();
}
