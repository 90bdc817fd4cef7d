/*
 * Builds a settings page from a table of rows and carries the values to and fro. OnInitDialog lays
 * out the columns and makes a Field with its control for each setting on offer. DoDataExchange
 * moves values between the controls and these Fields, and OnApply alone writes them to the
 * variables behind the settings. Control ids are not stored: they follow from a Field's place in
 * m_fields, so that order must stay the same once the controls exist.
 */
#include "data/shell/settings/SettingRowsPage.h"

#include "platform/base/Text.h"

#include <algorithm>
#include <numeric>

namespace
{

// The field at index n has the id 2000 + n; AddField and DoDataExchange both count this way.
constexpr int FirstField = 2000;

// Dialog units.
constexpr int pageWidth = 450, margin = 8, columnGap = 12, rowStep = 16, groupGap = 4, rowHeight = 12;
constexpr int numberWidth = 40, choiceWidth = 70, openListHeight = 120;

// These limits hold for every setting of type double; its own low and high are not consulted.
constexpr double leastRate = 0.001, mostRate = 999;

// Values given in the row come first. Otherwise "a|b|c" with a lowest value of 1 gives 1, 2, 3. A
// row without choices or values gives an empty list, which DoDataExchange takes as the sign of a
// number field.
std::vector<int> GetChoiceValues(const SettingRow& row, const Setting& setting)
{
    std::vector<int> values(row.values.begin(), row.values.end());
    if (row.choices && values.empty()) {
        values.resize(text::Split(row.choices, '|').size());
        std::iota(values.begin(), values.end(), setting.low);
    }
    return values;
}

} // namespace

CSettingRowsPage::CSettingRowsPage(std::string_view title, std::span<const SettingRow> rows, int templateId)
    : CPropertyPage(templateId, title), m_rows(rows)
{}

bool CSettingRowsPage::OnInitDialog()
{
    // Each NextColumn has a null label, so two of them make three columns, each (450 - 16 - 24) /
    // 3 = 136 dialog units wide. The second then begins at 8 + 136 + 12 = 156.
    const int columns = 1 + static_cast<int>(std::ranges::count(m_rows, nullptr, &SettingRow::label));
    const int width = (pageWidth - 2 * margin - (columns - 1) * columnGap) / columns;
    CPoint at(margin, margin);
    for (const SettingRow& row : m_rows) {
        if (!row.label) {
            at = CPoint(at.x + width + columnGap, margin);
        } else if (!row.key) {
            // The extra gap parts a heading from the group above it, so the top of a column gets
            // none.
            at.y += at.y > margin ? groupGap : 0;
            AddHeading(row.label, at, width);
            at.y += rowStep;
        } else if (const std::optional<Setting> setting = FindSetting(row.key); setting && (!row.isOffered || row.isOffered())) {
            AddField(row, *setting, at, width);
            at.y += rowStep;
        }
    }
    return CPropertyPage::OnInitDialog();
}

CRect CSettingRowsPage::Place(int left, int top, int width, int height) const
{
    CRect rect(left, top, left + width, top + height);
    MapDialogRect(&rect);
    return rect;
}

template <typename Control>
Control& CSettingRowsPage::AddControl()
{
    // The page owns its controls through m_made. Each has its own allocation, so references to it
    // remain valid when the vector grows.
    return static_cast<Control&>(*m_made.emplace_back(std::make_unique<Control>()));
}

void CSettingRowsPage::AddHeading(const char* label, CPoint at, int width)
{
    constexpr int textHeight = 10;
    AddControl<CStatic>().Create(label, WS_VISIBLE | SS_LEFTNOWORDWRAP, Place(at.x, at.y, width, textHeight), this);
    AddControl<CStatic>().Create("", WS_VISIBLE | SS_ETCHEDHORZ, Place(at.x, at.y + textHeight, width, 1), this);
}

void CSettingRowsPage::AddField(const SettingRow& row, const Setting& setting, CPoint at, int width)
{
    constexpr std::uint32_t reachable = WS_VISIBLE | WS_TABSTOP;
    const int id = FirstField + static_cast<int>(m_fields.size());
    Field& field = m_fields.emplace_back(Field { setting, GetChoiceValues(row, setting) });
    // The pointer's type picks the alternative of value, and with it the kind of control. The
    // value is a copy, so cancelling the sheet leaves the setting untouched.
    std::visit([&field](const auto* value) { field.value = *value; }, setting.value);
    if (std::holds_alternative<bool>(field.value)) {
        AddControl<CButton>().Create(row.label, reachable | BS_AUTOCHECKBOX, Place(at.x, at.y, width, rowHeight), this, id);
        return;
    }

    constexpr int longText = 20;
    const bool isLong = std::holds_alternative<std::string>(field.value) && setting.high > longText;
    // A text of more than 20 characters gets all but 70 units of the column, which are left for
    // the label. A list gets 70 units, and numbers and short texts get 40.
    const int fieldWidth = isLong ? width - choiceWidth : row.choices ? choiceWidth : numberWidth;
    const int left = at.x + width - fieldWidth;
    AddControl<CStatic>().Create(
        row.label, WS_VISIBLE | SS_LEFTNOWORDWRAP | SS_CENTERIMAGE, Place(at.x, at.y, width - fieldWidth, rowHeight), this);
    if (!row.choices) {
        AddControl<CEdit>().Create(reachable | WS_BORDER | ES_AUTOHSCROLL, Place(left, at.y, fieldWidth, rowHeight), this, id);
        return;
    }
    auto& box = AddControl<CComboBox>();
    // For a drop-down list the height includes the opened part, hence more than a row's height.
    box.Create(reachable | WS_VSCROLL | CBS_DROPDOWNLIST, Place(left, at.y, fieldWidth, openListHeight), this, id);
    for (const auto& choice : text::Split(row.choices, '|'))
        box.AddString(choice);
}

void CSettingRowsPage::DoDataExchange(CDataExchange* exchange)
{
    int id = FirstField;
    for (auto& [setting, choices, value] : m_fields) {
        if (bool* flag = std::get_if<bool>(&value)) {
            DDX_Check(exchange, id, *flag);
        } else if (auto* words = std::get_if<std::string>(&value)) {
            DDX_Text(exchange, id, *words);
            DDV_MaxChars(exchange, *words, setting.high);
        } else if (double* rate = std::get_if<double>(&value)) {
            DDX_Text(exchange, id, *rate);
            DDV_MinMaxDouble(exchange, *rate, leastRate, mostRate);
        } else if (int& number = std::get<int>(value); !choices.empty()) {
            // The search stops before the last element, so a number that isn't listed ends up at
            // the last choice: 7 among 25|20|18|16|12|9|8|6|4 gives position 8, the 4. A position
            // below 0 means that nothing is selected, and the number stays.
            int position = static_cast<int>(std::find(choices.begin(), choices.end() - 1, number) - choices.begin());
            DDX_CBIndex(exchange, id, position);
            number = position < 0 ? number : choices[static_cast<size_t>(position)];
        } else {
            DDX_Text(exchange, id, number);
            DDV_MinMaxInt(exchange, number, setting.low, setting.high);
        }
        ++id;
    }
}

bool CSettingRowsPage::OnApply()
{
    for (const Field& field : m_fields)
        std::visit([&field]<typename Value>(Value* kept) { *kept = std::get<Value>(field.value); }, field.setting.value);
    return CPropertyPage::OnApply();
}
