#pragma once

// The links' way to the windows. The program's own way sends and posts window messages; a test puts another in its place.

#include "platform/base/Types.h"

#include <atomic>
#include <functional>
#include <memory>

// A worker's call into a window. Cancel, from any thread, releases the worker at once and stops further calls until Reset.
class IWorkerSend
{
public:
    virtual ~IWorkerSend() = default;
    virtual bool Send(HWND window, std::uint32_t message, WPARAM wParam, LPARAM lParam) = 0;
    virtual void Cancel() = 0;
    virtual void Reset() = 0;
};

class ILinkWindows
{
public:
    virtual ~ILinkWindows() = default;
    virtual bool IsWindow(HWND window) = 0;
    virtual LRESULT Send(HWND window, std::uint32_t message, WPARAM wParam, LPARAM lParam) = 0;
    virtual bool Post(HWND window, std::uint32_t message, WPARAM wParam, LPARAM lParam) = 0;
    virtual std::unique_ptr<IWorkerSend> CreateWorkerSend() = 0;
    virtual void RunLater(std::function<void()> work) = 0; // on the user-interface thread
};

ILinkWindows& LinkWindows();
void SetLinkWindows(ILinkWindows* windows); // null: the program's own

// Which windows hear of the links. While a login or connect dialog runs it hears of the connect; the communication
// window, the login dialog at first and then the main frame, gets the replies.
inline std::atomic<HWND> g_hConnectDlg = 0;
inline std::atomic<HWND> g_hCommWnd = 0;
inline std::atomic<HWND> g_hLoginDlg = 0;     // also one that signs in to trade alone, and hears nothing of the links
inline std::atomic<HWND> g_hMainWnd = 0;      // 0 until the main frame exists
inline std::atomic<HWND> g_hDsConnectDlg = 0; // takes the second host's replies while it is open
