// gallery              shows every page on the screen
// gallery tour=FOLDER  writes every page as a picture, in both schemes

#include "programs/gallery/frame/GalleryWindow.h"

#include "data/controls/ColorScheme.h"
#include "platform/ui/Robot.h"

#include <cstdio>

namespace
{

constexpr const char* schemeNames[BuiltInSchemeCount] = { "dark", "light" };

// Pages that wait for an answer are taken while they are open. Esc leaves them, or Enter where a question must be answered.
void TakeOpen(const GalleryPage& page, const std::string& path)
{
    CPageWindow owner; // an empty page
    owner.Create("Gallery", "", WS_POPUP | WS_VISIBLE, { { 0, 0 }, page.size }, nullptr, 0);
    CRobot robot;
    bool isOpen = true;
    constexpr int mostKeys = 10;
    int tries = 0;
    std::function<void()> leave = [&] {
        if (!isOpen)
            return;
        robot.Key(++tries % 2 ? VK_ESCAPE : VK_RETURN);
        if (tries > mostKeys) // a window that takes no keys
            PostMessage(HWND_BROADCAST, WM_CLOSE);
        robot.Later(leave);
    };
    robot.Later([&] {
        // A dialog alone; a menu with what lies around it.
        CWnd* active = CWnd::GetActiveWindow();
        if (active && active != &owner)
            robot.SavePicture(*active, path);
        else
            robot.SaveScreen(path);
        leave();
    });
    page.open(owner);
    isOpen = false;
    robot.Rest();
}

void TakePage(const GalleryPage& page, const std::string& path)
{
    if (page.open)
        return TakeOpen(page, path);
    CPageWindow window;
    window.Create("Gallery", "", WS_POPUP | WS_VISIBLE, { { 0, 0 }, page.size }, nullptr, 0);
    window.Show(page);
    CRobot().SavePicture(window, path);
}

int WritePictures(const char* nativeFolder)
{
    const std::string folder = files::FromNativePath(nativeFolder);
    int count = 0;
    for (int i = 0; i < BuiltInSchemeCount; ++i) {
        UseColorScheme(BuiltInSchemes[i]);
        const std::string into = folder + "\\" + schemeNames[i];
        if (!files::CreateFolder(into)) {
            std::fprintf(stderr, "%s can't be made.\n", nativeFolder);
            return 1;
        }
        for (const GalleryPage& page : GalleryPage::All()) {
            TakePage(page, into + "\\" + page.group + "-" + page.name + ".png");
            ++count;
        }
    }
    std::printf("%d pictures in %s\n", count, nativeFolder);
    return 0;
}

} // namespace

int main(int argc, char** argv)
{
    AddTemplatePages();
    constexpr std::string_view tour = "tour=";
    if (argc > 1 && std::string_view(argv[1]).starts_with(tour))
        return WritePictures(argv[1] + tour.size());
    UseColorScheme(BuiltInSchemes[0]);
    CGalleryWindow window;
    window.RunModalLoop();
    return 0;
}
