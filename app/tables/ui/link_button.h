#pragma once

#include "app/kit/layout/surface.h"
#include "app/kit/overlays/popup_list.h"

namespace zeq {

/// A card around any content that is one button: "← Танхим", the tables of a floor.
class KitLinkButton : public Surface {
    Q_OBJECT
  public:
    KitLinkButton(const QString& key, QWidget* content, Work work, QWidget* parent = nullptr);
    /// Tighter, and no lower than 36.
    void setCompact(bool compact);

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    const Shadows* shadows() const override;
};

/// A link of one line.
KitLinkButton* textLink(const QString& key, const QString& text, Work work);

}  // namespace zeq
