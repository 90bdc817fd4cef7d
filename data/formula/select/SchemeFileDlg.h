#pragma once

// Lists of conditions that the user keeps as files in his folder.

#include "platform/ui/Dialog.h"

#include <optional>

enum SchemeKind { ConditionSchemes, CustomSchemes, CombinedSchemes }; // .cos, .cus, .czs

class CSchemeFileDlg : public CDialog
{
public:
    static constexpr int IDD = 301;
    explicit CSchemeFileDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    SchemeKind m_nFileKind = ConditionSchemes;
    std::string m_strFileName; // after IDOK; without its folder

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override;
    DECLARE_MESSAGE_MAP()

private:
    void FillList(int chosen);
    void OnDelete();

    CListBox m_list;
};

// Each tells the user what goes wrong. The reader answers false for a damaged file, and has changed nothing then.
bool LoadChosenScheme(CWnd* owner, SchemeKind kind, const std::function<bool(std::string_view bytes)>& read);
std::string GetFreeSchemeName(SchemeKind kind, const std::string& beginning);                     // "my3" where there are "my1" and "my2"
std::string AskSchemeName(CWnd* owner, std::string_view caption, std::string_view proposal = {}); // empty: cancelled
bool SaveScheme(CWnd* owner, SchemeKind kind, std::string_view name, std::string_view bytes);

// Hands over every scheme of the kind and keeps what the function makes of it; nothing: the file stays as it is.
void ChangeSchemes(SchemeKind kind, const std::function<std::optional<std::string>(std::string_view bytes)>& change);
