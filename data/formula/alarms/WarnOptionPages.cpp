#include "data/formula/alarms/WarnOptionPages.h"

#include "data/formula/alarms/AlarmEditDlgs.h"
#include "data/store/ShellServices.h"
#include "platform/base/DesktopPath.h"
#include "platform/base/Text.h"
#include "platform/ui/CommonDialogs.h"

namespace
{

enum NoticeControl { OpensListCheck = 1500, SilentRadio, BeepRadio, FileRadio, SoundFileEdit, BrowseButton, ListenButton };
enum RadarControl { FirstKindCheck = 1510, FirstAmountEdit = 1530, SeriesMinutesEdit = 1540, SeriesTradesEdit };
enum ScopeControl {
    AddButton = 25,
    OwnList = 1303,
    PriorityText = 1474,
    DeleteButton = 1756,
    ASharesRadio = 1846,
    OwnListRadio = 1848,
    ClearButton = 33060,
};

// In the order of their controls.
constexpr std::int32_t RadarSettings::*Kinds[] = {
    &RadarSettings::findsRise, &RadarSettings::findsFall, &RadarSettings::findsHugeAmount, &RadarSettings::findsJumps,
    &RadarSettings::findsBigVolume, &RadarSettings::findsSeries, &RadarSettings::findsLongRise, &RadarSettings::findsLongFall,
    &RadarSettings::findsNewHigh, &RadarSettings::findsNewLow, &RadarSettings::findsBigBids, &RadarSettings::findsBigAsks,
    &RadarSettings::findsLimits,
};

constexpr double Percent = 0.01, TenThousand = 10000;
constexpr struct
{
    float RadarSettings::*value;
    double unit;
    double most;
} Amounts[] = {
    { &RadarSettings::riseBand, Percent, 100 },
    { &RadarSettings::fallBand, Percent, 100 },
    { &RadarSettings::hugeAmount, TenThousand, 1000000 },
    { &RadarSettings::jump, Percent, 100 },
    { &RadarSettings::bigVolume, Percent, 100 },
};

} // namespace

// ---- Calling the user

BEGIN_MESSAGE_MAP(CWarnNoticePage, CPropertyPage)
    ON_BN_CLICKED(BrowseButton, OnBrowse)
    ON_BN_CLICKED(ListenButton, OnListen)
END_MESSAGE_MAP()

void CWarnNoticePage::ExchangeNotice(CDataExchange* exchange, int& opensList, int& sound, std::span<char> soundFile)
{
    if (sound != SoundBeep && sound != SoundFile)
        sound = SoundNone;
    DDX_Check(exchange, OpensListCheck, opensList);
    DDX_Radio(exchange, SilentRadio, sound);

    std::string path = ShowPath(text::Field(soundFile.data(), soundFile.size()));
    DDX_Text(exchange, SoundFileEdit, path);
    DDV_MaxChars(exchange, path, static_cast<int>(soundFile.size()) - 1);
    if (exchange->m_bSaveAndValidate)
        text::SetField(soundFile.data(), soundFile.size(), TakePath(path));
    if (auto* edit = dynamic_cast<CEdit*>(GetDlgItem(SoundFileEdit)))
        edit->SetCueBanner("内置提示音");
}

void CWarnNoticePage::OnBrowse()
{
    CFileDialog file(true, "wav", {}, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST, "声音文件(*.wav)|*.wav||", this);
    if (file.DoModal() != IDOK)
        return;
    SetDlgItemText(SoundFileEdit, ShowPath(file.GetPathName()));
    CheckRadioButton(SilentRadio, FileRadio, FileRadio);
}

void CWarnNoticePage::OnListen()
{
    const WarnList list = dynamic_cast<COtherWarnPage*>(this) ? WarnList::Radar : WarnList::Conditions;
    PlayAlarmSound(list, IsDlgButtonChecked(FileRadio) ? SoundFile : SoundBeep, TakePath(GetDlgItemText(SoundFileEdit)));
}

