#pragma once

// Dialogs that every program has: files, folders, colours, fonts, printing. The current folder stays what it was.

#include "platform/ui/Dialog.h"

enum FileDialogFlag : unsigned { OFN_OVERWRITEPROMPT = 2, OFN_HIDEREADONLY = 4, OFN_FILEMUSTEXIST = 0x1000 };

class CFileDialog
{
public:
    // filter: "文本文件(*.txt)|*.txt|所有文件(*.*)|*.*||"
    CFileDialog(bool open, std::string_view defaultExtension = {}, std::string_view fileName = {},
        unsigned flags = OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, std::string_view filter = {}, CWnd* parent = nullptr);

    void SetTitle(std::string_view title) { m_title = title; }
    int DoModal(); // IDOK or IDCANCEL

    const std::string& GetPathName() const { return m_name; } // with the default extension when none was typed
    int GetFilterIndex() const { return m_filterIndex; }      // from 1

private:
    bool m_open;
    std::string m_extension, m_name, m_title, m_filter;
    unsigned m_flags;
    CWnd* m_parent;
    int m_filterIndex = 1;
};

// Empty when cancelled.
std::string BrowseForFolder(CWnd* parent, std::string_view title, std::string_view start = {});

class CColorDialog
{
public:
    explicit CColorDialog(COLORREF color = 0, unsigned flags = 0, CWnd* parent = nullptr) : m_color(color), m_parent(parent)
    {
        (void)flags;
    }
    int DoModal();
    COLORREF GetColor() const { return m_color; }

private:
    COLORREF m_color;
    CWnd* m_parent;
};

class CFontDialog
{
public:
    explicit CFontDialog(const LOGFONT* font = nullptr, CWnd* parent = nullptr) : m_font(font ? *font : LOGFONT()), m_parent(parent) {}
    int DoModal();
    const LOGFONT& GetCurrentFont() const { return m_font; }

private:
    LOGFONT m_font;
    CWnd* m_parent;
};

// ---- Printing: each page is a picture that a context draws

struct PrintSettings
{
    std::string printer; // empty: into a PDF file
    std::string pdfPath;
    bool isLandscape = false;
    int copies = 1;
    int firstPage = 1; // from 1
    int lastPage = 0;  // 0: to the end
};

class CPrintDialog
{
public:
    explicit CPrintDialog(const PrintSettings& start = {}, CWnd* parent = nullptr) : m_settings(start), m_parent(parent) {}
    int DoModal(); // also asks for the file's name
    const PrintSettings& GetSettings() const { return m_settings; }

private:
    PrintSettings m_settings;
    CWnd* m_parent;
};

class CPrintJob
{
public:
    CPrintJob();
    ~CPrintJob(); // ends it

    bool Start(const PrintSettings& settings, std::string_view title); // false: no such printer
    CSize GetPageSize() const;                                         // room on the paper, 96 pixels an inch
    CDC* StartPage();                                                  // white
    void EndPage();
    bool End(); // false: the file can't be written; an older one of its name is still there

private:
    struct Job;
    std::unique_ptr<Job> m_job;
};
