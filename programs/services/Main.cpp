// The web services that an installation talks to, for this machine alone; and the commands that sign a version for them.

#include "Patcher/common/Installation.h"
#include "Patcher/common/Signature.h"
#include "platform/base/Base.h"
#include "services/MemberService.h"
#include "services/ReportService.h"
#include "services/UpdateService.h"
#include "services/finance/FinanceHost.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>

namespace
{

constexpr char Usage[] = R"(services FOLDER [options]: the member service, the update service and the report site on the loopback address
  FOLDER                      holds the accounts (members.ini) and the newest version (version/)
  --port N                    where it listens (7780)
  --account NAME:PASSWORD     a member, unless there is one of this name; may be repeated
  --check-code TEXT           what a sign-up must bring
  --finance-port N            a host of financial data listens there too (clients expect 7722, where quotehost is one)
  --tables FOLDER             what it serves, and where the reports' companies have their names: figs/reportdata of a made-up
                              market (the one beside this program)
What goes wrong:
  --closed                    no login and no sign-up
  --delay N                   milliseconds before each answer
  --status N                  every answer is an error page with this status
  --nonsense                  every answer is a strange page with status 200
  --cut                       the link breaks off in the middle of each file
  --signatures wrong|missing
  --finance-fault hangs-up|stalls|cuts-record|too-much|wrong-code

services keys KEYFILE: makes a key pair. The private key goes into the new file; the line for UpDate.ini is printed
services sign KEYFILE VERSION FOLDER: signs the files in the folder and their list, which makes it that version. Updaters take
  nothing that isn't on the list, and no version that isn't newer than their own: 1.10 is newer than 1.9
)";

constexpr int UsualPort = 7780;
constexpr int UsageExitCode = 2;

struct Settings
{
    int port = UsualPort;
    std::vector<std::pair<std::string, std::string>> accounts;
    MemberSettings members;
    ServiceFaults faults;
    CUpdateService::Signatures signatures = CUpdateService::Signatures::Right;
    // 0: no financial data is served.
    int financePort = 0;
    std::string tableFolder; // empty: the one beside this program
    CFinanceHost::Fault financeFault = CFinanceHost::Fault::None;
};

// The first colon divides, so a password may hold more of them: "a:b:c" is the member a with the
// password "b:c". An empty name is refused, an empty password is not.
bool TakeAccount(Settings& settings, std::string_view value)
{
    const size_t colon = value.find(':');
    if (colon == 0 || colon == value.npos)
        return false;
    settings.accounts.emplace_back(value.substr(0, colon), value.substr(colon + 1));
    return true;
}

// Any other word sets Missing too, but the false that goes with it makes the whole command line
// invalid, so the setting is never used.
bool TakeSignatures(Settings& settings, std::string_view value)
{
    settings.signatures = value == "wrong" ? CUpdateService::Signatures::Wrong : CUpdateService::Signatures::Missing;
    return value == "wrong" || value == "missing";
}

bool TakeFinanceFault(Settings& settings, std::string_view value)
{
    using enum CFinanceHost::Fault;
    constexpr std::pair<std::string_view, CFinanceHost::Fault> faults[] = {
        { "hangs-up", HangsUp }, { "stalls", Stalls }, { "cuts-record", CutsRecord }, { "too-much", AnnouncesTooMuch },
        { "wrong-code", WrongCode },
    };
    for (const auto& [name, fault] : faults) {
        if (name == value)
            settings.financeFault = fault;
    }
    return settings.financeFault != None;
}

struct Option
{
    std::string_view name;
    bool hasValue;
    // False refuses the value and with it the command line. An option without a value is handed
    // its own name, which it ignores.
    bool (*apply)(Settings& settings, std::string_view value);
};

// The short ones assign and judge in one expression: a port of 0 is refused, a delay of 0 is
// taken. For the plain switches the assigned true is the answer.
constexpr Option options[] = {
    { "--port", true, [](auto& s, auto v) { return (s.port = text::ToInt(v)) > 0; } },
    { "--account", true, TakeAccount },
    { "--check-code", true, [](auto& s, auto v) { return s.members.checkCode = v, true; } },
    { "--closed", false, [](auto& s, auto) { return s.members.isClosed = true; } },
    { "--delay", true, [](auto& s, auto v) { return (s.faults.delayMilliseconds = text::ToInt(v)) >= 0; } },
    { "--status", true, [](auto& s, auto v) { return (s.faults.errorStatus = text::ToInt(v)) > 0; } },
    { "--nonsense", false, [](auto& s, auto) { return s.faults.talksNonsense = true; } },
    { "--cut", false, [](auto& s, auto) { return s.faults.cutsFiles = true; } },
    { "--signatures", true, TakeSignatures },
    { "--finance-port", true, [](auto& s, auto v) { return (s.financePort = text::ToInt(v)) > 0; } },
    { "--tables", true, [](auto& s, auto v) { return !(s.tableFolder = v).empty(); } },
    { "--finance-fault", true, TakeFinanceFault },
};

