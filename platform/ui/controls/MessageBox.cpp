// Questions and notices; a worker may ask, too, and waits for the answer.

#include "platform/ui/DC.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/Theme.h"
#include "platform/ui/native/ControlParts.h"
#include "platform/ui/native/Loop.h"
#include "platform/ui/native/Templates.h"

namespace
{

struct Choice
{
    int id;
    const char* label;
};
constexpr Choice Ok { IDOK, "确定" }, Cancel { IDCANCEL, "取消" }, Yes { IDYES, "是(&Y)" }, No { IDNO, "否(&N)" };
constexpr Choice Abort { IDABORT, "中止(&A)" }, Retry { IDRETRY, "重试(&R)" }, Ignore { IDIGNORE, "忽略(&I)" };

std::vector<Choice> ChoicesOf(std::uint32_t flags)
{
    if (flags & MB_PASSING)
        return {};
    switch (flags & 0xF) {
    case MB_OKCANCEL: return { Ok, Cancel };
    case 2: return { Abort, Retry, Ignore };
    case MB_YESNOCANCEL: return { Yes, No, Cancel };
    case MB_YESNO: return { Yes, No };
    case 5: return { Retry, Cancel };
    default: return { Ok };
    }
}

constexpr int SignSize = 32;

// A disc with its sign, on the ground of dialogs.
void DrawSign(CBitmap& bitmap, std::uint32_t kind)
{
    bitmap.CreateCompatibleBitmap(nullptr, SignSize, SignSize);
    QImage& image = bitmap.GetSurface()->image;
    image.fill(look::Color(&Theme::panel));
    QPainter painter(&image);
    painter.scale(bitmap.GetSurface()->ratio, bitmap.GetSurface()->ratio);
    painter.setRenderHint(QPainter::Antialiasing);
    const QColor color = kind == MB_ICONERROR ? look::Color(&Theme::warning)
        : kind == MB_ICONWARNING              ? QColor(0xE6, 0xA0, 0x30)
                                              : look::Color(&Theme::accent);
    painter.setPen(QPen(color, 2));
    painter.setBrush(Qt::NoBrush);
    painter.drawEllipse(QRectF(3, 3, 26, 26));
    painter.setPen(QPen(color, 2.6, Qt::SolidLine, Qt::RoundCap));
    const auto dot = [&](double y) {
        painter.setPen(Qt::NoPen);
        painter.setBrush(color);
        painter.drawEllipse(QPointF(16, y), 1.8, 1.8);
    };
    if (kind == MB_ICONERROR) {
        painter.drawLine(QPointF(11.5, 11.5), QPointF(20.5, 20.5));
        painter.drawLine(QPointF(20.5, 11.5), QPointF(11.5, 20.5));
    } else if (kind == MB_ICONWARNING) {
        painter.drawLine(QPointF(16, 9.5), QPointF(16, 17.5));
        dot(22.3);
    } else if (kind == MB_ICONQUESTION) {
        painter.drawArc(QRectF(11.8, 8.6, 8.4, 8.4), -60 * 16, 240 * 16);
        painter.drawLine(QPointF(16, 17.6), QPointF(16, 18.2));
        dot(22.8);
    } else {
        painter.drawLine(QPointF(16, 14.8), QPointF(16, 22.5));
        dot(9.8);
    }
}

// It draws its own caption: some desktops put buttons to minimise and maximise on every title bar.
class CNoticeDialog : public CDialog
{
public:
    CNoticeDialog(const std::string& text, std::string_view title, std::uint32_t flags)
        : m_text(text), m_flags(flags), m_choices(ChoicesOf(flags))
    {
        m_how.caption = title.empty() ? std::string_view("提示") : title;
        m_how.style = WS_POPUP | DS_CENTER;
        m_how.exStyle = flags & MB_PASSING ? WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE
            : flags & MB_TOPMOST           ? std::uint32_t { WS_EX_TOPMOST }
                                           : 0u;
    }

    int Ask(CWnd* parent)
    {
        Measure(parent);
        return Build(m_how, parent, true) ? RunModal() : IDCANCEL;
    }

