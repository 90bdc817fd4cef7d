/*
 * Finds the help text for a column set, list category or intraday pane and shows it in a modal
 * dialog. Small tables turn the caller's number into a key, and the key is looked up among
 * sections read from ihelp.dat. The functions that ask whether help exists and those that show it
 * share the same lookup, so a mark and its dialog agree. Sections are cached for the current home
 * path, and the lookup returns views into that cache.
 */
#include "data/controls/HelpTexts.h"

#include "data/controls/WindowIcon.h"
#include "data/ids/FrameCommands.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/Art.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/RichEdit.h"

#include <algorithm>
#include <vector>

namespace
{

// A number has meaning only within its own table: 2 is "ZJFlow" among the columns but "HKCol"
// among the markets.
struct HelpTopic
{
    int number;
    const char* key;
    const char* title;
};
constexpr HelpTopic columnTopics[] = {
    { 0, "ABCol", "常规行情栏目" }, { 1, "ZJPower", "资金驱动力" }, { 2, "ZJFlow", "资金搏弈" }, { 3, "DDE", "DDE排名" }, { 4, "DKZ", "多空阵线" }, { 5, "SUP", "SUP统计" },
};
constexpr HelpTopic marketTopics[] = { { 2, "HKCol", "港股栏目" }, { 3, "QHCol", "期货栏目" } };
constexpr HelpTopic poolTopics[] = { { 18, "QZVStatZS", "统计指数" }, { 23, "JcPool", "即时决策" }, { 24, "ZjPool", "资金背离模型" },
    { 26, "Zj2Pool", "资金强势模型" } };
constexpr HelpTopic paneTopics[] = {
    { 5, "ZstZjPower", "资金驱动力" }, { 6, "ZstZjFlow", "资金搏弈" }, { 7, "ZstDDX", "大单动向" }, { 8, "ZstDDY", "涨跌动因" }, { 9, "ZstDDZ", "大单差分" },
};

// Returns null for a number that the table lacks; HasText and Show both accept that.
template <size_t Size>
const HelpTopic* FindTopic(const HelpTopic (&topics)[Size], int number)
{
    for (const HelpTopic& topic : topics) {
        if (topic.number == number)
            return &topic;
    }
    return nullptr;
}

// A market topic goes before the column set: set 1 with kind 2 gives "HKCol", with kind 0
// "ZJPower". Only set 0 is limited to kinds 0 to 3, so set 0 with kind 7 has no topic while set 1
// with kind 7 still has "ZJPower".
const HelpTopic* TopicOfColumns(int columnSet, int kind)
{
    constexpr int lastPlainKind = 3;
    const HelpTopic* market = FindTopic(marketTopics, kind);
    if (columnSet == 0 && (kind < 0 || kind > lastPlainKind))
        return nullptr;
    return market ? market : FindTopic(columnTopics, columnSet);
}

// Category 18 has help only while block indexes are present and the special set is 5; other
// categories depend on the table alone.
const HelpTopic* TopicOfPool(int category)
{
    constexpr int blockIndexes = 18, statisticsIndexes = 5;
    if (category == blockIndexes && (!g_state.hasBlockIndexes || g_state.specialIndexSet != statisticsIndexes))
        return nullptr;
    return FindTopic(poolTopics, category);
}

// A topic in a table isn't enough: its section must exist in the file and have text.
bool HasText(const HelpTopic* topic) { return topic && !FindHelpText(topic->key).empty(); }

void Show(const HelpTopic* topic)
{
    if (topic)
        ShowFunctionHelp(topic->key, topic->title);
}

// Sections begin with "#FUNC_" and their key; "##" ends the file. Read once: grids ask with each of their pictures.
struct HelpSection
{
    std::string key; // in small letters
    std::string text;
};

// A file that can't be read gives no sections, which the callers see as no help. Lines before the
// first section are dropped.
std::vector<HelpSection> ReadSections()
{
    constexpr std::string_view mark = "#FUNC_", utf8Mark = "\xEF\xBB\xBF";
    constexpr size_t longest = 1 << 20;
    std::string file = files::Read(g_strHomePath + "ihelp.dat", longest).value_or("");
    // Only a file with the UTF-8 mark is converted; without it the bytes are taken as they are.
    if (file.starts_with(utf8Mark))
        file = text::FromUtf8(std::string_view(file).substr(utf8Mark.size()));
    std::vector<HelpSection> sections;
    for (std::string_view line : text::Split(file, '\n')) {
        // The carriage return goes here and "\r\n" is added below, so both kinds of line ends come
        // out alike.
        line = text::TrimRight(line, "\r");
        if (line.starts_with("##"))
            break;
        // "#FUNC_ABCol" becomes the key "abcol"; FindHelpText puts its own key in small letters to
        // match.
        if (line.starts_with(mark))
            sections.push_back({ text::Lower(text::Trim(line.substr(mark.size()))), {} });
        else if (!sections.empty())
            sections.back().text += std::string(line) + "\r\n";
    }
    return sections;
}

constexpr int HelpIcon = 814;
const Icons icons { { HelpIcon, "M1 7a6 6 0 1 0 12 0a6 6 0 1 0-12 0z; accent M5 5a2 2 0 1 1 2 2v2M7 11v.1" } };

class CHelpViewerDlg : public CDialog
{
public:
    static constexpr int IDD = 11036;
    // Title and text are copied into strings, so the open dialog doesn't depend on the section
    // cache.
    CHelpViewerDlg(std::string_view title, std::string_view text) : CDialog(IDD), m_title(title), m_text(text) {}

