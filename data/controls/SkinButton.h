#pragma once

// The terminal's own button: a push button, one with an icon, a tab, or one that stays down. It is drawn in the scheme's
// colours, or from bitmaps when it is given some: a left and a right end and a middle that is stretched, for each look.
//
//     CSkinButton login(1, "登 录", SKINBTN_PUSH);
//     login.Create("", "", WS_CHILD | WS_VISIBLE | WS_TABSTOP, rect, this, 1);
//     ON_MESSAGE(WM_SKINBTN_CLICKED, OnSkinButton)      lParam: the button's id

#include "platform/ui/Controls.h"

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

constexpr unsigned WM_SKINBTN_HOVER = 2024;        // to the button itself: the mouse came
constexpr unsigned WM_SKINBTN_CLICKED = 2025;      // posted to the parent
constexpr unsigned WM_SKINBTN_CHECKED_TICK = 2026; // posted to the parent every 50 ms while a button other than a tab is checked

enum SkinButtonKind { SKINBTN_PUSH, SKINBTN_IMAGE, SKINBTN_TAB, SKINBTN_TOGGLE };
enum SkinButtonLook { SKINBTN_NORMAL, SKINBTN_HOT, SKINBTN_DOWN };
enum SkinFontStyle { SkinBold = 1, SkinItalic = 2, SkinUnderline = 4 };

class CSkinButton;
using SkinDrawCallback = std::function<void(CSkinButton* button, CDC* dc, CRect rect, int look, bool isFocused)>;

// Nine pieces: normal, pressed and hover look, each with its left end, right end and middle. 0 or null: none.
using SkinBitmaps = std::array<std::shared_ptr<CBitmap>, 9>;
SkinBitmaps LoadSkinBitmaps(const int (&ids)[9]);

class CSkinButton : public CWnd
{
public:
    CSkinButton() = default;
    CSkinButton(int id, std::string_view text, int kind, unsigned textFormat = DT_CENTER | DT_VCENTER, bool useRegion = false,
        COLORREF transparent = 0x00FF00);
    void Init(int id, std::string_view text, int kind, unsigned textFormat = DT_CENTER | DT_VCENTER, bool useRegion = false,
        COLORREF transparent = 0x00FF00);

    void LoadBitmaps(const char* const (&names)[9]); // as FindSkinBitmap knows them
    void LoadBitmapsById(const int (&ids)[9]);
    void SetBitmaps(const SkinBitmaps& bitmaps) { m_bitmaps = bitmaps; }
    void SetImage(int iconId, int size = 16); // beside the text of an image button, alone on the others

    void SetText(std::string_view text);
    const std::string& GetText() const { return m_text; }
    void SetTipText(std::string_view text);
    void SetTextColors(COLORREF normal, COLORREF pressed, COLORREF hover);
    void SetFontStyles(int normal, int pressed, int hover);
    void SetFontHeights(int normal, int pressed = -1, int hover = -1); // -1: as the normal one
    void SetTextLayout(int dxNormal, int dyNormal, int dxPressed, int dyPressed, int dxHover, int dyHover);
    void Set3DColors(COLORREF topLeft, COLORREF bottomRight); // its frame while it is down
    void SetDrawCallback(SkinDrawCallback callback) { m_drawCallback = std::move(callback); }

    void SetCheck(bool isChecked);
    bool GetCheck() const { return m_isChecked; }
    int GetState() const; // the look that shows
    int GetId() const { return m_id; }
    void CreateStateFont(CFont* font) const;
    void BuildRegion(CRgn* region) const;
    void Redraw();

    DECLARE_MESSAGE_MAP()

protected:
    int OnCreate(CREATESTRUCT* how);
    void OnSize(unsigned kind, int width, int height);
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnMouseMove(unsigned keys, CPoint at);
    LRESULT OnHover(WPARAM, LPARAM);
    void OnMouseLeave();
    void OnLButtonDown(unsigned keys, CPoint at);
    void OnLButtonDblClk(unsigned keys, CPoint at) { OnLButtonDown(keys, at); }
    void OnLButtonUp(unsigned keys, CPoint at);
    void OnKeyDown(unsigned key, unsigned repeat, unsigned flags);
    void OnKeyUp(unsigned key, unsigned repeat, unsigned flags);
    void OnSetFocus(CWnd* before);
    void OnKillFocus(CWnd* next);
    void OnEnable(bool on);
    void OnTimer(std::uintptr_t id);

    bool m_ticksWhileChecked = true; // WM_SKINBTN_CHECKED_TICK

private:
    enum Order { Normal, Pressed, Hover }; // of colours, fonts and bitmaps
    enum Piece { LeftEnd, RightEnd, Middle };
    static constexpr size_t Looks = 3, Pieces = 3;
    Order LookOrder() const;
    CBitmap* GetPiece(Order look, Piece piece) const { return m_bitmaps[look * Pieces + piece].get(); }
    bool HasBitmaps() const;
    void SetLook(int look);
    void Click();
    bool IsInside(CPoint at) const;
    COLORREF GetTextColor(Order look) const;

    void PaintPieces(CDC* dc, const CRect& rect) const;
    void PaintFace(CDC* dc, const CRect& rect) const;
    void PaintIcon(CDC* dc, const CRect& rect) const;
    CRect GetTextRect(const CRect& rect) const;

    int m_id = 0;
    int m_kind = SKINBTN_PUSH;
    int m_look = SKINBTN_NORMAL;
    std::string m_text;
    std::string m_tipText;
    unsigned m_textFormat = DT_CENTER | DT_VCENTER;
    bool m_useRegion = false;
    COLORREF m_transparent = 0x00FF00;
    bool m_isChecked = false;
    bool m_isCaptured = false;
    bool m_isInside = false;
    bool m_isFocused = false;

    SkinBitmaps m_bitmaps;
    int m_icon = 0;
    int m_iconSize = 16;
    bool m_hasTextColors = false; // else the scheme's
    COLORREF m_textColors[Looks] = {};
    int m_fontStyles[Looks] = {};
    int m_fontHeights[Looks] = { 12, 12, 12 };
    CPoint m_textOffsets[Looks];
    std::optional<std::array<COLORREF, 2>> m_frameColors; // none: a toggle of bitmaps looks pushed in, others have no frame
    SkinDrawCallback m_drawCallback;
    CToolTipCtrl m_tip;
};

// The outline of a tab of the terminal's own, slanting at both ends by so many pixels.
constexpr int TabSlant = 8;
std::array<CPoint, 6> GetTabShape(const CRect& rect);
