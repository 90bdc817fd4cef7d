#pragma once

// IndicatorDesk.dll, in which the user writes indicators as scripts. Its caller owns, compiles and evaluates them.

#include <string>
#include <vector>

// In the page of an indicator desk: its table, and the button that opens the manager.
constexpr int DeskTable = 3, DeskManageButton = 4;
constexpr int DeskFreshQuotes = 15045; // for its Command: all rows get the quotes of the moment

struct IndexBase
{
    enum Kind { System = 0, User = 1, Quote = 2 }; // a record of any other kind is not shown
    enum DataType { Integer = 0, Floating = 1, Date = 2, Text = 3, Unknown = 4 };

    virtual ~IndexBase() = default;
    int kind = System;
    int dataType = Floating;
    std::string description;
    std::string name;
};

struct SysIndex : IndexBase
{
    std::string group; // folders, with backslashes between them
};

struct UsrIndex : IndexBase
{
    std::string scriptName; // of the file, without ".py", and of the function in it
    std::string group;
};

struct HqIndex : IndexBase
{};

// The operations that answer a number answer 0, and a text for the user, when they fail.
class IndicatorContainer
{
public:
    virtual ~IndicatorContainer() = default;
    virtual IndexBase* Find(const std::string& name) = 0;
    virtual int Delete(const std::string& name, std::string& error) = 0;
    virtual int Compile(const std::vector<std::string>& references, const std::string& scriptName, std::string& error) = 0;
    virtual int Save(const std::string& name, const std::string& description, int dataType, const std::vector<std::string>& references,
        const std::string& scriptName, std::string& error) = 0;
    virtual std::string GetScriptFolder() = 0; // without a backslash at its end; scripts that no record names are deleted there
    virtual void GetAll(std::vector<IndexBase*>& records) = 0;
};

// Modal. Answers what the last save answered, but 0 after 退出.
extern "C" int ShowIndicatorDesk(IndicatorContainer* container);

// Appends the references of a user indicator, such as "{现价_1}", in the order of its function's parameters. 0 without a formula.
extern "C" int GetIdxNameMapping(IndicatorContainer* container, const std::string* name, std::vector<std::string>* mapping);
