#pragma once

// Pages about the unit's instrument and about its industry. The host sends their titles, an outside module writes the page.

#include "data/info/web/WebPageUnit.h"

class CGpPageUnit : public CWebPageUnit
{
public:
    enum Mode { DataPage, InformationPage, DirectPage }; // written from the host's titles, by the information client, by nobody

    using CWebPageUnit::CWebPageUnit;
    void SetMode(Mode mode, int infoKind);
    void SetVariant(int infoKind) override { SetMode(infoKind < 0 ? DataPage : InformationPage, std::max(infoKind, 0)); }

    bool NavigateCurrent() override;
    void RequestPageData() override;
    void OnPageDataReady(WPARAM page, LPARAM asker) override;
    void OnUnitTimer() override;

private:
    struct Instrument
    {
        int market;
        std::string code;
    };
    Instrument GetInformedInstrument() const; // an edition may have other codes for what it tells about indexes
    bool NavigateMapped();

    Mode WebPageMode = DataPage;
    int InfoKind = 0;
    int LastNavigate = 0; // seconds of the day
};

class CHyPageUnit : public CWebPageUnit
{
public:
    using CWebPageUnit::CWebPageUnit;

    bool NavigateCurrent() override;
    void RequestPageData() override;
    void OnPageDataReady(WPARAM page, LPARAM asker) override;
    void OnUnitTimer() override;

private:
    int LastNavigate = 0; // seconds of the day
};
