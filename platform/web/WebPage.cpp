/*
 * Shows a web page inside a CWnd by putting a PageWidget behind it. The control class is
 * registered under the name that Create passes to CWnd, so the widget is made on the way through
 * CWnd::Create. The other methods fetch that widget again with Native and do nothing, or return
 * false, when it is null. Clicks and finished loads come back through onLink and onLoaded.
 */
#include "platform/web/WebPage.h"

#include "platform/base/Files.h"
#include "platform/ui/native/ControlParts.h"
#include "platform/ui/native/Surface.h"
#include "platform/web/PageWidget.h"

namespace
{

QWidget* MakePage(const ControlSetup& how) { return new PageWidget(how.parent); }
bool AnswerPage(QWidget*, MessageCall&) { return false; }
const ControlClass g_class("WebPage", MakePage, AnswerPage);

} // namespace

bool CWebPage::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    if (!CWnd::Create("WebPage", {}, style | WS_CHILD, rect, parent, id))
        return false;
    auto* page = Native<PageWidget>(this);
    // onLink is read at each click, so it may be set or replaced after Create. With page as the
    // context the connection ends with the widget.
    QObject::connect(page, &QTextBrowser::anchorClicked, page, [this](const QUrl& address) {
        if (onLink)
            onLink(FromQt(address.toString()));
    });
    return true;
}

bool CWebPage::SetPicture(std::string_view file)
{
    auto* page = Native<PageWidget>(this);
    CBitmap picture;
    if (!page || !picture.LoadFile(file))
        return false;
    // The bitmap ends with this call, so the widget gets pixels of its own.
    page->picture = picture.GetSurface()->image.copy();
    page->viewport()->update();
    return true;
}

void CWebPage::Navigate(std::string_view address)
{
    if (auto* page = Native<PageWidget>(this))
        page->Open(address, [this] {
            if (onLoaded)
                onLoaded();
        });
}

bool CWebPage::ShowFile(std::string_view path)
{
    auto* page = Native<PageWidget>(this);
    // A local file is read under the default limit of a web answer, 4 << 20 = 4194304 bytes.
    const std::optional<std::string> bytes = files::Read(path, WebLimits().mostBytes);
    if (!page || !bytes)
        return false;
    std::error_code error;
    // The URL must name the same file whatever the working directory is. The overload with an
    // error code doesn't throw.
    const std::filesystem::path file = std::filesystem::absolute(files::NativePath(path), error);
    return page->Show(DecodePage({ .body = *bytes }), QUrl::fromLocalFile(QString::fromStdString(file.native())));
}

void CWebPage::SetScrollBars(bool on)
{
    if (auto* page = Native<PageWidget>(this))
        page->setVerticalScrollBarPolicy(on ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
}

bool CWebPage::HasPage() const
{
    const auto* page = Native<PageWidget>(this);
    return page && page->hasPage;
}