    // Where the dialog stands that is about to close, and for longer than that.
    void Pass(CWnd* over)
    {
        constexpr unsigned fiveSeconds = 5000;
        CWnd* owner = over;
        while (owner && owner->GetWindow()->inModalLoop && owner->GetParent())
            owner = owner->GetParent();
        Measure(over);
        if (!Build(m_how, owner, false))
            return;
        CenterWindow(over);
        CWnd* active = GetActiveWindow();
        ShowWindow(SW_SHOWNOACTIVATE);
        if (active)
            active->SetActiveWindow(); // some desktops turn to any new window
        SetTimer(1, fiveSeconds);
        if ((m_flags & 0xF0) != MB_ICONINFORMATION)
            MessageBeep();
    }

    void Measure(const CWnd* parent)
    {
        // The text sets the size: as wide as it needs up to a comfortable line, then wrapped.
        look::Install();
        const QFontMetrics metrics(FontOf(nullptr));
        const int most = std::min(460, GetWorkArea(parent).Width() - 120);
        const QSize text =
            metrics.boundingRect(QRect(0, 0, most, 10000), Qt::TextWordWrap | Qt::TextWrapAnywhere | Qt::TextExpandTabs, ToQt(m_text))
                .size()
            + QSize(2, 2);
        const int left = m_flags & 0xF0 ? Margin + SignSize + 14 : Margin;
        const int buttons = static_cast<int>(m_choices.size()) * (ButtonWidth + 8) - 8;
        const int captionWidth = std::min(metrics.horizontalAdvance(ToQt(m_how.caption)), most);
        m_size = { std::max({ left + text.width() + Margin, buttons + 2 * Margin, captionWidth + 2 * Margin, 220 }),
            std::max(text.height(), m_flags & 0xF0 ? SignSize : 0) + Top + Margin + (m_choices.empty() ? 0 : ButtonHeight + 18) };
        m_textRoom = CRect(left, Top, left + text.width(), Top + std::max(text.height(), 0));
        if (text.height() < SignSize && m_flags & 0xF0)
            m_textRoom.OffsetRect(0, (SignSize - text.height()) / 2);
        m_how.rect = CRect(0, 0, m_size.cx * 8 / 12 + 1, m_size.cy * 8 / 12 + 1);
    }

    bool OnInitDialog() override
    {
        const CRect room = GetClientRect();
        if (m_flags & 0xF0) {
            CBitmap sign;
            DrawSign(sign, m_flags & 0xF0);
            m_sign.Create({}, SS_BITMAP | WS_VISIBLE, CRect(Margin, Top, Margin + SignSize, Top + SignSize), this);
            m_sign.SetBitmap(&sign);
        }
        m_label.Create(m_text, SS_LEFT | SS_NOPREFIX | WS_VISIBLE, m_textRoom, this);
        if (m_choices.empty())
            return false;
        const size_t usual = m_flags & MB_DEFBUTTON2 && m_choices.size() > 1 ? 1 : m_flags & 0x200 && m_choices.size() > 2 ? 2 : 0;
        int x = room.right - Margin + 8;
        m_buttons.resize(m_choices.size());
        for (size_t i = m_choices.size(); i-- > 0;) {
            x -= ButtonWidth + 8;
            m_buttons[i] = std::make_unique<CButton>();
            m_buttons[i]->Create(m_choices[i].label, (i == usual ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON) | WS_TABSTOP | WS_VISIBLE,
                CRect(x, room.bottom - Margin - ButtonHeight + 4, x + ButtonWidth, room.bottom - Margin + 4), this, m_choices[i].id);
        }
        if (m_flags & MB_SERVICE_NOTIFICATION)
            ComesUnasked(*this);
        SetDefID(m_choices[usual].id);
        m_buttons[usual]->SetFocus();
        return false;
    }

