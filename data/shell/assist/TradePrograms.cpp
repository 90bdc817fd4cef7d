#include "data/shell/assist/TradePrograms.h"

#include "data/frame/FrameCommand.h"
#include "data/ids/FrameCommands.h"
#include "data/login/SavedPasswords.h"
#include "data/pages/PageServices.h"
#include "data/quote/MainConfig.h"
#include "data/shell/TradeCommands.h"
#include "data/store/LifeStep.h"
#include "data/store/NumberText.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/StoreFiles.h"
#include "data/store/settings/MainSettings.h"
#include "platform/base/ChildProgram.h"
#include "platform/base/DesktopPath.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "platform/ui/App.h"

namespace
{

struct TradeProgram
{
    std::string name;
    std::string path;
    bool isEmbedded = false;
};

std::vector<CChildProgram> g_started;

std::string TradeDeskPath() { return g_strHomePath + "TradeDesk.exe"; }
std::string QjProgramPath() { return g_strHomePath + "QJ.exe"; }
std::string HandleText(HWND window) { return text::Format("%llX", static_cast<unsigned long long>(window)); }

std::vector<TradeProgram> ReadConfiguredPrograms()
{
    std::vector<TradeProgram> programs;
    for (std::string number;; number = std::to_string(programs.size())) {
        const std::string path = GetEditionText("EXTERN", "WTPATH" + number, number.empty() ? "*****" : "");
        if (path.empty())
            return programs;
        const std::string name = GetEditionText("EXTERN", "WTNAME" + number);
        programs.push_back({ name.empty() ? "主委托程序" : name, path });
    }
}

std::vector<TradeProgram> ReadAddedPrograms()
{
    constexpr size_t longestName = 49;
    std::vector<TradeProgram> programs { { GetEditionText("AddedWT", "AddedWT_Name", "内嵌交易"), "", true } };
    for (const std::string entry : { "AddedWT1", "AddedWT2" })
        programs.push_back({ GetEditionText("AddedWT", entry + "_Name"), GetEditionText("AddedWT", entry + "_Path") });
    std::erase_if(programs, [](const TradeProgram& program) { return program.name.empty(); });
    for (TradeProgram& program : programs)
        program.name = std::string(text::Cut(program.name, longestName));
    return programs;
}

bool HasChoice() { return ReadAddedPrograms().size() > 1; }

// A path that isn't whole is meant from the install folder, wherever the terminal was started.
bool StartOutside(const std::string& path, const std::vector<std::string>& arguments = {})
{
    CChildProgram program;
    if (path.empty() || !program.Start(files::Exists(g_strHomePath + path) ? g_strHomePath + path : path, arguments))
        return false;
    std::erase_if(g_started, [](const CChildProgram& started) { return !started.IsRunning(); });
    g_started.push_back(program);
    return true;
}

bool StartWithHandle(const std::string& path, HWND window)
{
    std::vector<std::string> arguments { HandleText(window), files::NativePath(g_strHomePath).string(), "-V" };
    if (g_mainConfig.onlySecondPassword)
        arguments.emplace_back("'1'");
    return StartOutside(path, arguments);
}

void TellFailure(const CWnd& frame, const std::string& path) { ShowMessageBox(frame.m_hWnd, "不能运行 " + ShowPath(path), MB_ICONWARNING); }

void ChooseConfiguredProgram(CWnd& frame)
{
    CTradeProgramDlg dialog(&frame);
    if (dialog.DoModal() != IDOK)
        return;
    const std::string path = GetEditionText("EXTERN", "WTPATH" + (dialog.chosen > 0 ? std::to_string(dialog.chosen) : ""));
    if (!StartWithHandle(path, frame.m_hWnd))
        TellFailure(frame, path);
}

bool HasInformationProgram() { return !g_mainConfig.f11RegistryPath.empty(); }

// Its maker has left its place in the per-user store.
void RunInformationProgram(CWnd& frame)
{
    const MainConfig& config = g_mainConfig;
    std::vector<std::string> arguments = SplitArguments(config.f11Parameter);
    arguments.push_back(EncodeFParam(config.userName));
    if (!StartOutside(ReadRegistryText(config.f11RegistryPath, config.f11RegistryValue), arguments))
        ShowMessageBox(frame.m_hWnd, config.f11ErrorText.empty() ? "不能运行 " + config.f11MenuName : config.f11ErrorText, MB_ICONWARNING);
}

void StartAlong()
{
    CWnd& frame = *GetMainWnd();
    if (const std::string& path = g_mainConfig.alongProgram; !path.empty() && !StartOutside(path))
        TellFailure(frame, path);
    const bool startsOutside = g_mainConfig.startsTradeAlong && HasOutsideTradeProgram();
    if (startsOutside)
        RunOutsideTradeProgram(frame);
    const bool windowIsOutside = PrefersOutsideTradeProgram() || !HasTradeClient();
    if (g_mainConfig.opensTradeAlong && !(startsOutside && windowIsOutside))
        PostFrameCommand(CommandTrade);
    if (g_mainConfig.startsInformationAlong && HasInformationProgram())
        RunInformationProgram(frame);
}

void CloseOutsidePrograms()
{
    for (const CChildProgram& program : g_started)
        program.AskToEnd();
    g_started.clear();
}

const LifeStep startsAlong(LifeStep::FrameOpened, 90, StartAlong);
const LifeStep closesPrograms(LifeStep::BeforeExit, 5, CloseOutsidePrograms);
const FrameCommand choosesProgram(
    CommandChooseTradeProgram, [](CWnd& frame) { ShowTradeProgramChoice(&frame, GetTradeProgramChoice()); }, {}, HasChoice);
const FrameCommand runsInformation(CommandInformationProgram, RunInformationProgram, {}, HasInformationProgram);

} // namespace

