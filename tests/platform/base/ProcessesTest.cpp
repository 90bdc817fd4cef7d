/*
 * Starts a shell through a link with a name of its own, finds it in the process list by that name
 * and checks which requests to end it are carried out.
 */
#include "platform/base/Processes.h"
#include "platform/base/Programs.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <unistd.h>

namespace
{

std::optional<ProcessEntry> FindProcess(const std::string& fileName)
{
    for (const ProcessEntry& process : ListProcesses())
        if (process.fileName == fileName)
            return process;
    return std::nullopt;
}

void WaitUntil(const std::function<bool()>& isTrue)
{
    while (!isTrue())
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
}

TEST(Processes, AreFoundByTheirFileNameAndEndedEvenAgainstTheirWill)
{
    const CTemporaryFolder folder;
    const std::string name = "行情 with a long name." + std::to_string(getpid());
    std::filesystem::create_symlink("/bin/sh", files::NativePath(folder / name));
    // The trap is set before ready is made, so once that file exists a plain TERM no longer ends
    // the shell.
    ASSERT_TRUE(StartProgram(folder / name, { "-c", "trap '' TERM; : > ready; while [ -e ready ]; do sleep 0.05; done" }));
    WaitUntil([&] { return files::Exists(folder / "ready"); });
    const std::optional<ProcessEntry> process = FindProcess(name);
    ASSERT_TRUE(process);

    // The right id with another name must end nothing, as ids are given out again.
    EXPECT_FALSE(TerminateProcess({ process->id, "another" }));
    EXPECT_FALSE(TerminateProcess({ 0, "" }));
    EXPECT_TRUE(FindProcess(name));

    EXPECT_TRUE(TerminateProcess(*process, std::chrono::milliseconds(50)));
    WaitUntil([&] { return !FindProcess(name); });
    EXPECT_FALSE(TerminateProcess(*process));
}

} // namespace
