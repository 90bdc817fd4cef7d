#pragma once

// What a trading client offers to its add-ins. The order of each object's operations is binding. An object that has Release
// belongs to whoever was handed it; any other lives as long as the one that gave it.

#include "modules/api/XmlDocument.h"
#include "platform/base/Geometry.h"
#include "platform/base/Types.h"

#include <memory>

struct MSG;

namespace addin
{

class IFeature;
class ITcClient;

// The answer to Connect or Submit: wParam is the reply's id, lParam the tag that was given.
constexpr std::uint32_t WM_ADDIN_REPLY = 6024;

struct Releaser
{
    template <typename Object>
    void operator()(Object* object) const
    {
        object->Release();
    }
};
template <typename Object>
using Held = std::unique_ptr<Object, Releaser>;

// ---- Sessions, jobs and replies

class ITcJob
{
public:
    virtual void Release() = 0;
    virtual void SetKind(int kind) = 0;
    virtual void SetFunction(int function) = 0;
    virtual void SetText(int field, const char* text, bool isSecret) = 0;
    virtual void SetInt(int field, int value) = 0;
    virtual WPARAM GetId() = 0;

    // Without a window the reply goes to the run context. A handle from its Register may stand in the window's place.
    virtual void Submit(HWND window, std::uint32_t message, LPARAM tag, int reserved) = 0;
};

class ISource
{
public:
    virtual ITcClient* GetSession() = 0;
    virtual ITcJob* CreateJob(int first, int second) = 0;
    virtual int GetState() = 0;
    virtual const char* GetUserCode() = 0;
};

// A session with the broker.
class ITcClient
{
public:
    virtual void Release() = 0;
    virtual void SetClassification(const char* name) = 0;
    virtual void SetBroker(int id, const char* reserved) = 0;
    virtual void SetBalancing(int isOn) = 0;
    virtual void AddHost(const char* name, const char* address, std::uint16_t port, int weight, int reserved) = 0;
    virtual void SelectHost(int index) = 0;
    virtual void SetHostType(int type) = 0; // of the host added last
    virtual void SetTimeout(int milliseconds) = 0;
    virtual void SetAccount(int kind, const char* account, const char* password, const char* reserved) = 0;
    virtual int GetSessionKind() = 0; // in the low byte
    virtual void Connect(HWND owner, HWND window, std::uint32_t message, LPARAM tag, int reserved) = 0;
    virtual void Close(HWND owner, HWND window, std::uint32_t message, LPARAM tag, int reserved) = 0;
    virtual ITcJob* CreateJob(int first, int second) = 0;
    virtual int GetState() = 0;
    virtual int GetMode() = 0;
    virtual int GetLoginType() = 0;
    virtual void CopyPassword(char* buffer, int size) = 0;
    virtual const char* GetAccountText() = 0;
    virtual const char* GetUserCode() = 0;
    virtual const char* GetUserId() = 0;
    virtual bool HasMarket(int market) = 0;
    virtual IXmlDocument* GetDocument() = 0;
};

class IReply
{
public:
    virtual void Release() = 0;
    virtual int GetFunction() = 0;  // in the low 16 bits
    virtual int GetErrorKind() = 0; // 0: success
    virtual int GetErrorCode() = 0;
    virtual const char* GetErrorText() = 0;
    virtual ISource* GetSource() = 0;
    virtual void Rewind() = 0;
    virtual void FirstRow() = 0; // the next NextRow gives the first
    virtual bool NextRow() = 0;
    virtual void GetReplyField(int field, char* buffer, int size, int reserved) = 0;
};

// The account that is signed in.
class ITcUser
{
public:
    virtual void Release() = 0;
    virtual ITcJob* CreateJob(int first, int second) = 0;
};

class INotification
{
public:
    virtual IReply* TakeReply() = 0;
};

// The host's side of one run of a feature object.
class IRunContext
{
public:
    virtual ISource* OpenChannel(IFeature* feature) = 0;
    virtual HWND Register(IFeature* feature, std::uint32_t message, WPARAM id) = 0;
    virtual void GetJobArguments(int* first, int* second) = 0;
    virtual void Done(IFeature* feature) = 0;
    virtual void ReportError(int code, const char* text) = 0;
    virtual void ReportFailedReply(IReply* reply) = 0;
    virtual ISource* GetSource() = 0;
};

// ---- Controls that the host makes

constexpr char LabelClass[] = "Label";
constexpr char SecureEditClass[] = "SafeEdit";

class IControl
{
public:
    virtual void* GetInterface(int number) = 0; // 0: ILabel or ISecureEdit, by its class
    virtual HWND GetWindow() = 0;
};

class ILabel
{
public:
    virtual void SetText(const char* text) = 0;
    virtual void SetTextColor(COLORREF color) = 0;
};

class ISecureEdit
{
public:
    virtual void SetMaxLength(int length) = 0;
    virtual void GetText(char* buffer, int size) = 0;
    virtual void SetText(const char* text) = 0;
};

// ---- The host and its modules

constexpr char SkinModule[] = "TcSkinUtility";
constexpr char GuiModule[] = "TcGUIUtility";
constexpr char CommModule[] = "TcComm";
constexpr char LoginModule[] = "TcGina";
constexpr char NoteModule[] = "TcNoteUtility";

class ITcGUIUtility
{
public:
    virtual int MessageBox(const char* text, const char* caption, std::uint32_t flags, int reserved, int secondReserved) = 0;
};

class ITcComm
{
public:
    virtual ITcClient* CreateSession(int hostType, int jobKind, int reserved) = 0;
};

// The host object.
class IAddinPort
{
public:
    virtual const char* GetCacheDirectory() = 0;
    virtual const char* GetProfileDirectory() = 0;
    virtual int EncodeText(char* text, int length) = 0; // in place; the new length
    virtual bool PreTranslateForeign(HWND window, MSG* message) = 0;
    virtual bool FilterMessage(HWND window, std::uint32_t message, WPARAM wParam, LPARAM lParam, LRESULT* result) = 0;
    virtual HWND GetMainWindow() = 0;
    virtual void NoteUserActivity() = 0;
    virtual void SetBusy(bool isBusy) = 0;
    virtual bool IsBusy() = 0;
    virtual int GetBrokerId(const char* tag) = 0;
    virtual const char* GetBrokerTag() = 0;
    virtual void* GetModule(const char* name) = 0;
    virtual IControl* CreateControl(
        const char* className, HWND parent, const CRect& rect, int id, std::uint32_t style, const char* text) = 0;
    virtual void DestroyControl(IControl* control) = 0;
    virtual IXmlDocument* GetHostConfig() = 0;
    virtual ITcUser* GetAccount() = 0;
    virtual IReply* GetReply(WPARAM id) = 0;
};

} // namespace addin
