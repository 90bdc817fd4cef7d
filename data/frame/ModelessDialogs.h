#pragma once

// The dialogs that stay open beside the pages, one of each class. Each goes with its window, and a new login closes those that may
// know instruments by their old records or numbers.

#include "data/store/LifeStep.h"
#include "platform/ui/Dialog.h"

#include <vector>

// A dialog that derives from this as well stays open, so that a long test that ended in the morning can be read.
struct OutlivesLogin
{
    virtual ~OutlivesLogin() = default;
    virtual bool CanStay() const { return true; }
    virtual void Renumber(const InstrumentHolder::Numbering&) {} // for those that keep numbers of instruments
};

class CModelessDialogs
{
public:
    // The one that is open, else a new one; on the screen in any case. Null when it can't be made.
    template <typename Dialog>
    Dialog* Show(CWnd* frame, int how = SW_SHOW)
    {
        Dialog* dialog = Find<Dialog>();
        if (!dialog) {
            auto made = std::make_unique<Dialog>(frame);
            if (!made->Create(frame))
                return nullptr;
            dialog = made.get();
            Keep(std::move(made));
        }
        dialog->ShowWindow(dialog->IsIconic() ? SW_RESTORE : how);
        return dialog;
    }

    template <typename Dialog>
    Dialog* Find() const
    {
        for (const HWND window : m_windows) {
            if (auto* dialog = dynamic_cast<Dialog*>(CWnd::FromHandle(window)))
                return dialog;
        }
        return nullptr;
    }

    // The number is that of a message, and may be anything: it is compared with the dialogs, never followed.
    void Close(WPARAM object);
    void Block(); // while a login stands, which may take from them what they work with
    void Unblock();
    void LetGoOfInstruments();
    void Renumber(const InstrumentHolder::Numbering& numberOf) const;
    void SendToAll(std::uint32_t message) const;

private:
    void Keep(std::unique_ptr<CDialog> dialog);

    std::vector<HWND> m_windows, m_blocked;
    HWND m_inFront = 0; // when they were blocked
};

inline CModelessDialogs g_modelessDialogs;
