#pragma once

#include "platform/ui/Gallery.h"
#include "platform/ui/Ui.h"

// Shows one page.
class CPageWindow : public GalleryPanel
{
public:
    void Show(const GalleryPage& page);

    void OnPaint();
    DECLARE_MESSAGE_MAP()

private:
    const GalleryPage* m_page = nullptr;
};

// The pages by name on the left, the chosen one beside them, the scheme above.
class CGalleryWindow : public CWnd
{
public:
    CGalleryWindow();

    void OnChoose(NMHDR* notice, LRESULT* answer);
    void OnScheme(int id);
    void OnOpen();
    void OnSize(unsigned kind, int width, int height);
    void OnPaint();
    DECLARE_MESSAGE_MAP()

private:
    void ShowChosen();

    CTreeCtrl m_names;
    CButton m_dark, m_light, m_open;
    std::unique_ptr<CPageWindow> m_page;
    const GalleryPage* m_chosen = nullptr;
};

// Pages for what is there anyway: icons, pictures, dialog and menu templates.
void AddTemplatePages();