    bool OnCommand(WPARAM wParam, LPARAM) override
    {
        const int id = LOWORD(wParam);
        const auto offers = [this](int wanted) {
            return std::any_of(m_choices.begin(), m_choices.end(), [wanted](const Choice& choice) { return choice.id == wanted; });
        };
        if (HIWORD(wParam) == BN_CLICKED && offers(id))
            EndDialog(id);
        else if (id == IDCANCEL && m_choices.size() == 1) // Esc on a notice
            EndDialog(m_choices[0].id);
        else if (id == IDCANCEL && m_flags & MB_SERVICE_NOTIFICATION && offers(IDNO)) // Esc is a way out of what nobody has asked for
            EndDialog(IDNO);
        return true;
    }

    bool PreTranslateMessage(MSG* message) override
    {
        if (m_choices.empty() && message->message == WM_LBUTTONDOWN) {
            DestroyWindow();
            return true;
        }
        if (CDialog::PreTranslateMessage(message))
            return true;
        if (message->message == WM_CHAR && message->wParam > VK_SPACE)
            ComesUnasked(*this); // who types what it can't take hasn't looked
        return false;
    }

    DECLARE_MESSAGE_MAP()

private:
    static constexpr int Margin = 18, ButtonWidth = 72, ButtonHeight = 23, CaptionHeight = 26, Top = CaptionHeight + Margin;

    bool OnEraseBkgnd(CDC* dc)
    {
        const Theme& theme = GetTheme();
        const CRect whole = GetClientRect();
        dc->FillSolidRect(whole, theme.panel);
        dc->FillSolidRect(0, 0, whole.right, CaptionHeight, theme.chosen);
        dc->Draw3dRect(whole, theme.strongLine, theme.strongLine);
        dc->SetBkMode(TRANSPARENT);
        dc->SetTextColor(theme.chosenText);
        const CRect caption(Margin, 0, whole.right - Margin, CaptionHeight);
        dc->DrawText(m_how.caption, caption, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
        return true;
    }

    LRESULT OnNcHitTest(CPoint) { return m_choices.empty() ? HTCLIENT : HTCAPTION; }
    void OnTimer(std::uintptr_t) { DestroyWindow(); }

    std::string m_text;
    std::uint32_t m_flags;
    std::vector<Choice> m_choices;
    DialogTemplate m_how;
    CSize m_size;
    CRect m_textRoom;
    CStatic m_sign, m_label;
    std::vector<std::unique_ptr<CButton>> m_buttons;
};

BEGIN_MESSAGE_MAP(CNoticeDialog, CDialog)
    ON_WM_ERASEBKGND()
    ON_WM_NCHITTEST()
    ON_WM_TIMER()
END_MESSAGE_MAP()

std::unique_ptr<CNoticeDialog> g_passingNotice;

struct Question
{
    std::string text, title;
    std::uint32_t flags;
};

} // namespace

int AnswerWorkerQuestion(CWnd* window, LPARAM question)
{
    const std::unique_ptr<std::shared_ptr<Question>> asked(reinterpret_cast<std::shared_ptr<Question>*>(question));
    const Question& what = **asked;
    return window->MessageBox(what.text, what.title, what.flags);
}

void ClosePassingNotice()
{
    if (g_passingNotice)
        g_passingNotice->DestroyWindow();
}

int CWnd::MessageBox(std::string_view text, std::string_view title, std::uint32_t flags)
{
    loop::Start();
    if (loop::IsInterfaceThread()) {
        ClosePassingNotice();
        CWnd* over = m_hWnd ? GetTopLevelParent() : GetActiveWindow();
        if (!(flags & MB_PASSING))
            return CNoticeDialog(std::string(text), title, flags).Ask(over);
        g_passingNotice = std::make_unique<CNoticeDialog>(std::string(text), title, flags);
        g_passingNotice->Pass(over);
        return IDOK;
    }
    if (!IsWindow(m_hWnd))
        return IDCANCEL;
    // The question may outlive the worker's wait, when that is called off.
    auto* question = new std::shared_ptr<Question>(new Question { std::string(text), std::string(title), flags });
    return static_cast<int>(::SendMessage(m_hWnd, WM_WORKERQUESTION, 0, reinterpret_cast<LPARAM>(question)));
}
