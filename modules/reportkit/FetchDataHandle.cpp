// Queries run on a worker; their answers reach the owner on the window thread.

#include "modules/reportkit/Query.h"
#include "modules/reportkit/Sessions.h"
#include "platform/base/Text.h"
#include "platform/ui/Ui.h"

#include <climits>
#include <cmath>
#include <cstring>
#include <thread>

namespace
{

constexpr std::uint32_t WM_QUERY_PROGRESS = WM_USER + 1; // wParam: the query's number; lParam: per cent
constexpr std::uint32_t WM_QUERY_DONE = WM_USER + 2;

// A posted message can't be called back. So the worker posts to this unseen window, and the handle decides there whether
// its owner still wants to hear of the query.
class CMailbox : public CWnd
{
public:
    using Receiver = std::function<void(std::uint32_t message, WPARAM query, LPARAM percent)>;

    explicit CMailbox(Receiver receiver) : m_receiver(std::move(receiver)) {}

    // Only the two query messages go to the receiver; the window's own messages need the default
    // handling.
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_QUERY_PROGRESS && message != WM_QUERY_DONE)
            return CWnd::WindowProc(message, wParam, lParam);
        m_receiver(message, wParam, lParam);
        return 0;
    }

private:
    Receiver m_receiver;
};

class CFetchDataHandle;

class CRequestSession : public IReportRequests
{
public:
    void DropRequests(HWND owner) override;

    // Not owned: a handle enters in its constructor and leaves in its destructor. There is no
    // lock, so handles must be created, deleted and dropped on the same thread.
    std::vector<CFetchDataHandle*> handles;
};

CRequestSession g_requests;

class CFetchDataHandle : public IFetchDataHandle
{
public:
    CFetchDataHandle(HWND owner, unsigned message) : m_owner(owner), m_message(message) { g_requests.handles.push_back(this); }

    ~CFetchDataHandle() override
    {
        std::erase(g_requests.handles, this);
        // Joins the worker while m_coming, which it writes to, still exists.
        CFetchDataHandle::Cancel();
        // The mailbox's receiver is bound to this object, so the window must not outlive it.
        if (CWnd* mailbox = CWnd::FromHandle(m_mailbox))
            mailbox->DestroyWindow();
    }

    HWND Owner() const { return m_owner; }

    void RegisterProgress(HWND window, unsigned message) override
    {
        m_progressWindow = window;
        m_progressMessage = message;
    }

    // The lists stay here and the block only names them: the keys of a few thousand funds are longer than any caller's buffer.
    int PackParams(std::span<const FilterPair> filters, char* buffer, int size) override
    {
        if (filters.empty())
            return 0;
        m_packed.assign(filters.begin(), filters.end());
        // A new number makes blocks from earlier calls stale, which Prepare checks. The return
        // value is the length written, or -1 if the buffer is too small; by then the new filters
        // have already replaced the old ones. Without filters, 0 is returned and the last pack
        // stays.
        ++m_packNumber;
        if (size >= PackedLength)
            std::memcpy(buffer, &m_packNumber, PackedLength);
        return size >= PackedLength ? PackedLength : -1;
    }

    void Send(std::string_view query, const char* block, int length, int) override
    {
        // Waits for the earlier worker, which writes to m_coming as well, and takes a new number
        // for this query.
        Cancel();
        if (!OpenMailbox())
            return;
        // Prepare runs here on the caller's thread, so the worker gets copies of the query and its
        // filters and uses nothing of this object but m_coming. The number travels with each
        // message, so that Receive can tell this query from a cancelled one.
        m_worker =
            std::jthread([this, ask = Prepare(query, block, length), mailbox = m_mailbox, number = m_queryNumber](std::stop_token stop) {
                m_coming = ask([&](int percent) {
                    PostMessage(mailbox, WM_QUERY_PROGRESS, number, percent);
                    // A stop request reaches the running query only here, when it next reports
                    // progress.
                    return !stop.stop_requested();
                });
                PostMessage(mailbox, WM_QUERY_DONE, number);
            });
    }

    bool SendWait(std::string_view query, const char* block, int length, int) override
    {
        // Else a late answer to an earlier Send could replace this one in m_answer. The query then
        // runs on the caller's thread with an empty progress function, and no message is sent.
        Cancel();
        m_answer = Prepare(query, block, length)({});
        return m_answer.failure.empty();
    }

    void Cancel() override
    {
        // The new number makes Receive drop messages that are already queued. Assigning an empty
        // jthread asks the old one to stop and joins it, so this blocks until the query has
        // returned. The last finished answer stays readable.
        ++m_queryNumber;
        m_worker = {};
    }

    const std::string& Failure() const override { return m_answer.failure; }
    int RowCount() const override { return static_cast<int>(m_answer.rows.size()); }

    bool ColumnByName(std::string_view field, int* column) const override
    {
        // An answer may have fewer columns than its table, and in another order. If
        // m_answer.columns is 4, 0, 7 and the field is the table's column 7, the result is 2.
        const auto found = std::ranges::find(m_answer.columns, m_answer.table ? m_answer.table->ColumnOf(field) : -1);
        if (found == m_answer.columns.end())
            return false;
        *column = static_cast<int>(found - m_answer.columns.begin());
        return true;
    }

