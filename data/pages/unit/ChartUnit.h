#pragma once

// What pages ask of charts and lists beside unit messages. A unit that can do some of it derives from this as well:
//
//     class CFxtUnit : public CUnit, public ChartUnit

#include "data/records/Records.h"
#include "platform/base/Types.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct TemplateRecord;

class ChartUnit
{
public:
    virtual ~ChartUnit() = default;

    // Whether it acts on this message of a menu command. The page enables no command that would do nothing.
    virtual bool TakesCommand(std::uint32_t) const { return false; }
    virtual std::optional<WPARAM> GetChoice(std::uint32_t) const { return {}; } // of such a message: what is in force, for a check mark

    virtual std::vector<const CodeRecord*> GetOverlays() const { return {}; } // they are refreshed with the page's instrument
    virtual bool IsLoading() const { return false; }                          // bars are under way
    virtual int GetPeriod() const { return -1; }                              // of its bars

    // Lines drawn by the user: their commands, and the one whose tool is armed.
    virtual bool CanDrawLines() const { return false; }
    virtual void OnDrawLineCommand(int) {}
    virtual int GetDrawTool() const { return 0; }
    virtual bool AreLinesShown() const { return true; }

    virtual void SetYAxisMode(int) {}  // 0 both sides, 1 right, 2 left, 3 none
    virtual void SetKlineStyle(int) {} // 0 to 2, see ChartStates.h
    virtual void SetPanMode(bool) {}   // the mouse moves the picture
    virtual bool GetPanMode() const { return false; }
    virtual bool HasSignalSeries() const { return false; }

    // The K-line chart's panes, as the files of layouts hold them.
    virtual void ApplyLayoutTemplate(const TemplateRecord&, bool /* withMainIndex */) {}
    virtual void GetLayoutTemplate(TemplateRecord*) const {}
    virtual int SetPaneIndicatorByName(std::string_view, int /* pane */) { return 0; }
    virtual bool ShowsIndicator(int /* number */) const { return false; }
    virtual void SaveChartDefaults() {} // the next chart begins with them

    virtual bool ExportText(std::string_view, int) { return false; } // path and ExportChoice::Format; false: nothing was written
    virtual bool StartTextExport(std::string_view) { return false; } // the file is written once the host has sent all of it
};

// A unit that comes in several kinds, such as lists and pages of the web: it is told which one before its instrument.
class VariantUnit
{
public:
    virtual ~VariantUnit() = default;
    virtual void SetVariant(int) {} // lists: their mode
    virtual int GetLitStock() const { return -1; }
    virtual void SetUrl(std::string_view) {}
};
