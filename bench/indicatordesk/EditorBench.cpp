// From a key in the manager's editor to its picture, in the middle of a long script.

#include "bench/Compare.h"
#include "indicatordesk/IndicatorDesk.h"
#include "modules/reportkit/ScriptIndicators.h"
#include "platform/base/Text.h"
#include "platform/ui/Robot.h"
#include "tests/TemporaryFolder.h"

int main()
{
    constexpr int lines = 5000;
    // 16 ms in nanoseconds, about one picture at 60 a second.
    constexpr double frame = 16e6;
    const CTemporaryFolder folder;
    CScriptIndicators container(folder / "scripts", { { "行情", "现价", DeskIndex::QuoteRecord, 20 } });
    CIndicatorDesk manager(container);
    CRobot robot;
    bench::CReport report;
    // DoModal blocks until the dialog ends, so the work is handed over beforehand and runs inside
    // its loop.
    robot.Later([&] {
        std::string script;
        for (int line = 0; line < lines; ++line)
            script += text::Format("a%d = {现价_1} * %d # 一行\n", line, line);
        auto& editor = *static_cast<CScintillaWnd*>(manager.GetDlgItem(CIndicatorDesk::Editor));
        editor.SetText(script);
        editor.GotoLine(lines / 2);
        bool isTyped = false;
        // Typing and deleting take turns, so the script is back to its old text after every second
        // run.
        report.Below("a key in a script of 5,000 lines", frame, [&] {
            if ((isTyped = !isTyped))
                robot.Type("x");
            else
                robot.Key(VK_BACK);
            // Within the measured part, so that the handling of the key counts and not just its
            // sending.
            robot.Rest();
        });
        // Without this DoModal would not return and the report would never be given.
        manager.EndDialog(IDCANCEL);
    });
    manager.DoModal();
    return report.Result();
}
