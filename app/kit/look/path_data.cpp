/*
 * Turns SVG path data into a QPainterPath in one pass. PathReader::read() finds the commands and
 * draw() carries them out, each taking its numbers from the text as it needs them. All steps share
 * the reading position, the path so far, whose end is the base of relative points, and the last
 * control point. Arcs are turned into cubic curves.
 */
#include "app/kit/look/path_data.h"

#include <cmath>

namespace zeq {

namespace {

class PathReader {
  public:
    explicit PathReader(QByteArrayView data) : data_(data) {}

    QPainterPath read() {
        char command = 0;
        // Without a new letter the last command is drawn again, so "L1 1 2 2" gives two lines.
        while (skipBlanks(), at_ < data_.size()) {
            if (const char next = data_[at_]; std::isalpha(static_cast<unsigned char>(next))) {
                command = next;
                ++at_;
            }
            draw(command);
            // Further pairs after a move are lines.
            if (command == 'M') command = 'L';
            if (command == 'm') command = 'l';
        }
        return path_;
    }

  private:
    void skipBlanks() {
        while (at_ < data_.size() && (data_[at_] == ' ' || data_[at_] == ',' || data_[at_] == '\n'))
            ++at_;
    }

    double number() {
        skipBlanks();
        const auto start = at_;
        bool hasPoint = false;
        for (; at_ < data_.size(); ++at_) {
            const char c = data_[at_];
            // A sign belongs to the number only at its start or behind an 'e'; elsewhere it begins
            // the next one. With the check for a second point, "1.5.5-2" reads as 1.5, 0.5 and -2.
            const bool isSign = (c == '-' || c == '+') && (at_ == start || data_[at_ - 1] == 'e');
            if (c == '.') {
                if (hasPoint) break;
                hasPoint = true;
            } else if (!isSign && c != 'e' && !std::isdigit(static_cast<unsigned char>(c))) {
                break;
            }
        }
        return data_.sliced(start, at_ - start).toByteArray().toDouble();
    }

    // The flags of an arc may stand without a blank behind them: "0 01.5".
    bool flag() {
        skipBlanks();
        return data_[at_++] == '1';
    }

    QPointF point(bool relative) {
        // Read in two statements, because C++ doesn't fix the order in which a call's arguments
        // are worked out.
        const double x = number();
        const double y = number();
        return relative ? path_.currentPosition() + QPointF(x, y) : QPointF(x, y);
    }

    void draw(char command) {
        const bool relative = command >= 'a';
        const QPointF here = path_.currentPosition();
        switch (std::toupper(static_cast<unsigned char>(command))) {
            case 'M':
                path_.moveTo(point(relative));
                break;
            case 'L':
                path_.lineTo(point(relative));
                break;
            case 'H':
                path_.lineTo(number() + (relative ? here.x() : 0), here.y());
                break;
            case 'V':
                path_.lineTo(here.x(), number() + (relative ? here.y() : 0));
                break;
            case 'C':
                cubic(point(relative), relative);
                // The curve commands return early to keep the control point they have set; the
                // line behind the switch would overwrite it.
                return;
            case 'S':
                // Mirrors the last control point at the current one: at (10, 0) with a control
                // point of (8, 3), the curve starts towards (12, -3).
                cubic(2 * here - control_, relative);
                return;
            case 'Q':
                quadratic(point(relative), relative);
                return;
            case 'T':
                quadratic(2 * here - control_, relative);
                return;
            case 'A':
                arc(relative);
                break;
            case 'Z':
                path_.closeSubpath();
                break;
            default:
                // An unknown letter, or a number before the first command, ends the reading; what
                // was drawn so far stays.
                at_ = data_.size();
                break;
        }
        control_ = path_.currentPosition();
    }

    void cubic(QPointF first, bool relative) {
        // The path's position moves only with cubicTo, so all relative points of one curve count
        // from its start.
        control_ = point(relative);
        const QPointF end = point(relative);
        path_.cubicTo(first, control_, end);
    }

