/*
 * Drives one plain view through a chain of local pages and reads the result from its QTextBrowser
 * and from the last outcome told to the listener. The steps build on each other: Back returns to
 * main.htm, from which the next step starts. Along the way the test checks that frames are merged
 * into the text, that web pictures are not fetched, that the size of frames is limited and that
 * pipes are not opened.
 */
#include "platform/base/Files.h"
#include "platform/ui/Ui.h"
#include "platform/web/PlainView.h"
#include "platform/web/WebRequest.h"
#include "tests/TemporaryFolder.h"
#include "tests/WebServer.h"

#include <QtWidgets/QTextBrowser>

#include <gtest/gtest.h>

#include <sys/stat.h>

TEST(PlainView, ShowsAPageWithThoseOfItsFramesAndFollowsItsLinks)
{
    struct Listener final : browser::Listener
    {
        bool MayNavigate(const QUrl&, browser::Way, bool) override { return true; }
        void NewWindowWanted(const QUrl&, bool) override {}
        void LoadBegan() override {}
        void PageArrived() override {}
        void LoadEnded(browser::Outcome outcome) override { last = outcome; }
        void MouseIsOverLink(const QUrl&) override {}
        void MenuWanted(QPoint) override {}
        bool Ask(const QString&, bool) override { return false; }
        bool SignIn(const QString&, QString&, QString&) override { return false; }
        browser::Outcome last = browser::Outcome::Stopped;
    } listener;

    const CTemporaryFolder folder;
    files::Replace(folder / "main.htm",
        "<!DOCTYPE html>\n<meta charset=\"utf-8\">\n<title>home</title>\n<link rel=\"stylesheet\" href=\"pages.css\">\n"
        "<style>\nbody { display: flex }\n</style>\n<iframe name=\"left\" src=\"left.htm\" style=\"width: 180px\"></iframe>\n");
    // Qt writes the colour of this link as #ff0000 when it turns the document into HTML, which is
    // how the test notices whether the view kept it.
    files::Replace(folder / "left.htm",
        "<!DOCTYPE html>\n<meta charset=\"gbk\">\n<title>left</title>\n<body class=\"side\">\n<h1>links</h1><a href='b.htm' style='color:Red'>b</a>");
    files::Replace(folder / "b.htm", "<p>second");
    CWnd host; // starts the application
    host.Create("Page", {}, WS_POPUP | WS_VISIBLE, { 0, 0, 400, 300 }, nullptr, 0);
    QWidget window;
    browser::View* view = browser::MakePlainView(&window, &listener);
    auto* page = dynamic_cast<QTextBrowser*>(view->GetWidget());
    const auto address = [&](const char* name) { return QUrl::fromLocalFile(QString::fromStdString((folder.Native() / name).native())); };
    view->Open(address("main.htm"));
    EXPECT_TRUE(page->toPlainText().contains(QLatin1String("links")));
    EXPECT_FALSE(page->toHtml().contains(QLatin1String("#ff0000"))) << "made for another ground";
    EXPECT_EQ(view->GetTitle().toStdString(), "home");
    files::CreateFolder(folder / "other");
    files::Replace(folder / "other\\main.htm", "<iframe src=left.htm></iframe>other");
    // With %2F for the slash, the last part of the address is "other%2Fmain.htm", and left.htm
    // resolved against it as an address would be the one in the outer folder, showing "links". The
    // folder "other" has no left.htm, so a right lookup adds nothing to the text.
    view->Open(QUrl(address("other").toString() + QLatin1String("%2Fmain.htm")));
    EXPECT_EQ(page->toPlainText().trimmed().toStdString(), "other") << "its frames lie beside it, not beside its folder";
    view->Do(browser::Action::Back);
    // Emitting the signal takes the place of a mouse click; the relative address must be resolved
    // by the view.
    emit page->anchorClicked(QUrl(QLatin1String("b.htm")));
    EXPECT_EQ(page->toPlainText().toStdString(), "second");
    view->Do(browser::Action::Back);
    EXPECT_TRUE(page->toPlainText().contains(QLatin1String("links")));

    CWebServer server([](const std::string&) { return CWebServer::Page("x"); });
    page->loadResource(QTextDocument::ImageResource, QUrl(QString::fromStdString(server.Address("/?text of a frame"))));
    // This request proves that the server is up and records paths. Had the picture above been
    // asked for, its path would stand before "/later" in the list.
    EXPECT_TRUE(FetchFromWeb(server.Address("/later"), [] { return true; }).IsGood());
    EXPECT_EQ(server.GetPaths(), std::vector<std::string> { "/later" });

    // Many frames of a long file would take all memory.
    files::Replace(folder / "long.htm", "<!--" + std::string(3 << 20, 'x') + "--><p>long");
    // Each frame brings a little over 3 MiB, nearly all of it a comment. Two of them, about 6 MiB,
    // still fit and the third is left out, so "long" is counted twice and not three times.
    files::Replace(folder / "many.htm", "<iframe src=long.htm></iframe><iframe src=long.htm></iframe><iframe src=long.htm></iframe>");
    view->Open(address("many.htm"));
    EXPECT_EQ(page->toPlainText().count(QLatin1String("long")), 2);
    view->Do(browser::Action::Back);

    view->Open(address("nothing.htm"));
    EXPECT_EQ(listener.last, browser::Outcome::Failed);
    EXPECT_EQ(view->GetAddress(), address("nothing.htm")) << "what a refresh tries again";
    view->Do(browser::Action::Back);
    EXPECT_EQ(listener.last, browser::Outcome::Loaded);
    EXPECT_EQ(view->GetAddress(), address("main.htm"));

    // Opening a pipe for reading blocks until someone opens it for writing, which nobody does
    // here. The page names it by a style import, a relative path, an absolute path, a file address
    // and from inside an SVG picture.
    ASSERT_EQ(mkfifo((folder.Native() / "pipe.png").c_str(), 0600), 0);
    const std::string pipe = (folder.Native() / "pipe.png").native();
    files::Replace(folder / "pipes.htm",
        "<style>@import url(file://" + pipe + ")</style><img src=pipe.png><img src=" + pipe + "><img src=file://" + pipe
            + "><img src=a.svg>no pipe");
    files::Replace(folder / "a.svg",
        "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' width='9' height='9'><image width='9' height='9' "
        "xlink:href='"
            + pipe + "'/></svg>");
    view->Open(address("pipes.htm")); // would never end
    // Painting the widget also brings up whatever is loaded only when it is drawn.
    page->grab();
    EXPECT_TRUE(page->toPlainText().endsWith(QLatin1String("no pipe")));
    view->Release();
}
