// From the press to a usable terminal, against a host on this machine with its whole market.

#include "bench/Compare.h"
#include "tests/data/login/LoginSession.h"

namespace
{

// Times a whole sign-in, from the dialog to IDOK, with the cached tables deleted first and with
// them left in place, and compares the check of those tables with a sign-in. One session serves
// all three. CheckTables needs the files of an earlier sign-in, so the order of the cases matters.
void SignIn()
{
    CLoginDlg dialog;
    dialog.signsInAtOnce = true;
    if (dialog.DoModal() != IDOK)
        std::abort();
}

void ForgetTables()
{
    for (const char* name : { "szex.tnf", "shex.tnf", "base.map", "gbbq.map", "base.dbf", "gbbq" })
        files::Delete(g_strUserPath + "hq_cache\\" + name);
}

void CheckTables(CLoginSession& session)
{
    // Read in the first call and kept, so later calls time the check and not this reading.
    static const ServerInfo stamps = [] {
        CFile file(g_strUserPath + "hq_cache\\szex.tnf", CFile::modeRead);
        TnfHeader header {};
        file.ReadRecord(header);
        return ServerInfo { true, { header.tradingDate, header.tradingDate }, { header.listStamp, header.listStamp } };
    }();
    CTableRefresh tables;
    tables.SetHost("127.0.0.1", session.host.MainPort());
    tables.SetStamps(stamps);
    // The stamps come from the cached file itself, so a table that counts as outdated here is an
    // error.
    if (tables.AreTablesOutdated())
        std::abort();
}

} // namespace

int main()
{
    constexpr double unchangedLimit = 50e6, allLimit = 2e9, checkShare = 0.1;
    CLoginSession session(HostSettings {});
    return bench::CReport()
        .Below("sign in, all tables to fetch", allLimit,
            [] {
                ForgetTables();
                SignIn();
            })
        .Below("sign in, tables unchanged", unchangedLimit, SignIn)
        .Compare(
            "look whether the tables are whole", checkShare, [&] { CheckTables(session); }, SignIn)
        .Result();
}
