/*
 * A font chooser with a live sample, used both for the general font dialog and for plain fonts.
 * ChooseFont lets the box work on a copy of the LOGFONT and writes it back only after OK. Any
 * change in a control makes OnChanged read all of them into that copy and renew the sample.
 */
#include "platform/ui/CommonDialogs.h"
#include "platform/ui/PlainFont.h"

namespace
{

// The message map uses FaceId to SizeId and BoldId to UnderlineId as ranges, so these numbers must
// stay adjacent and in order.
enum { FaceId = 101, SizeId = 102, BoldId = 103, ItalicId = 104, UnderlineId = 105, SampleId = 106 };

// The faces that the program's fonts are made of. All other names stand for the first.
constexpr const char* Faces[] = { "宋体", "Liberation Sans", "DejaVu Sans" };
constexpr int Sizes[] = { 10, 11, 12, 13, 14, 15, 16, 18, 20, 22, 24, 28, 32, 36, 48 };

class CFontBox : public CDialog
{
public:
    CFontBox(CWnd* parent, const LOGFONT& start, bool isPlain, int highest)
        : CDialog(61004, parent), font(start), m_isPlain(isPlain), m_highest(highest)
    {}
    LOGFONT font;

    bool OnInitDialog() override
    {
        m_faces.SubclassDlgItem(FaceId, this);
        m_sizes.SubclassDlgItem(SizeId, this);
        for (const char* face : Faces)
            m_faces.AddString(face);
        // An unknown face gives -1, which max turns into 0, the first entry.
        m_faces.SetCurSel(std::max(m_faces.FindStringExact(-1, font.lfFaceName), 0));
        const int height = std::abs(font.lfHeight);
        for (const int size : Sizes) {
            if (size <= m_highest)
                m_sizes.AddString(std::to_string(size));
        }
        // A height that is missing from the list, or above the limit, is added at the top so that
        // the current size can still be shown. A height of -17 appears as 17.
        if (m_sizes.FindStringExact(-1, std::to_string(height)) < 0)
            m_sizes.InsertString(0, std::to_string(height));
        m_sizes.SetCurSel(m_sizes.FindStringExact(-1, std::to_string(height)));
        // Weights from 600 up count as bold. After a change only 400 or 700 is stored, so 600
        // becomes 700.
        CheckDlgButton(BoldId, font.lfWeight >= 600);
        CheckDlgButton(ItalicId, font.lfItalic);
        CheckDlgButton(UnderlineId, font.lfUnderline);
        // The hidden boxes keep their check state, so OnChanged carries the italic and underline
        // flags through unchanged.
        for (const int id : { ItalicId, UnderlineId })
            ShowDlgItem(id, !m_isPlain);
        ShowSample();
        return true;
    }

    void OnChanged(int)
    {
        font.lfFaceName = m_faces.GetText(m_faces.GetCurSel());
        const int height = std::atoi(m_sizes.GetText(m_sizes.GetCurSel()).c_str());
        // The sign of lfHeight tells character height from cell height, so it is kept: -16 with 20
        // chosen becomes -20.
        font.lfHeight = font.lfHeight < 0 ? -height : height;
        font.lfWeight = IsDlgButtonChecked(BoldId) ? 700 : 400;
        font.lfItalic = IsDlgButtonChecked(ItalicId);
        font.lfUnderline = IsDlgButtonChecked(UnderlineId);
        ShowSample();
    }

    DECLARE_MESSAGE_MAP()

private:
    void ShowSample()
    {
        m_sample.CreateFontIndirect(font);
        GetDlgItem(SampleId)->SetFont(&m_sample);
    }
    const bool m_isPlain;
    const int m_highest;
    CListBox m_faces, m_sizes;
    CFont m_sample;
};

BEGIN_MESSAGE_MAP(CFontBox, CDialog)
    ON_CONTROL_RANGE(LBN_SELCHANGE, FaceId, SizeId, OnChanged)
    ON_CONTROL_RANGE(BN_CLICKED, BoldId, UnderlineId, OnChanged)
END_MESSAGE_MAP()

} // namespace

static bool ChooseFont(LOGFONT& font, CWnd* parent, bool isPlain, int highest)
{
    CFontBox box(parent, font, isPlain, highest);
    const bool isChosen = box.DoModal() == IDOK;
    if (isChosen)
        font = box.font;
    return isChosen;
}

int CFontDialog::DoModal() { return ChooseFont(m_font, m_parent, false, AnyFontHeight) ? IDOK : IDCANCEL; }

bool ChoosePlainFont(LOGFONT& font, CWnd* parent, int highest) { return ChooseFont(font, parent, true, highest); }
