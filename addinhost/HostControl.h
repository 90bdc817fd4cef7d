#pragma once

// A control that the host makes, in the place of an item of a dialog's template.

#include "addinhost/SecretText.h"
#include "modules/api/AddinHosting.h"

class CWnd;

class CHostControl
{
public:
    explicit CHostControl(const char* className) : m_className(className) {}
    CHostControl(const CHostControl&) = delete;
    ~CHostControl() { Destroy(); }

    // Once; later calls do nothing. The item stays where it is empty or the host makes no control.
    void Replace(addin::IAddinPort& host, CWnd& dialog, int id);

protected:
    CWnd* GetWnd() const; // the host's, or the item that stayed

    void* m_interface = nullptr;

private:
    void Destroy();

    const char* m_className;
    addin::IAddinPort* m_host = nullptr;
    addin::IControl* m_control = nullptr;
    HWND m_window = 0;
};

class CHostLabel : public CHostControl
{
public:
    CHostLabel() : CHostControl(addin::LabelClass) {}

    void SetText(const char* text);
    void SetTextColor(COLORREF color);

private:
    addin::ILabel* GetLabel() const { return static_cast<addin::ILabel*>(m_interface); }
};

using CTypedPassword = CSecretText<1024>;

class CHostSecureEdit : public CHostControl
{
public:
    CHostSecureEdit() : CHostControl(addin::SecureEditClass) {}

    void SetMaxLength(int length);
    void GetText(CTypedPassword& password);
    void Clear();

private:
    addin::ISecureEdit* GetEdit() const { return static_cast<addin::ISecureEdit*>(m_interface); }
    void CopyItemText(char* buffer, int size);
};
