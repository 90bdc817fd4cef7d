/*
 * Runs another program and talks with it over one socket that serves as its input and output.
 * Start makes the socket and the process, Ask sends a request and waits for a line, and Stop ends
 * both. Sending and receiving share one deadline. An Ask without an answer stops the program, so a
 * late line can't pass for the answer to the next request; Start is needed again then.
 */
#include "platform/base/ChildProcess.h"

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace
{

constexpr size_t LongestAnswer = 256 << 20;
constexpr size_t PieceSize = 64 << 10;

using Deadline = std::chrono::steady_clock::time_point;

bool WaitFor(int socket, short event, Deadline deadline)
{
    for (;;) {
        // Counted anew after each interruption, so signals don't lengthen the wait. Rounded up,
        // because 0.3 ms would otherwise become 0 and end it early.
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline - std::chrono::steady_clock::now()).count();
        pollfd watched { socket, event, 0 };
        const int ready = left > 0 ? poll(&watched, 1, static_cast<int>(left)) : 0;
        if (ready >= 0 || errno != EINTR)
            return ready > 0;
    }
}

bool IsPassing(int error) { return error == EAGAIN || error == EINTR; }

bool SendAll(int socket, std::string_view bytes, Deadline deadline)
{
    while (!bytes.empty() && WaitFor(socket, POLLOUT, deadline)) {
        // Being ready promises room for some bytes, not for all. Without MSG_DONTWAIT a long
        // request could block beyond the deadline.
        const ssize_t sent = send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
        if (sent >= 0)
            bytes.remove_prefix(static_cast<size_t>(sent));
        else if (!IsPassing(errno))
            break;
    }
    return bytes.empty();
}

std::optional<std::string> ReceiveLine(int socket, Deadline deadline)
{
    std::string line;
    char piece[PieceSize];
    while (line.size() < LongestAnswer && WaitFor(socket, POLLIN, deadline)) {
        const ssize_t size = recv(socket, piece, sizeof piece, MSG_DONTWAIT);
        if (size < 0 && IsPassing(errno))
            continue;
        // Zero means that the other end is closed; an unfinished line is dropped.
        if (size <= 0)
            break;
        line.append(piece, static_cast<size_t>(size));
        // The line end is looked for only at the end of what has arrived, so one in the middle of
        // a piece stays part of the answer.
        if (line.back() != '\n')
            continue;
        line.pop_back();
        return line;
    }
    return {};
}

} // namespace

// A socket in place of two pipes: writing to one whose reader has died raises no signal.
bool CChildProcess::Start(std::vector<std::string> arguments)
{
    Stop();
    int ends[2];
    if (arguments.empty() || socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
        return false;

    std::vector<char*> pointers;
    for (std::string& argument : arguments)
        pointers.push_back(argument.data());
    // The list must end with a null pointer. The others point into the arguments, which live until
    // the call is over.
    pointers.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    // The copies made by dup2 don't carry SOCK_CLOEXEC, so the program keeps these two and none of
    // the original ends.
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    pid_t process = 0;
    const bool isStarted = posix_spawnp(&process, pointers[0], &actions, nullptr, pointers.data(), environ) == 0;
    posix_spawn_file_actions_destroy(&actions);

    // While this process held that end too, the program's death would not show as a closed socket
    // in ReceiveLine.
    close(ends[1]);
    m_socket = ends[0];
    m_process = isStarted ? process : 0;
    return isStarted;
}

void CChildProcess::Stop()
{
    if (m_socket >= 0)
        close(m_socket);
    if (m_process > 0) {
        // Killed before the wait, which could otherwise last forever; the wait removes the dead
        // process from the system's table.
        kill(m_process, SIGKILL);
        while (waitpid(m_process, nullptr, 0) < 0 && errno == EINTR)
            continue;
    }
    m_socket = -1;
    m_process = 0;
}

std::optional<std::string> CChildProcess::Ask(std::string_view request, std::chrono::milliseconds patience)
{
    const Deadline deadline = std::chrono::steady_clock::now() + patience;
    std::optional<std::string> answer;
    if (IsRunning() && SendAll(m_socket, request, deadline))
        answer = ReceiveLine(m_socket, deadline);
    if (!answer)
        Stop();
    return answer;
}
