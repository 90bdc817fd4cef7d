/*
 * Shows one picture of an image list in a frameless window that takes neither input nor focus. The
 * constructor only makes the window; the first DragMove brings it into view, and it goes with the
 * object.
 */
#include "platform/ui/DragImage.h"

#include "platform/ui/Lists.h"
#include "platform/ui/native/ControlParts.h"
#include "platform/ui/native/Loop.h"

// The picture lies on a small card: not every desktop can show a window that is partly transparent.
constexpr int CardMargin = 3;

class CDragImage::Widget : public QWidget
{
public:
    Widget(const CImageList& images, int index)
        : QWidget(nullptr, Qt::ToolTip | Qt::FramelessWindowHint | Qt::WindowTransparentForInput | Qt::WindowDoesNotAcceptFocus),
          m_images(images.GetImages()), m_index(index)
    {
        setAttribute(Qt::WA_ShowWithoutActivating);
        resize(ToQt(images.GetImageSize()) + QSize(CardMargin, CardMargin) * 2);
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        look::Box(painter, rect(), look::Color(&Theme::tip), look::Color(&Theme::accent), 0);
        if (m_images)
            m_images->Draw(painter, { CardMargin, CardMargin }, m_index, look::Color(&Theme::text));
    }

private:
    SharedImages m_images;
    int m_index;
};

CDragImage::CDragImage(const CImageList& images, int index, CPoint hotSpot) : m_hotSpot(hotSpot)
{
    loop::Start();
    m_widget = std::make_unique<Widget>(images, index);
}

// Defined here because unique_ptr needs the complete Widget to delete it.
CDragImage::~CDragImage() = default;

void CDragImage::DragMove(CPoint screen)
{
    // With the mouse at 100, a hot spot of 8 and the margin of 3 the card starts at 89, the
    // picture at 92, and its spot lies at 100.
    m_widget->move(ToQt(screen) - ToQt(m_hotSpot) - QPoint(CardMargin, CardMargin));
    m_widget->show();
}
