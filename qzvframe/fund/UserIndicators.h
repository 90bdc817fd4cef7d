#pragma once

// The user's own indicators: formulas over system indicators, listed in a settings file, each with a script beside it.

#include "modules/api/ReportKit.h"
#include "qzvframe/common/IniProfile.h"
#include "qzvframe/common/SysIndex.h"

#include <memory>

struct UserDataType
{
    const char* name;
    int valueType;
    CalcType resultType;
    int decimals; // of a number
};

// In the order of their GBK bytes. The file keeps an indicator's type as its place here.
inline constexpr UserDataType UserDataTypes[] = {
    { "浮点", ValueFloating, CalcFloating, 6 },
    { "日期", ValueDate, CalcDate, 0 },
    { "整数", ValueInteger, CalcInteger, 0 },
    { "字符串", ValueText, CalcText, 0 },
};

struct UserIndicator
{
    std::string Name;
    std::string Alias;
    int DataType = 0;
    std::vector<std::string> Refs; // one for each parameter of the script
    std::string CodeFile;          // without folder and extension
    std::string PseudoCode;

    const UserDataType& ResultType() const { return UserDataTypes[DataType]; }
};

// All fund windows share one list. Each change is written at once; when the last window closes, the scripts that no
// indicator needs are deleted.
class UserIndicatorList
{
public:
    static std::shared_ptr<UserIndicatorList> Open(const std::string& path);

    explicit UserIndicatorList(const std::string& path);
    ~UserIndicatorList() { DeleteOrphanScripts(); }

    const std::vector<UserIndicator>& GetAll() const { return m_indicators; }
    const UserIndicator* Find(std::string_view name) const; // good until the next change
    std::string ScriptPath(std::string_view codeFile) const;

    std::string TakeReadFailure(); // why a script that is there could not be read; once

    // False: the file could not be written, and nothing has changed.
    bool Add(const UserIndicator& indicator);
    bool Remove(std::string_view name);

private:
    void LoadUserIndicators();
    const std::vector<UserIndicator>& WithThoseOfOthers();
    bool LoadSection(const CIniProfile::Section& section);
    bool SaveUserIndicators(std::vector<UserIndicator> indicators);
    std::vector<std::string> FindOrphanScripts() const;
    void RescueFormulas() const;
    void DeleteOrphanScripts() const;

    CIniProfile m_profile;
    std::string m_scriptFolder; // as the file names it
    std::vector<UserIndicator> m_indicators;
    std::vector<std::vector<ini::Entry>> m_unreadSections; // they stay in the file, and their scripts on the disk
    std::string m_readFailure;
};
