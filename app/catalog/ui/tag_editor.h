#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/core/task.h"

class QWidget;

namespace zeq {

/// Opens the window that adds a tag (without an id), or renames or deletes one. The id of the one that was
/// made.
Task<QString> editTag(const QWidget* from, CatalogDesk desk, Tag tag);

/// Those that carry it, in the catalogue's order.
std::vector<const Product*> productsWithTag(const CatalogDesk& desk, const QString& tagId);

}  // namespace zeq