void COtherWarnPage::DoDataExchange(CDataExchange* exchange)
{
    constexpr int mostMinutes = 240, leastTrades = 2, mostTrades = 100;
    for (int i = 0; i < std::ssize(Kinds); ++i)
        DDX_Check(exchange, FirstKindCheck + i, m_radar.*Kinds[i]);
    for (int i = 0; i < std::ssize(Amounts); ++i) {
        float& value = m_radar.*Amounts[i].value;
        double shown = std::round(value / Amounts[i].unit * 1000) / 1000;
        DDX_Text(exchange, FirstAmountEdit + i, shown);
        DDV_MinMaxDouble(exchange, shown, 0, Amounts[i].most);
        value = static_cast<float>(shown * Amounts[i].unit);
    }
    DDX_Text(exchange, SeriesMinutesEdit, m_radar.seriesMinutes);
    DDV_MinMaxInt(exchange, m_radar.seriesMinutes, 1, mostMinutes);
    DDX_Text(exchange, SeriesTradesEdit, m_radar.seriesTrades);
    DDV_MinMaxInt(exchange, m_radar.seriesTrades, leastTrades, mostTrades);
    ExchangeNotice(exchange, m_radar.opensList, m_radar.sound, m_radar.soundFile);
}

void COtherWarn2Page::DoDataExchange(CDataExchange* exchange)
{
    ExchangeNotice(exchange, m_options.opensList, m_options.sound, m_options.soundFile);
}

// ---- The radar's scope

BEGIN_MESSAGE_MAP(CWarnInfoPage, CPropertyPage)
    ON_CONTROL_RANGE(BN_CLICKED, ASharesRadio, OwnListRadio, OnScope)
    ON_BN_CLICKED(AddButton, OnAdd)
    ON_BN_CLICKED(DeleteButton, OnDelete)
    ON_BN_CLICKED(ClearButton, OnClear)
END_MESSAGE_MAP()

void CWarnInfoPage::DoDataExchange(CDataExchange* exchange) { DDX_Radio(exchange, ASharesRadio, m_scope); }

bool CWarnInfoPage::OnInitDialog()
{
    CPropertyPage::OnInitDialog();
    SetDlgItemText(PriorityText,
        "市场雷达优先级:\r\n\r\n 1.连续大量\r\n 2.停板预警\r\n 3.涨幅突破(跌幅跌破)\r\n 4.巨额成交\r\n 5.大量成交\r\n"
        " 6.单笔异涨(单笔异跌)\r\n 7.低开长阳(高开长阴)\r\n 8.出现大买挂盘(大卖挂盘)\r\n 9.创今日新高(创今日新低)\r\n");
    m_list.TakeOver(OwnList, this);
    Fill();
    OnScope(ASharesRadio + m_scope);
    return true;
}

void CWarnInfoPage::Fill()
{
    m_list.SetRedraw(false);
    m_list.DeleteAllItems();
    for (const WarnStockItem& item : m_items) {
        const CodeRecord* code = item.FindRecord();
        m_list.AddRow(CIconListCtrl::InstrumentIcon, { std::string(code ? text::Field(code->name) : text::Field(item.code)) });
    }
    m_list.SetRedraw(true);
}

void CWarnInfoPage::OnScope(int radio)
{
    for (const int control : { OwnList, AddButton, DeleteButton, ClearButton })
        GetDlgItem(control)->EnableWindow(radio == OwnListRadio);
}

void CWarnInfoPage::OnAdd()
{
    if (m_items.size() >= MostWatched) {
        ShowMessageBox(m_hWnd, "添加的品钟数超过限制.");
        return;
    }
    for (const int index : ChooseAlarmInstruments(*this)) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(index);
        const auto isListed = [code](const WarnStockItem& item) { return item.Is(*code); };
        if (m_items.size() < MostWatched && std::ranges::none_of(m_items, isListed))
            m_items.push_back(WarnStockItem::Of(*code));
    }
    Fill();
}

void CWarnInfoPage::OnDelete()
{
    for (int row = m_list.GetItemCount() - 1; row >= 0; --row) {
        if (m_list.GetItemState(row, LVIS_SELECTED))
            m_items.erase(m_items.begin() + row);
    }
    Fill();
}

void CWarnInfoPage::OnClear()
{
    m_items.clear();
    Fill();
}

void CWarnInfoPage::OnOK()
{
    g_alarms.options.radarScope = static_cast<std::uint8_t>(m_scope);
    g_alarms.radarOwnList = m_items;
    const bool hasExtended = g_stockTable->GetCount(ExtendedCount) > 0; // else nothing is known of their instruments
    std::erase_if(g_alarms.radarOwnList,
        [hasExtended](const WarnStockItem& item) { return (hasExtended || item.market <= Shanghai) && !item.FindRecord(); });
}
