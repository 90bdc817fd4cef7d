#pragma once

// The installation that ctest makes of this build before these tests, and what it takes to run its programs.

#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <functional>
#include <vector>

namespace fs = std::filesystem;

fs::path BuiltFolder();     // where the tools lie, which are not installed
fs::path InstalledFolder(); // all tests share it and leave it as it is

std::string Quoted(const fs::path& path);
std::string Tool(const char* name);
std::string Shell(const std::string& command); // what it prints
bool WaitUntil(const std::function<bool()>& isTrue);
int FindFreePort();

// A copy of the installation for one test, and a virtual screen.
class InstalledPrograms : public testing::Test
{
protected:
    void SetUp() override;
    void TearDown() override;

    void StartHelper(const std::string& command); // it ends with the test
    std::string Environment() const;              // to stand before a program's command

    const CTemporaryFolder place;
    const fs::path prefix = place.Native() / "prefix", installed = prefix / "lib/terminal", home = place.Native() / "home";
    const std::string folder = files::FromNativePath(installed) + "\\";
    std::string screen;

private:
    std::vector<pid_t> m_helpers;
};