// ---- Starting

bool StartTradeProgram(HWND window) { return StartWithHandle(GetEditionText("EXTERN", "WTPATH"), window); }
bool StartTradeDesk(HWND window) { return StartOutside(TradeDeskPath(), { "-V" + HandleText(window) }); }

bool HasOutsideTradeProgram()
{
    return PrefersOutsideTradeProgram() || !GetEditionText("EXTERN", "WTPATH").empty() || files::Exists(TradeDeskPath());
}

bool PrefersOutsideTradeProgram()
{
    const int choice = GetTradeProgramChoice();
    return choice >= 0 && !ReadAddedPrograms()[static_cast<size_t>(choice)].isEmbedded;
}

void RunOutsideTradeProgram(CWnd& frame)
{
    const std::string configured = GetEditionText("EXTERN", "WTPATH");
    if (PrefersOutsideTradeProgram()) {
        const TradeProgram added = ReadAddedPrograms()[static_cast<size_t>(GetTradeProgramChoice())];
        if (!StartWithHandle(added.path, frame.m_hWnd))
            TellFailure(frame, added.path.empty() ? added.name : added.path);
    } else if (configured.empty()) {
        if (!StartTradeDesk(frame.m_hWnd))
            TellFailure(frame, TradeDeskPath());
    } else if (ReadConfiguredPrograms().size() > 1) {
        ChooseConfiguredProgram(frame);
    } else if (!StartTradeProgram(frame.m_hWnd)) {
        TellFailure(frame, configured);
    }
}

bool HasQjProgram() { return files::Exists(QjProgramPath()); }

void RunQjProgram(CWnd& frame)
{
    if (!StartOutside(QjProgramPath(), { EncodeAccountParam(g_mainConfig.userName) }))
        TellFailure(frame, QjProgramPath());
}

// ---- The choice

// With a single program in the list there is nothing to choose.
int GetTradeProgramChoice()
{
    const int count = static_cast<int>(ReadAddedPrograms().size());
    const int choice = count == 1 ? 0 : ini::GetInt(UserCommonFile(), "Other", "CurAddedWT", -1);
    return choice >= 0 && choice < count ? choice : -1;
}

void ShowTradeProgramChoice(CWnd* parent, int current)
{
    const std::vector<TradeProgram> programs = ReadAddedPrograms();
    if (programs.empty())
        return;
    do {
        CTradeProgramDlg dialog(parent);
        dialog.mode = CTradeProgramDlg::MustChoose;
        dialog.chosen = current;
        for (const TradeProgram& program : programs)
            dialog.names.push_back(program.name);
        const int answer = dialog.DoModal();
        if (answer == IDOK)
            current = dialog.chosen;
        else if (answer != IDCANCEL || !PumpMessages())
            return; // the program is told to end
    } while (current < 0);
    if (!ini::SetInt(UserCommonFile(), "Other", "CurAddedWT", current))
        ShowMessageBox(0, "设置不能存盘!\n" + files::LastErrorText(), MB_ICONWARNING);
}

void AskForFirstTradeProgram()
{
    if (HasChoice() && GetTradeProgramChoice() < 0)
        ShowTradeProgramChoice(nullptr, -1);
}

BEGIN_MESSAGE_MAP(CTradeProgramDlg, CDialog)
    ON_NOTIFY(NM_DBLCLK, ProgramList, OnDoubleClick)
END_MESSAGE_MAP()

// Programs have no icons of their own on this desktop.
bool CTradeProgramDlg::OnInitDialog()
{
    constexpr int iconSize = 16, programIcon = 580, columnWidth = 280;
    CDialog::OnInitDialog();
    SetWindowText(g_state.productTitle + " 交易程序选择");
    m_list.SubclassDlgItem(ProgramList, this);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    m_images.Create(iconSize, iconSize);
    const int image = m_images.AddIcon(programIcon);
    m_list.SetImageList(&m_images, LVSIL_SMALL);
    m_list.InsertColumn(0, "程序描述", LVCFMT_LEFT, columnWidth);
    if (mode == MustChoose) {
        SetDlgItemText(HintLabel, "必须选择一种交易程序");
    } else {
        for (const TradeProgram& program : ReadConfiguredPrograms())
            names.push_back(" " + program.name);
    }
    for (const std::string& name : names)
        m_list.InsertItem(m_list.GetItemCount(), name, image);
    if (chosen >= 0)
        m_list.SetItemState(chosen, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    return true;
}

void CTradeProgramDlg::OnOK()
{
    if (const int row = m_list.GetNextItem(-1, LVNI_SELECTED); row >= 0)
        chosen = row;
    CDialog::OnOK();
}

void CTradeProgramDlg::OnDoubleClick(NMHDR* notice, LRESULT*)
{
    if (reinterpret_cast<const NMITEMACTIVATE*>(notice)->iItem >= 0)
        OnOK();
}
