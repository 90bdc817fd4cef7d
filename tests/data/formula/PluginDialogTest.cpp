/*
 * Runs the plugin dialog with a sample library, with files that are no proper plugins, and calls
 * the sample directly through its exports. What the sample finds is compared with Reckon, a plain
 * calculation of the same rule over the same bars. Libraries have to lie in the plugin folder
 * before Open, or the dialog must be told to refresh its list.
 */
#include "data/formula/select/PluginSelectDlg.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Files.h"
#include "platform/base/Modules.h"
#include "tests/data/formula/ToolDialogs.h"

#include <cstring>

namespace
{

using Dlg = CPluginSelectDlg;

// No text ends, 30,583 parameters, and nothing to compute with.
void DescribeWildly(PluginInfo* info) { std::memset(info, 'w', sizeof *info); }
// Stands in for a library of this name. A file called Wild.dll still has to lie in the folder for
// the dialog to come upon it.
const modules::CRegistration wild("Wild.dll", { modules::Export("GetCopyRightInfo", DescribeWildly) });

class PluginDialog : public ToolDialogs
{
protected:
    PluginDialog() { files::CreateFolder(folder); }
    void InstallSample() const
    {
        // The sample is built beside the test program, so it is found from there and not from the
        // working directory.
        const auto built = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "bin/plugin/Breakout.dll";
        ASSERT_TRUE(files::Copy(files::FromNativePath(built), folder + "Breakout.dll"));
    }
    void Open()
    {
        dialog.Create(nullptr);
        dialog.ShowWindow(SW_SHOW);
    }

    // Who closed above the five highs before, on one of these days.
    static IndexList Reckon(int from, int to)
    {
        // With from at 0 only the newest bar counts, otherwise each bar from that date on. The
        // five bars before are a half-open range without the bar itself, and a share with fewer
        // than six bars is no hit. After highs of 10, 11, 10, 12 and 11 a close of 12.1 is a hit,
        // one of 12 is not.
        IndexList hits;
        for (const std::int16_t index : GatherBlockCodes(GetScreeningDomains(), MostCandidates, true)) {
            const auto bars = BarsOf(index, 0, to);
            bool isHit = false;
            for (size_t i = 5; i < bars.size(); ++i) {
                const auto isBelow = [&](const CalcBarRecord& bar) { return bar.high < bars[i].close; };
                const bool counts = from ? bars[i].Date() >= from : i + 1 == bars.size();
                isHit |= counts && std::all_of(&bars[i - 5], &bars[i], isBelow);
            }
            if (isHit)
                hits.push_back(index);
        }
        return hits;
    }

    const std::string folder = g_strHomePath + "plugin\\";
    Dlg dialog { nullptr };
};

TEST_F(PluginDialog, TheSampleFindsWhatAPlainReckoningFinds)
{
    InstallSample();
    Open();
    EXPECT_EQ(Item<CListCtrl>(dialog, Dlg::PluginList).GetItemText(0, 1), "突破前高");
    EXPECT_FALSE(dialog.GetDlgItem(Dlg::FirstEdit + 2)->IsWindowVisible());
    dialog.SetDlgItemText(Dlg::FirstEdit, "3");
    dialog.GetDlgItem(Dlg::FirstEdit)->SetFocus();
    robot.Key(VK_UP);
    // The key takes the 3 to 4 and the upper half of the spin button to 5. The -7 typed below is
    // brought up to 0 by the run, so the sample works with the values that Reckon assumes.
    robot.Click(*dialog.GetDlgItem(Dlg::FirstSpin), { 3, 3 });
    dialog.SetDlgItemText(Dlg::FirstEdit + 1, "-7");
    Press(dialog, Dlg::RunButton);
    EXPECT_EQ(dialog.GetDlgItemText(Dlg::FirstEdit), "5");
    EXPECT_EQ(dialog.GetDlgItemText(Dlg::FirstEdit + 1), "0");
    EXPECT_EQ(GetBlockCodes(ConditionBlock), Reckon(0, 0));

    Press(dialog, Dlg::SpanRadio);
    Item<CDateTimeCtrl>(dialog, Dlg::StartPicker).SetDate(20261112);
    // A Sunday, so the span ends on a day without a bar.
    Item<CDateTimeCtrl>(dialog, Dlg::EndPicker).SetDate(20261115);
    Press(dialog, Dlg::RunButton);
    const IndexList hits = Reckon(20261112, 20261115);
    ASSERT_FALSE(hits.empty());
    EXPECT_EQ(GetBlockCodes(ConditionBlock), hits);

    Pick(dialog, Dlg::PeriodCombo, 1);
    EXPECT_TRUE(dialog.IsDlgButtonChecked(Dlg::AllDataRadio)) << "minutes have no span";
    Pick(dialog, Dlg::PeriodCombo, DaySlot);
    // A run whose library has vanished must leave the earlier hits in the block; only the refresh
    // takes the plugin off the list.
    files::Delete(folder + "Breakout.dll");
    Press(dialog, Dlg::RunButton);
    EXPECT_EQ(GetBlockCodes(ConditionBlock), hits);
    Press(dialog, Dlg::RefreshButton);
    EXPECT_FALSE(dialog.GetDlgItem(Dlg::RunButton)->IsWindowEnabled());
}

TEST_F(PluginDialog, ARiseOfJustTheLeastPercentageCounts)
{
    // Static, because the callback is a plain function pointer and its lambda can capture nothing.
    static float closes[2];
    InstallSample();
    const HMODULE sample = LoadLibrary(folder + "Breakout.dll");
    ASSERT_TRUE(sample);
    GetProcAddressAs<void (*)(ModuleDataCallback)>(sample, "RegisterDataInterface")(
        [](char*, short, short, void* buffer, short count, tag_NTime, tag_NTime, unsigned char, unsigned long) -> long {
            auto* bars = static_cast<CalcBarRecord*>(buffer);
            for (int i = 0; i < std::min<int>(count, 2); ++i)
                bars[i] = { .high = closes[i], .close = closes[i] };
            return 2;
        });
    const auto calcNewest = GetProcAddressAs<PluginCalcNewest>(sample, "InputInfoThenCalc1");
    // From 2.00 to 2.02 is just one percent, though a float cannot hold 2.02 exactly, so a bare
    // comparison could miss it. From 3.01 to 3.04 is 0.997 percent and must not be rounded up to a
    // hit.
    for (const auto& [before, close, isHit] :
        { std::tuple { 2.00f, 2.02f, 1 }, { 3.00f, 3.03f, 1 }, { 3.01f, 3.04f, 0 }, { 5.00f, 5.05f, 1 } }) {
        closes[0] = before, closes[1] = close;
        char code[] = "600000";
        int parameters[MostPluginParameters] = { 1, 1 };
        EXPECT_EQ(calcNewest(code, 1, parameters, 4, 2000, 1, 0), isHit) << before << " " << close;
    }
    FreeLibrary(sample);
}

TEST_F(PluginDialog, FaultyLibrariesDoNoHarm)
{
    files::Replace(folder + "Text.dll", "no library");
    files::Replace(folder + "Wild.dll", "-");
    Open();
    const auto& list = Item<CListCtrl>(dialog, Dlg::PluginList);
    // The text file is left out. The other one is listed, its endless text cut after 30
    // characters, and refused only when it is to run.
    ASSERT_EQ(list.GetItemCount(), 1);
    EXPECT_EQ(list.GetItemText(0, 2), std::string(30, 'w'));
    Press(dialog, Dlg::RunButton);
    EXPECT_EQ(TakeMessage(), "不合法的插件，不能使用!");
}

} // namespace
