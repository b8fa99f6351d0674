#pragma once

#include "app/catalog/product.h"
#include "app/reports/report_definition.h"

namespace zeq {

// Goods stand with the supplier that they have now.

/// "Нийлүүлэгчгүй" for goods without one.
QString orNoSupplier(const QString& name);
ReportLists supplierLists(const Host& host);
/// By id.
std::map<QString, QString> supplierNames(const ReportInputs& inputs);
/// Empty: none.
QString supplierOf(const Product* product);
Tugriks costOrNothing(const ReportInputs& inputs, const Product* product, Thousandths quantity);
ReportRequest supplierRequest(const ReportTab& tab, const QString& view);

ReportTabDefinition supplierDeliveriesTab();
ReportTabDefinition supplierItemsTab();

}  // namespace zeq
