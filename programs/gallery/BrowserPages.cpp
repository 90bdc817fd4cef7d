// The browser with a page that its script fills, and with one that isn't there.

#include "platform/ui/Gallery.h"
#include "platform/ui/Ui.h"
#include "platform/web/Browser.h"

#include <unistd.h>

namespace
{

// The script reaches the elements by their ids, rate and years. At 5 percent, year 10 gives 10000
// * 1.05^10 = 16288.95 and a bar of about 123 pixels, against 200 for year 20. Input that is no
// number counts as 0.
constexpr char scriptPage[] = R"(<body style="margin:16px; font-size:14px">
<b>复利试算</b>　本金 10000 元，年利率 <input id=rate value=5 size=3 oninput=fill()> %
<table id=years cellpadding=4 style="margin-top:10px; font-size:14px; white-space:nowrap"></table>
<script>
function fill() {
    const worth = year => 10000 * (1 + (Number(rate.value) || 0) / 100) ** year;
    years.innerHTML = [1, 2, 5, 10, 20].map(year => `<tr><td align=right>${year} 年<td align=right>${worth(year).toFixed(2)}
        <td><div style="background:#d9534f; height:12px; width:${200 * worth(year) / worth(20)}px"></div>`).join('');
}
fill();
</script>)";

const GalleryPage g_browser("控件", "浏览器", { 700, 290 }, [](GalleryPanel& panel) {
    const std::string folder = files::FromNativePath(std::filesystem::temp_directory_path());
    // The process id keeps galleries that run side by side from sharing a file.
    const std::string file = folder + text::Format("\\gallery%d.htm", getpid());

    panel.Heading(20, 14, "带脚本的网页");
    CBrowser& page = panel.Add<CBrowser>(WS_BORDER, CRect(20, 40, 440, 270));
    files::Replace(file, scriptPage);
    page.Navigate(file);
    // The file may go only after the page has been shown.
    page.WaitUntilShown();
    files::Delete(file);

    panel.Heading(456, 14, "打不开的网页");
    CBrowser& missing = panel.Add<CBrowser>(WS_BORDER, CRect(456, 40, 680, 270));
    // The same path again, now that its file has been deleted, gives the page that can't be
    // opened.
    missing.Navigate(file);
    missing.WaitUntilShown();
});

} // namespace