    bool GetIntCell(int row, int column, int* value) const override
    {
        const std::optional<double> number = NumberIn(Cell(row, column));
        // A cell without a number, or with one beyond INT_MAX in either direction, leaves *value
        // as it was. Halves are rounded away from zero: 2.5 gives 3 and -2.5 gives -3.
        if (!number || std::fabs(*number) > INT_MAX)
            return false;
        *value = static_cast<int>(std::lround(*number));
        return true;
    }

    bool GetDoubleCell(int row, int column, double* value) const override
    {
        const std::optional<double> number = NumberIn(Cell(row, column));
        if (number)
            *value = *number;
        return number.has_value();
    }

    bool GetTextCell(int row, int column, char* buffer, int size) const override
    {
        const std::string_view cell = Cell(row, column);
        if (cell.empty() || size <= 0)
            return false;
        // The text and its terminator set the length if the buffer is larger: three bytes of text
        // in a buffer of 100 make it 4.
        text::SetField(buffer, std::min(static_cast<size_t>(size), cell.size() + 1), cell);
        return true;
    }

private:
    using Question = std::function<QueryAnswer(const CDataEngine::Progress&)>;
    static constexpr int PackedLength = sizeof(std::uint32_t);

    // With its own copy of all that it needs. A block that is not the last one packed must not let the query run unfiltered.
    Question Prepare(std::string_view query, const char* block, int length) const
    {
        // A refusal is a question too, so its reason reaches the owner the same way as an answer.
        // Only the pointer is kept, so why must be a literal.
        const auto failing = [](const char* why) { return [why](const CDataEngine::Progress&) { return QueryAnswer { .failure = why }; }; };
        const T2EEClientSession* session = GetGlobalMainT2EEClientSession();
        if (!session)
            return failing("数据引擎没有启动");
        // Length 0 means no filters. Otherwise the block must carry the number of the latest pack:
        // after packs 1 and 2, a block with 1 is refused. The length is tested before memcmp reads
        // the block.
        if (length != 0 && (length != PackedLength || m_packed.empty() || std::memcmp(block, &m_packNumber, PackedLength) != 0))
            return failing("查询参数不合法");
        return [engine = session->engine, text = std::string(query), filters = length ? m_packed : std::vector<FilterPair>()](
                   const CDataEngine::Progress& progress) { return engine->Ask(text, filters, progress); };
    }

    bool OpenMailbox()
    {
        // One mailbox serves the handle's queries one after another. As a child it is destroyed
        // with the owner's window, and then a new one is tried.
        if (IsWindow(m_mailbox))
            return true;
        CWnd* owner = CWnd::FromHandle(m_owner);
        auto mailbox = std::make_unique<CMailbox>(std::bind_front(&CFetchDataHandle::Receive, this));
        if (!owner || !mailbox->Create("FetchMailbox", {}, WS_CHILD, CRect(), owner, -1))
            return false;
        // Taken before the move, which leaves the pointer empty.
        m_mailbox = mailbox->m_hWnd;
        CWnd::KeepWithWindow(std::move(mailbox));
        return true;
    }

    // The owner may delete the handle when it is told: telling comes last.
    void Receive(std::uint32_t message, WPARAM query, LPARAM percent)
    {
        // A message of a cancelled or replaced query may still have been in the queue.
        if (query != m_queryNumber)
            return;
        if (message == WM_QUERY_PROGRESS) {
            SendMessage(m_progressWindow, m_progressMessage, static_cast<WPARAM>(percent));
            return;
        }
        // The done message is the last thing the worker does, so the wait is short. It must come
        // before the move, while m_coming could still be the worker's.
        m_worker.join();
        m_answer = std::move(m_coming);
        SendMessage(m_owner, m_message);
    }

    // Gives an empty view outside the answer, so the three getters need no range checks of their
    // own.
    std::string_view Cell(int row, int column) const
    {
        if (row < 0 || row >= RowCount() || column < 0 || column >= std::ssize(m_answer.columns))
            return {};
        return m_answer.Cell(static_cast<size_t>(row), static_cast<size_t>(column));
    }

    const HWND m_owner;
    const unsigned m_message;
    HWND m_progressWindow = 0;
    unsigned m_progressMessage = 0;
    HWND m_mailbox = 0;

    std::vector<FilterPair> m_packed;
    std::uint32_t m_packNumber = 0;

    WPARAM m_queryNumber = 0;
    QueryAnswer m_answer;
    QueryAnswer m_coming; // the worker's, until it has been joined
    std::jthread m_worker;
};

void CRequestSession::DropRequests(HWND owner)
{
    // The handles stay in the list and can send again; whoever created them still has to delete
    // them.
    for (CFetchDataHandle* handle : handles) {
        if (handle->Owner() == owner)
            handle->Cancel();
    }
}

} // namespace

IFetchDataHandle* CreateFetchDataHandle(HWND owner, unsigned message) { return new CFetchDataHandle(owner, message); }

void DeleteFetchDataHandle(IFetchDataHandle* handle) { delete handle; }

// Null under the same condition on which Prepare refuses a query.
IReportRequests* GetGlobalMainCwRequestSession() { return GetGlobalMainT2EEClientSession() ? &g_requests : nullptr; }
