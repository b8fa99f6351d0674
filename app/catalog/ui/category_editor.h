#pragma once

#include "app/catalog/ui/catalog_desk.h"

class QWidget;

namespace zeq {

/// Adds a category when it has no id, or changes, moves or archives one.
Task<> editCategory(const QWidget* from, CatalogDesk desk, ProductCategory category);
/// The new category's id; empty: none was saved.
Task<QString> addCategory(const QWidget* from, CatalogDesk desk, const QString& name = {});

/// The question before something goes for good.
QString deleteQuestion(const QString& name);

}  // namespace zeq
