#pragma once

#include <QWidget>
#include <functional>
#include <vector>

#include "app/core/task.h"
#include "app/kit/box.h"
#include "app/kit/label.h"
#include "app/kit/surface.h"

namespace zeq::gallery {

/// A page of the gallery. A file makes one and registers itself:
///
///     static const Page page{"buttons", [] { return sheet({ ... }); }};
struct Page {
    Page(const char* name, std::function<QWidget*()> make);
    const char* name;
    std::function<QWidget*()> make;
};
std::vector<const Page*>& pages();

/// The members in a column, with titles where one is a text.
struct Section {
    QString title;
    QLayout* content;
};
QWidget* sheet(const std::vector<Section>& sections);

/// A row that goes on below when it is full isn't there: give a few members only.
QLayout* line(const std::vector<QWidget*>& members, double gap = 12);

/// A button that opens an overlay, and does so at once when it shows, for the pictures.
QWidget* opener(const QString& text, std::function<Task<>(QWidget*)> open);

}  // namespace zeq::gallery
