#pragma once

// The look of the launcher: dialogs without a caption that are one picture, with links in place of buttons.

#include "platform/ui/Dialog.h"

#include <map>

enum SkinPicture {
    LauncherIcon = 128,
    LoginGround = 129,
    LoginLink = 132,
    SignUpLink = 133,
    CloseLink = 134,
    FinishSignUpLink = 144,
    PasswordGround = 148,
    ConfirmPasswordLink = 150,
    NewsGround = 164,
    SignUpGround = 167,
    NoPicture = 0,
};

class CSkinDialog : public CDialog
{
public:
    DECLARE_MESSAGE_MAP()

protected:
    CSkinDialog(int templateId, SkinPicture ground);

    bool OnInitDialog() override; // takes the size of the ground, and can be dragged by it

    // A click sends the command. The text stands on the picture; without one it is a plain link.
    void AddLink(int command, CPoint at, SkinPicture picture, std::string_view text);
    void AddCloseLink(CPoint at);
    void PlaceControl(int id, CPoint at, CSize size);
    virtual void DrawOverGround(CDC&) {}

private:
    struct Link
    {
        CButton button;
        SkinPicture picture;
    };

    bool OnEraseBkgnd(CDC* dc);
    void OnDrawItem(int id, DRAWITEMSTRUCT* item);
    LRESULT OnNcHitTest(CPoint) { return HTCAPTION; }

    SkinPicture m_ground;
    std::map<int, Link> m_links;
    CToolTipCtrl m_tips;
};
