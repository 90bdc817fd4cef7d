#pragma once

// A unit that shows a file or a page of the web, for its instrument where the address asks for one.

#include "data/controls/HoverIconButton.h"
#include "data/info/web/WebBrowser2.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/unit/Unit.h"
#include "data/store/table/InstrumentId.h"

#include <memory>
#include <optional>

constexpr int CommandSetWebUrl = 33155; // of the unit's button, to its page

bool IsLocalPath(std::string_view address); // no address of the web

class CWebPageUnit : public CUnit, public VariantUnit
{
public:
    explicit CWebPageUnit(const UnitCreateBlock* block);

    void SetUrl(std::string_view address) override { SetUrl(address, Origin::Own); }
    void SetUrl(std::string_view address, Origin origin); // shows with the next place or instrument, or by NavigateCurrent
    const std::string& GetUrl() const { return m_address; }
    bool IsCodeDependent() const { return m_isCodeDependent; }
    CWebBrowser2* GetBrowser() const { return m_browser.get(); } // null until the unit has its place

    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    virtual bool NavigateCurrent() { return NavigateAddress(m_address); } // true: a page is on its way
    virtual void RequestPageData() {}
    virtual void OnPageDataReady(WPARAM, LPARAM) {}
    virtual void OnUnitTimer() {}

protected:
    bool NavigateAddress(std::string pattern);
    void MakeWebPage(int kind, int count = 0, const void* records = nullptr); // has the run module write the unit's page
    bool HasLeftItsPage() const;                                              // for a text behind one of its titles
    bool ClearForeignPage(int kind); // empties a page that it wrote for another instrument; false: there was none

private:
    void CreateWindows();
    void ColorButton();
    void Arrange();
    void ShowBrowser();
    void FollowInstrument();
    bool IsInstalledPage() const;
    std::optional<InstrumentId> GetInstrument() const;
    void Paint();

    const bool m_isWritten; // by an outside module
    std::string m_address;
    Origin m_origin = Origin::Own; // of the address
    std::string m_missingFile;     // the name of the one that the address leads to
    bool m_isCodeDependent = false;
    bool m_isCreated = false;
    bool m_isLight = false;
    std::optional<InstrumentId> m_navigated; // whose page shows
    std::optional<InstrumentId> m_written;   // whose page was written last
    CHoverIconButton m_button;
    std::unique_ptr<CWebBrowser2> m_browser;
};

// A page that the run module writes out of quotes, each minute anew while the user looks at it.
class CQuotePageUnit : public CWebPageUnit
{
public:
    using CWebPageUnit::CWebPageUnit;
    void OnUnitTimer() override;

protected:
    bool WritePage(int kind); // and shows it

private:
    int m_writtenAt = 0; // seconds of the day
};

// The ratings of the instrument, or of its industry.
class CWebPageUnit2 : public CQuotePageUnit
{
public:
    explicit CWebPageUnit2(const UnitCreateBlock* block);
    void SetQueryFlag(bool isIndustry) { m_isIndustry = isIndustry; }
    bool NavigateCurrent() override;
    void RequestPageData() override;
    void OnPageDataReady(WPARAM page, LPARAM asker) override;

private:
    int GetPageKind() const;

    bool m_isIndustry = false;
};

// Raised each time the observer's news page has been written anew; the units that show it then load it again.
inline int g_observerPageGeneration = 0;

class CWebPageUnit3 : public CWebPageUnit
{
public:
    using CWebPageUnit::CWebPageUnit;
    bool NavigateCurrent() override { return true; }
    void OnUnitTimer() override;

private:
    int m_generation = g_observerPageGeneration;
};

// The reading of the instrument's day, out of a file that the host sends.
class CWebPageUnit4 : public CQuotePageUnit
{
public:
    using CQuotePageUnit::CQuotePageUnit;
    bool NavigateCurrent() override;
    void RequestPageData() override;
    void OnPageDataReady(WPARAM, LPARAM) override;
};
