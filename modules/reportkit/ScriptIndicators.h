#pragma once

// The indicators that the user writes in the indicator manager, over a desk's figures. Each is a script and a small file
// of the same name with its name, type and description; so a damaged file costs one indicator at most, and never its script.

#include "modules/api/IndicatorDesk.h"
#include "modules/api/ReportKit.h"
#include "modules/reportkit/DeskFigures.h"

#include <list>
#include <map>
#include <memory>

class CScriptIndicators : public IndicatorContainer, public std::enable_shared_from_this<CScriptIndicators>
{
public:
    CScriptIndicators(std::string folder, std::vector<DeskIndex> figures);

    void Manage(CWnd& owner); // shows the manager
    std::vector<DeskIndex> AsColumns();
    std::vector<ScriptValue> Evaluate(const std::string& name, std::span<const FigureSource> instruments);
    std::string TakeStopped(); // a line for each that was stopped since the last time: it shows no values until it may run again
    void LetStoppedRun();

    IndexBase* Find(const std::string& name) override;
    int Delete(const std::string& name, std::string& error) override;
    int Compile(const std::vector<std::string>& references, const std::string& scriptName, std::string& error) override;
    int Save(const std::string& name, const std::string& description, int dataType, const std::vector<std::string>& references,
        const std::string& scriptName, std::string& error) override;
    std::string GetScriptFolder() override { return m_folder; }
    void GetAll(std::vector<IndexBase*>& records) override;

private:
    using Calculator = std::unique_ptr<IIndexCalcParticle, decltype(&DeleteIndexCalcParticle)>;
    struct Script
    {
        Calculator calculator { nullptr, DeleteIndexCalcParticle }; // none when the script is of no use
        std::vector<std::string> parameters;                        // names of indicators
        bool isRunning = false;                                     // true when it is asked for by one that it asks for
    };

    std::string PathOf(const std::string& scriptName, const char* ending) const { return m_folder + "\\" + scriptName + ending; }
    void ReadNewEntries();
    UsrIndex* FindOwn(const std::string& name);
    Script& ScriptOf(const UsrIndex& indicator);
    std::vector<CalcValue> ValuesOf(const std::string& name, std::span<const FigureSource> instruments);

    const std::string m_folder;
    const std::vector<DeskIndex> m_figures;
    std::vector<std::unique_ptr<IndexBase>> m_figureRecords;
    std::list<UsrIndex> m_own;
    std::map<std::string, Script> m_scripts; // by their names
    std::string m_stopped;
};
