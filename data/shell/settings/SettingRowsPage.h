#pragma once

// A page of the settings sheet that is made from a table: each row names a key of user.ini, whose kind and limits decide
// between check box, choice and field.

#include "data/store/settings/SettingsTable.h"
#include "platform/ui/PropertySheet.h"

#include <span>

struct SettingRow
{
    const char* label;
    const char* key = nullptr;      // null: the row is the heading of a group
    const char* choices = nullptr;  // "a|b|c", for the values from the lowest on
    std::span<const int> values {}; // of the choices, where they don't follow each other; any other counts as the last
    int (*isOffered)() = nullptr;   // where the setting needs a right
};
constexpr SettingRow NextColumn { nullptr };

class CSettingRowsPage : public CPropertyPage
{
public:
    static constexpr int IDD = 570;
    CSettingRowsPage(std::string_view title, std::span<const SettingRow> rows, int templateId = IDD);

    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    bool OnApply() override;

private:
    struct Field
    {
        Setting setting;
        std::vector<int> choices;                           // their values; empty for other controls
        std::variant<int, bool, std::string, double> value; // as the user has it so far
    };

    CRect Place(int left, int top, int width, int height) const; // from dialog units
    template <typename Control>
    Control& AddControl();
    void AddHeading(const char* label, CPoint at, int width);
    void AddField(const SettingRow& row, const Setting& setting, CPoint at, int width);

    std::span<const SettingRow> m_rows;
    std::vector<Field> m_fields;
    std::vector<std::unique_ptr<CWnd>> m_made;
};
