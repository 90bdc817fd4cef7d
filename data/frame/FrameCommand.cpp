/*
 * Looks up the main frame's registered commands by number, and runs them or sets their menu state.
 * The constructor for one id makes a range of it, so that single commands and ranges share the
 * same search.
 */
#include "data/frame/FrameCommand.h"

FrameCommand::FrameCommand(int id, std::function<void(CWnd&)> action, Update updater, IsOffered offered)
    : FrameCommand(
        { id, id }, [action = std::move(action)](CWnd& frame, int) { action(frame); }, std::move(updater), std::move(offered))
{}

FrameCommand::FrameCommand(Range range, std::function<void(CWnd&, int)> action, Update updater, IsOffered offered)
    : ids(range), run(std::move(action)), update(std::move(updater)), isOffered(std::move(offered))
{}

const FrameCommand* FrameCommand::Find(int id)
{
    return FindIf([id](const FrameCommand& command) { return id >= command.ids.first && id <= command.ids.last; });
}

bool FrameCommand::Offers(int id)
{
    const FrameCommand* command = Find(id);
    return command && (!command->isOffered || command->isOffered());
}

bool FrameCommand::Route(CWnd& frame, int id, CCmdUI* state)
{
    const FrameCommand* command = Find(id);
    // isOffered counts only when a state is asked for; without one, the command runs unasked.
    if (!command || (state && !Offers(id)))
        return false;
    if (!state) {
        command->run(frame, id);
        return true;
    }
    // Enabling comes first, so that the updater can still grey the command.
    state->Enable(true);
    if (command->update)
        command->update(*state);
    return true;
}
