#pragma once

// The parameters of one formula: its description, with an edit in the place of each mark. What is typed belongs to the form: the holder
// computes with it, and the user's own values stay as they are until he confirms others for his charts (KeepParameterValues).
//
//     m_form.CreateOver(*this, Placeholder);
//     m_form.SetIndex(ConditionFormula, number, DaySlot);

#include "data/formula/indicators/FormulaRun.h"
#include "platform/ui/Form.h"
#include "platform/ui/Gdi.h"

enum ParameterFormMessage : std::uint32_t {
    WM_INDEXPARAM_CHANGED = 1139, // to the owner: the user has changed a value; to a chart: draw with the values of the engine
    WM_INDEXPARAM_RESET = 1140,   // to the form: back to the values that it was given
};

// A description broken into rows of so many bytes, with blanks where the edits go.
struct FormLayout
{
    struct Place
    {
        int row;
        int column;
        bool operator==(const Place&) const = default;
    };
    std::vector<std::string> rows;
    std::vector<Place> places; // by parameter
};
FormLayout LayOutForm(std::string_view description, int columns, int editColumns);

void FillPeriodCombo(CComboBox& combo, int slot = DaySlot); // its rows are the slots

class CDescFormDlg : public CFormView
{
public:
    static constexpr int IDD = 500;
    static constexpr int ChildId = 0x5800;
    CDescFormDlg();

    // Inside a frame or group box of the holder, whose title stays free.
    bool CreateOver(CWnd& holder, int placeholder, CWnd* owner = nullptr);
    void SetPlacement(int left, int top, int right, int bottom, CWnd* owner);

    // Shows the given values, or else the user's own. Those outside their limits become the defaults.
    void SetIndex(int kind, int number, int slot, bool clear = false, bool useValues = false, const float* values = nullptr);
    void HideParamControls();
    void GetParams(float* values); // 16 of them
    const ParameterValues& GetValues() const { return m_values; }

    bool PreTranslateMessage(MSG* message) override;
    void OnOK() override;
    void OnCancel() override;
    DECLARE_MESSAGE_MAP()

private:
    int GetParameterCount() const { return m_formula ? m_formula->parameterCount : 0; }
    int GetRowHeight() const;
    void PlaceControls();
    void ShowValue(int parameter);
    bool SetValue(int parameter, float value); // true when it was another
    void TellOwner() const;

    void OnPaint();
    void OnParamChanged(int id);
    void OnParamLeft(int id);
    void OnDeltaPos(int id, NMHDR* notice, LRESULT* answer);
    LRESULT OnReset(WPARAM, LPARAM);

    CFont m_font;
    HWND m_owner = 0;
    const tag_INDEXINFO* m_formula = nullptr;
    int m_slot = DaySlot;
    ParameterValues m_values {};
    ParameterValues m_savedValues {};
    FormLayout m_layout;
    CSize m_cell;
    bool m_isShowingValue = false; // an edit shows two decimals, and must not round the value
};
