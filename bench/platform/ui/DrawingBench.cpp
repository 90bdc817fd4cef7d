// What a device context costs beside the same calls straight on a picture.

#include "bench/Compare.h"
#include "platform/ui/DC.h"

#include <QtGui/QGuiApplication>
#include <QtGui/QImage>
#include <QtGui/QPainter>

namespace
{

constexpr int Width = 1200;
constexpr int Height = 800;

struct Context
{
    Context()
    {
        dc.CreateCompatibleDC(nullptr);
        bitmap.CreateCompatibleBitmap(nullptr, Width, Height);
        dc.SelectObject(&bitmap);
        dc.SetBkMode(TRANSPARENT);
    }
    ~Context() { dc.DeleteDC(); }
    CBitmap bitmap;
    CDC dc;
};

struct Plain
{
    Plain() : image(Width, Height, QImage::Format_RGB32)
    {
        image.fill(Qt::black);
        painter.begin(&image);
    }
    QImage image;
    QPainter painter;
};

} // namespace

int main(int argc, char** argv)
{
    const QGuiApplication application(argc, argv);
    Context ours, ourSource;
    Plain plain, source;
    source.painter.end();
    bench::CReport report;

    const CPen pen(PS_SOLID, 1, RGB(200, 90, 10));
    ours.dc.SelectObject(&pen);
    plain.painter.setPen(QColor(200, 90, 10));
    int i = 0, k = 0;
    report.Compare(
        "slanting lines", 1.2,
        [&] {
            i = (i + 1) % 500;
            ours.dc.Line(i, 10 + i % 7, i + 60, 300 + i);
        },
        [&] {
            k = (k + 1) % 500;
            plain.painter.drawLine(k, 10 + k % 7, k + 60, 300 + k);
        });
    report.Compare(
        "level lines", 0.08,
        [&] {
            i = (i + 1) % 500;
            ours.dc.Line(10, i, 600, i);
        },
        [&] {
            k = (k + 1) % 500;
            plain.painter.drawLine(10, k, 600, k);
        });
    report.Compare(
        "rectangles", 1.2,
        [&] {
            i = (i + 1) % 500;
            ours.dc.FillSolidRect(2 * i, i, 7, 60, RGB(200, 90, 10));
        },
        [&] {
            k = (k + 1) % 500;
            plain.painter.fillRect(2 * k, k, 7, 60, QColor(200, 90, 10));
        });
    report.Compare(
        "copies of a whole picture", 1.2, [&] { ours.dc.BitBlt(0, 0, Width, Height, &ourSource.dc, 0, 0, SRCCOPY); },
        [&] { plain.painter.drawImage(0, 0, source.image); });

    // Six characters, as a price has.
    QFont font(QStringLiteral(u"WenQuanYi Zen Hei Mono"));
    font.setPixelSize(12);
    plain.painter.setFont(font);
    const QString price = QStringLiteral(u"123.45");
    const auto write = [&] { ours.dc.TextOut(100, 100, "123.45"); };
    report.Compare("prices", 0.3, write, [&] { plain.painter.drawText(100, 112, price); });
    report.Below("prices", 500, write);

    std::vector<CPointF> points;
    QPolygonF polygon;
    for (int x = 0; x < 300; ++x) {
        const double y = 400 + 200 * std::sin(x / 9.0);
        points.push_back({ x * 4.0f, static_cast<float>(y) });
        polygon << QPointF(x * 4, y);
    }
    plain.painter.setRenderHint(QPainter::Antialiasing);
    report.Compare(
        "curves of 300 points", 1.2, [&] { ours.dc.Curve(points); }, [&] { plain.painter.drawPolyline(polygon); });
    return report.Result();
}