    void quadratic(QPointF control, bool relative) {
        const QPointF end = point(relative);
        path_.quadTo(control, end);
        control_ = control;
    }

    // From the end points to the centre, then in pieces of at most a quarter turn.
    void arc(bool relative) {
        double rx = std::abs(number());
        double ry = std::abs(number());
        const double turn = qDegreesToRadians(number());
        const bool large = flag();
        const bool sweep = flag();
        const QPointF from = path_.currentPosition();
        const QPointF to = point(relative);
        if (rx == 0 || ry == 0 || from == to) return path_.lineTo(to);

        const double c = std::cos(turn);
        const double s = std::sin(turn);
        const QPointF half = (from - to) / 2;
        const QPointF p(c * half.x() + s * half.y(), -s * half.x() + c * half.y());
        // Above 1 the ellipse is too small to reach both ends, and the radii grow until it just
        // does. Radii of 1 between (0, 0) and (4, 0) give 4, so both become 2.
        const double reach = p.x() * p.x() / (rx * rx) + p.y() * p.y() / (ry * ry);
        if (reach > 1) {
            rx *= std::sqrt(reach);
            ry *= std::sqrt(reach);
        }
        const double below = rx * rx * p.y() * p.y() + ry * ry * p.x() * p.x();
        // Two centres fit, and the flags choose between them by the sign. After the radii have
        // grown, rounding can bring the term just below 0, which the square root wouldn't bear.
        const double root =
            std::sqrt(std::max(0.0, (rx * rx * ry * ry - below) / below)) * (large == sweep ? -1 : 1);
        const QPointF q(root * rx * p.y() / ry, -root * ry * p.x() / rx);
        const QPointF centre(c * q.x() - s * q.y() + (from.x() + to.x()) / 2,
                             s * q.x() + c * q.y() + (from.y() + to.y()) / 2);
        const double start = std::atan2((p.y() - q.y()) / ry, (p.x() - q.x()) / rx);
        double angle = std::atan2((-p.y() - q.y()) / ry, (-p.x() - q.x()) / rx) - start;
        // The difference of two angles may run the wrong way round: -90 degrees with sweep set
        // becomes 270.
        if (sweep && angle < 0) angle += 2 * M_PI;
        if (!sweep && angle > 0) angle -= 2 * M_PI;

        // The tiny deduction keeps a quarter turn that was rounded up from being cut in two; 270
        // degrees give 3 pieces.
        const int pieces = std::max(1, qCeil(std::abs(angle) / M_PI_2 - 1e-9));
        const double step = angle / pieces;
        // How far the control points lie from the ends on a circle of radius 1: about 0.552 for a
        // quarter turn.
        const double arm = 4.0 / 3 * std::tan(step / 4);
        // Takes a point of that circle to the ellipse: stretched by the radii, turned, then moved
        // to the centre.
        const auto place = [&](double x, double y) {
            return QPointF(c * x * rx - s * y * ry, s * x * rx + c * y * ry) + centre;
        };
        for (int i = 0; i < pieces; ++i) {
            const double a = start + i * step;
            const double b = a + step;
            // The last piece ends exactly at the given point, so rounding can't shift the start of
            // what follows.
            path_.cubicTo(place(std::cos(a) - arm * std::sin(a), std::sin(a) + arm * std::cos(a)),
                          place(std::cos(b) + arm * std::sin(b), std::sin(b) - arm * std::cos(b)),
                          i + 1 == pieces ? to : place(std::cos(b), std::sin(b)));
        }
    }

    QByteArrayView data_;
    qsizetype at_ = 0;
    QPainterPath path_;
    // The last curve's control point, or the current point after other commands; S and T then
    // begin without a bend of their own.
    QPointF control_;
};

}  // namespace

QPainterPath pathFromData(QByteArrayView data) {
    return PathReader(data).read();
}

}  // namespace zeq
