#pragma once

#include "app/drawer/drawer_module.h"
#include "app/kit/layout/box.h"
#include "app/kit/look/look.h"
#include "app/kit/marks/label.h"

namespace zeq {

class KitPaddedPanel;

/// What the drawer's screens work with.
struct DrawerDesk {
    DrawerModule& drawer;
    const Host& host;
    /// After the day was closed.
    std::function<void()> signOut;
};

/// One view of the drawer's page: two panels side by side, or one column on tall layouts. A view makes its
/// controls once; they move to their place when the layout changes.
class DrawerView : public QWidget {
    Q_OBJECT
  public:
    /// Writes what is true now into the controls.
    virtual void refresh() = 0;

  protected:
    struct Part {
        /// Null: free space.
        QWidget* widget = nullptr;
        int stretch = 0;
    };
    struct Places {
        std::vector<Part> left, right, tall;
        /// Of the left panel; the right one has 10. 0: the right one has the width of side columns.
        int leftShare = 0;
    };
    DrawerView(const QString& key, const DrawerDesk& desk);
    void setPlaces(Places places);
    bool isTall() const;
    const DrawerDesk& desk() const { return desk_; }

    void resizeEvent(QResizeEvent* event) override;
    bool event(QEvent* event) override;

  private:
    void reshape();
    void fill(QWidget* place, const std::vector<Part>& parts);

    DrawerDesk desk_;
    Places places_;
    std::optional<bool> shapedTall_;
    QWidget* left_;
    QWidget* right_;
    QWidget* tall_;
    KitPaddedPanel* leftPanel_;
    KitPaddedPanel* rightPanel_;
    Box* all_;
};

/// "Хураангуй", at the head of a panel.
Label* sectionTitle(const QString& text, const QString& key = {});
/// A figure at the end of a section's title or of a row.
Label* figureLabel(const QString& key, int size = 18, ThemeColour colour = &SurfaceTheme::ink);
/// A muted label with a figure behind it.
QWidget* valueRow(const QString& label, QWidget* value);
/// "+ 5 000 ₮", "− 5 000 ₮".
QString signedMoney(Tugriks amount);
/// Of money that has left the drawer.
QColor expenseInk(const AppTheme& theme);

}  // namespace zeq