bool ReadOptions(const std::vector<std::string>& words, Settings& settings)
{
    // The first word is the folder, so options begin at 1. For an option with a value the ++i in
    // the condition steps onto that value: in "d --port 81" i goes from 1 to 2, and apply gets
    // "81". If the words end there, the option is refused before anything is read.
    for (size_t i = 1; i < words.size(); ++i) {
        const auto option = std::ranges::find(options, words[i], &Option::name);
        if (option == std::end(options) || (option->hasValue && ++i == words.size()) || !option->apply(settings, words[i]))
            return false;
    }
    return !words.empty() && !words.front().starts_with('-');
}

int Fail(const std::string& reason)
{
    std::fprintf(stderr, "services: %s\n", text::ToUtf8(reason).c_str());
    return EXIT_FAILURE;
}

// The public key is printed only after the private one is stored, so no line for UpDate.ini exists
// without its key file.
int MakeKeys(const std::string& keyFile)
{
    const SigningKeys keys = MakeSigningKeys();
    // O_EXCL fails on a file that is there, so an older key is never overwritten. Only the owner
    // may read the new one.
    const int file = open(files::NativePath(keyFile).c_str(), O_WRONLY | O_CREAT | O_EXCL, S_IRUSR | S_IWUSR);
    if (file < 0)
        return Fail("the key file is there already, or can't be made");
    const bool isWritten = write(file, keys.privateKey.data(), keys.privateKey.size()) == std::ssize(keys.privateKey);
    // The close comes first in the condition so that it happens after a failed write too; it can
    // also report a write error that came late. An empty key has to be asked for separately,
    // because writing 0 of 0 bytes counts as written.
    if (close(file) != 0 || !isWritten || keys.privateKey.empty())
        return Fail("can't write the key");
    std::printf("PublicKey=%s\n", keys.publicKey.c_str());
    return EXIT_SUCCESS;
}

int Sign(const std::string& keyFile, const std::string& version, const std::string& folder)
{
    const std::optional<std::string> key = files::Read(keyFile);
    // SignVersion answers with the reason of a failure, and with an empty text on success.
    const std::string failure = key ? SignVersion(folder + "\\", version, *key) : "can't read the key";
    return failure.empty() ? EXIT_SUCCESS : Fail(failure);
}

// The folder must end in a backslash, as main passes it: the names below are appended directly.
// The settings are a copy because the paths in them are completed here.
int Serve(const std::string& folder, Settings settings)
{
    // The main thread alone hears that it should end.
    sigset_t ends;
    sigemptyset(&ends);
    for (const int signal : { SIGINT, SIGTERM, SIGHUP })
        sigaddset(&ends, signal);
    // Has to precede the start of the hosts, whose threads inherit the mask, and sigwait below
    // needs the signals blocked.
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);

    if (!files::CreateFolder(folder))
        return Fail("can't make the folder");
    // Only a folder that was named is checked. The usual one may be absent without stopping the
    // services.
    if (settings.tableFolder.empty())
        settings.tableFolder = GetProgramFolder() + "figs\\reportdata";
    else if (!files::IsFolder(settings.tableFolder))
        return Fail("there is no folder " + settings.tableFolder);
    settings.tableFolder += "\\";
    settings.members.accountsFile = folder + "members.ini";
    // Declared before the services that take it, so it is destroyed after them. Accounts and
    // faults are set before it starts, so that the first request finds them already.
    CServiceHost host;
    CMemberService members(host, settings.members);
    const CUpdateService updates(host, folder + "version\\", settings.signatures);
    const CReportService reports(host, settings.tableFolder);
    for (const auto& [name, password] : settings.accounts)
        members.AddAccount(name, password);
    host.SetFaults(settings.faults);
    if (!host.Start(settings.port))
        return Fail(text::Format("can't listen on port %d", settings.port));
    // Made in any case but started only with a port. A port that can't be had ends the program
    // here, while quotehost merely goes on without financial data.
    CFinanceHost finance(settings.tableFolder);
    finance.SetFault(settings.financeFault);
    if (settings.financePort > 0 && !finance.Start(settings.financePort)) {
        host.Stop();
        return Fail(text::Format("can't listen on port %d", settings.financePort));
    }

    std::printf("services: listening at %s\n", host.GetAddress().c_str());
    // Into a pipe or a file the output is buffered, and whoever waits for this line would not see
    // it before the end.
    std::fflush(stdout);
    int signal;
    // Waits for one of the blocked signals. Which one came makes no difference.
    sigwait(&ends, &signal);
    host.Stop();
    if (settings.financePort > 0)
        std::printf(
            "services: %d requests and %d heartbeats came for financial data\n", finance.CountRequests(), finance.CountHeartbeats());
    return EXIT_SUCCESS;
}

} // namespace

int main(int count, char** arguments)
{
    std::vector<std::string> words;
    for (int i = 1; i < count; ++i)
        words.push_back(text::FromUtf8(arguments[i]));
    // The program's own name is left out, so the first word is a command or the folder.
    const std::string command = words.empty() ? "" : words.front();
    if (command == "keys" && words.size() == 2)
        return MakeKeys(words[1]);
    if (command == "sign" && words.size() == 4)
        return Sign(words[1], words[2], words[3]);
    // A keys or sign with the wrong number of words must not pass for a folder of that name, so it
    // falls through to the usage.
    if (Settings settings; command != "keys" && command != "sign" && ReadOptions(words, settings))
        return Serve(words.front() + "\\", settings);
    std::fputs(Usage, stderr);
    return UsageExitCode;
}
