#pragma once

// A program that this one has started, and may ask to end.

#include <memory>
#include <string>
#include <string_view>
#include <vector>

class CChildProgram
{
public:
    bool Start(std::string_view path, const std::vector<std::string>& arguments = {}); // as StartProgram does
    bool IsRunning() const;
    void AskToEnd() const; // with all that it has started; nobody waits, and nothing is forced

    struct State;

private:
    std::shared_ptr<State> m_state;
};
