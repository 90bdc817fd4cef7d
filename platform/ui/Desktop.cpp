#include "platform/ui/Desktop.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/ProgramIcon.h"
#include "platform/ui/Wnd.h"
#include "platform/ui/native/Loop.h"
#include "platform/ui/native/Surface.h"

#include <QtCore/QProcess>
#include <QtGui/QClipboard>
#include <QtWidgets/QApplication>
#include <QtWidgets/QSystemTrayIcon>

#include <span>

static QString ToQt(std::string_view text) { return QString::fromStdU16String(text::ToUtf16(text)); }

// ---- Clipboard

bool SetClipboardText(std::string_view text)
{
    loop::Start();
    QGuiApplication::clipboard()->setText(ToQt(text));
    return true;
}

std::string GetClipboardText()
{
    loop::Start();
    return text::FromUtf16(QGuiApplication::clipboard()->text().toStdU16String());
}

void WatchClipboard(CWnd* window, bool on)
{
    loop::Start();
    static std::vector<HWND> watchers;
    static const auto connection = QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged,
        [] { std::erase_if(watchers, [](HWND watcher) { return !PostMessage(watcher, WM_CLIPBOARDUPDATE); }); });
    std::erase(watchers, window->m_hWnd);
    if (on)
        watchers.push_back(window->m_hWnd);
}

// ---- Sounds

// A player that isn't installed, or whose sound server doesn't run, fails: then it is the next one's turn.
static void PlayByAny(std::span<const char* const> players, const QString& file)
{
    if (players.empty())
        return MessageBeep();
    auto* player = new QProcess(qApp);
    const auto end = [=](bool hasPlayed) {
        player->deleteLater();
        if (!hasPlayed)
            PlayByAny(players.subspan(1), file);
    };
    QObject::connect(player, &QProcess::finished, [end](int status) { end(status == 0); });
    QObject::connect(player, &QProcess::errorOccurred, [end](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart)
            end(false);
    });
    player->start(players.front(), { file });
}

bool PlaySoundFile(std::string_view path)
{
    static constexpr const char* players[] = { "paplay", "pw-play", "aplay" };
    loop::Start();
    if (!files::Exists(path)) {
        MessageBeep();
        return false;
    }
    PlayByAny(players, QString::fromStdString(files::NativePath(path).native()));
    return true;
}

// ---- Notification area

struct CTrayIcon::Native
{
    QSystemTrayIcon icon;
    HWND owner = 0;
    std::uint32_t message = 0;
    std::uintptr_t id = 0;

    void Tell(QSystemTrayIcon::ActivationReason reason) const
    {
        const int click = reason == QSystemTrayIcon::Trigger ? +WM_LBUTTONDOWN
            : reason == QSystemTrayIcon::DoubleClick         ? +WM_LBUTTONDBLCLK
            : reason == QSystemTrayIcon::Context             ? +WM_RBUTTONUP
                                                             : 0;
        if (click)
            PostMessage(owner, message, id, click);
    }
};

CTrayIcon::CTrayIcon() = default;
CTrayIcon::~CTrayIcon() = default;

static QIcon IconOf(const CBitmap& picture) { return QPixmap::fromImage(picture.GetSurface()->image); }

bool CTrayIcon::Create(CWnd* owner, std::uint32_t message, const CBitmap& picture, std::string_view tip, std::uintptr_t id)
{
    loop::Start();
    m_native = std::make_unique<Native>();
    m_native->owner = owner->m_hWnd;
    m_native->message = message;
    m_native->id = id;
    QObject::connect(&m_native->icon, &QSystemTrayIcon::activated, [native = m_native.get()](auto reason) { native->Tell(reason); });
    SetPicture(picture);
    SetTip(tip);
    m_native->icon.show();
    return QSystemTrayIcon::isSystemTrayAvailable();
}

void CTrayIcon::SetTip(std::string_view tip)
{
    if (m_native)
        m_native->icon.setToolTip(ToQt(tip));
}

void CTrayIcon::SetPicture(const CBitmap& picture)
{
    if (m_native && !picture.IsEmpty())
        m_native->icon.setIcon(IconOf(picture));
}

void SetProgramIcon(int pictureId)
{
    loop::Start();
    if (CBitmap picture; picture.LoadBitmap(pictureId))
        QApplication::setWindowIcon(QPixmap::fromImage(picture.GetSurface()->image));
}