    bool OnInitDialog() override
    {
        CDialog::OnInitDialog();
        SetWindowText(m_title + " 帮助说明");
        SetWindowIcon(*this, HelpIcon);
        if (auto* edit = dynamic_cast<CRichEditCtrl*>(GetDlgItem(TextControl))) {
            edit->SetReadOnly();
            // Detection is switched on before the text is set, so that addresses in it become
            // links.
            edit->SetAutoURLDetect();
            edit->SetWindowText("\r\n" + m_text);
            edit->SetSel(0, 0);
        }
        return true;
    }
    DECLARE_MESSAGE_MAP()

private:
    static constexpr int TextControl = 1996;

    void OnLink(NMHDR* notice, LRESULT*)
    {
        // The notice also comes for other mouse messages, so only the button's release opens a
        // link. Small letters serve the comparison alone: the address is passed on as written,
        // since its path may depend on case.
        const auto& link = *reinterpret_cast<const ENLINK*>(notice);
        const std::string address = text::Lower(link.target);
        if (link.msg == WM_LBUTTONUP && g_shell.open && (address.starts_with("http://") || address.starts_with("https://")))
            g_shell.open(link.target);
    }

    // The system's help may be a page of the main frame, which this dialog would keep out of reach.
    void OnSystemHelp()
    {
        EndDialog(IDCANCEL);
        if (g_shell.sendToFrame)
            g_shell.sendToFrame(WM_COMMAND, CommandHelp, 0);
    }

    std::string m_title, m_text;
};

BEGIN_MESSAGE_MAP(CHelpViewerDlg, CDialog)
    ON_NOTIFY(EN_LINK, TextControl, OnLink)
    ON_BN_CLICKED(CommandHelp, OnSystemHelp)
END_MESSAGE_MAP()

} // namespace

std::string_view FindHelpText(std::string_view key)
{
    static std::string home;
    static std::vector<HelpSection> sections;
    // The path is noted before reading, so a missing file isn't tried again at each call. Changes
    // to the file show only after the path changes, and that reload invalidates views returned
    // earlier.
    if (home != g_strHomePath) {
        home = g_strHomePath;
        sections = ReadSections();
    }
    const std::string wanted = text::Lower(key);
    // The wanted key need only be the beginning of a section's key, and the first match in file
    // order wins: "zj" would find whichever of "zjpower" and "zjflow" stands first.
    const auto found =
        std::find_if(sections.begin(), sections.end(), [&wanted](const HelpSection& section) { return section.key.starts_with(wanted); });
    return found == sections.end() ? std::string_view() : found->text;
}

// Returns only after the user has closed the dialog.
bool ShowFunctionHelp(std::string_view key, std::string_view title)
{
    const std::string_view text = FindHelpText(key);
    if (text.empty())
        return false;
    CHelpViewerDlg(title, text).DoModal();
    return true;
}

bool CanShowColumnHelp(int columnSet, int kind) { return HasText(TopicOfColumns(columnSet, kind)); }
void ShowColumnHelp(int columnSet, int kind) { Show(TopicOfColumns(columnSet, kind)); }
bool CanShowPoolHelp(int category) { return HasText(TopicOfPool(category)); }
void ShowPoolHelp(int category) { Show(TopicOfPool(category)); }
bool CanShowIntradayHelp(int pane) { return HasText(FindTopic(paneTopics, pane)); }
void ShowIntradayHelp(int pane) { Show(FindTopic(paneTopics, pane)); }
