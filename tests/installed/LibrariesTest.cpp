// The installed libraries that serve other programs. QzvFrame and IndicatorDesk are worked in the terminal, Patcher in the updater.

#include "modules/api/CwDataLink.h"
#include "modules/api/GifPlayer.h"
#include "modules/api/SearchBox.h"
#include "services/finance/FinanceHost.h"
#include "tests/addinhost/ScriptedHost.h"
#include "tests/installed/Installed.h"

#include <fstream>

namespace
{

// Loads libraries by their full path in the installation and uses them through their exported
// functions, as another program would. The check after each test also covers libraries that were
// loaded indirectly.
class InstalledLibraries : public testing::Test
{
protected:
    template <typename Entry>
    static Entry Find(const std::string& library, const char* name)
    {
        // The type comes from the declaration in the library's header, so a changed signature
        // there changes the call here too. A name that is not exported has to be caught by the
        // caller's assertion.
        return GetProcAddressAs<Entry>(LoadLibrary(files::FromNativePath(InstalledFolder()) + "\\" + library), name);
    }

    // For a library that the installation lacks, the loader would make do with that of the build.
    void TearDown() override
    {
        // The system lists here each file mapped into this process, so a path inside the build
        // folder gives away a library taken from there.
        std::ifstream loaded("/proc/self/maps");
        for (std::string line; std::getline(loaded, line);)
            ASSERT_EQ(line.find(BuiltFolder().native() + "/"), line.npos) << line;
    }
};

TEST_F(InstalledLibraries, QzvWidgetsFindsANameByItsInitials)
{
    const auto create = Find<decltype(&CreateSearchBox)>("QzvWidgets.dll", "CreateSearchBox");
    const auto destroy = Find<decltype(&DeleteSearchBox)>("QzvWidgets.dll", "DeleteSearchBox");
    ASSERT_TRUE(create && destroy);
    CWnd page;
    page.Create("Page", {}, WS_POPUP | WS_VISIBLE, { 0, 0, 400, 400 }, nullptr, 0);
    // The library's own function serves as deleter, so the box is freed by the code that made it.
    // Being declared after the page, it also goes before its parent window.
    const std::shared_ptr<VSearchBox> box(create(&page, &SearchBoxSize, WM_USER, 0), destroy);
    box->AddItem("净利润");
    // The letters are the initials of the name's syllables, jing li run. The second search uses
    // initials that no added name has.
    EXPECT_TRUE(box->Search("jlr", { 0, 300 }, false));
    EXPECT_FALSE(box->Search("yysr", { 0, 300 }, false));
}

TEST_F(InstalledLibraries, CwDataLinkFetchesATable)
{
    // Collects what the engine reports, with one object for the session and one for the request.
    // Records are appended, so a table may arrive in several pieces. The status is atomic because
    // the test polls it while the engine may be reporting from another thread.
    struct Sink : ICwSessionSink
    {
        void OnRecord(IReply* reply) override { table.append(reply->GetBody(), static_cast<size_t>(reply->GetBodyLength())); }
        void OnStatus(int code) override { status = code; }
        std::string table;
        std::atomic<int> status = -1;
    } ofSession, ofRequest;

    const auto getEngine = Find<decltype(&GetCwDataEnginInstance)>("DAVererav\\CwDataLink.dll", "GetCwDataEnginInstance");
    const auto deleteEngine = Find<decltype(&DelCwDataEnginInstance)>("DAVererav\\CwDataLink.dll", "DelCwDataEnginInstance");
    ASSERT_TRUE(getEngine && deleteEngine);
    const CTemporaryFolder tables;
    files::Replace(tables / "7.txt", "figures");
    CFinanceHost host(tables.Path());
    ASSERT_TRUE(host.Start());
    CwHostRecord address { .host = "127.0.0.1" };
    text::SetField(address.port, std::to_string(host.GetPort()));

    ICwDataEngin* engine = getEngine();
    engine->SetTimeOut(60);
    ICwRequestSession* session = engine->CreateRequestSessionTo(&address, &ofSession);
    engine->Start(1);
    // Expected rather than asserted, here and for the answer: a failed assertion would leave the
    // test at once, with the engine still running and its sinks already destroyed.
    EXPECT_TRUE(WaitUntil([&] { return ofSession.status == CwConnected; }));
    // Three bytes ask for table 7, the file written above. The array has no closing zero, so its
    // size is exactly what must be added to the head for the total length.
    constexpr char body[] = { CFinanceHost::Table, 0, '7' };
    IRequest* request = engine->CreateRequest();
    std::ranges::copy(body, request->GetBody());
    request->GetHead()->totalLength = sizeof(CwRequestHead) + sizeof body;
    session->SendRequest(&ofRequest, request);
    // The request is deleted before its answer has come, so the session must not need it once
    // SendRequest has returned.
    engine->DeleteRequest(request);
    EXPECT_TRUE(WaitUntil([&] { return ofRequest.status == CwAnswered; }));
    engine->Stop();
    deleteEngine();
    EXPECT_EQ(ofRequest.table, "figures");
}

TEST_F(InstalledLibraries, AddinHostAsksTheBrokerForTheRightsOfAnAccount)
{
    // The scripted broker answers this function with a single row that holds the rights in this
    // field. The query at the end must return the same text, which shows that question and answer
    // passed through the library.
    constexpr int rightsFunction = 804, rightsField = 809;
    CScriptedHost host;
    ASSERT_FALSE(host.GetFeatures().empty());
    host.answers[rightsFunction] = { .rows = { { { rightsField, "7,8,9" } } } };
    EXPECT_EQ(host.SignIn(CAddinPort::MakeSession("zhang", "secret")), "");
    EXPECT_EQ(host.QueryConnectionInfo(host.Feature("PellamGN.FN101")), "7,8,9");
}

TEST_F(InstalledLibraries, GifCanvasAsksForTheRoomOfItsPicture)
{
    // Stands in for the window that hosts the control and notes the last rectangle it asked for.
    struct Site : ole::IOleInPlaceSite
    {
        void OnPosRectChange(const CRect& rect) override { position = rect; }
        void InvalidateRect(const CRect&) override {}
        CRect position;
    } site;

    const auto getClassObject = Find<ole::GetClassObject>("GifCanvas.dll", "DllGetClassObject");
    ole::IClassFactory* factory = nullptr;
    ASSERT_TRUE(getClassObject && getClassObject(ole::CLSID_GifPlayer, &factory) == ole::S_OK);
    // One variable receives both interfaces in turn, so each is put into its holder before the
    // next call overwrites it.
    void* found = nullptr;
    ASSERT_EQ(factory->CreateInstance(ole::IOleObject::Id, &found), ole::S_OK);
    const addin::Held<ole::IOleObject> object(static_cast<ole::IOleObject*>(found));
    ASSERT_EQ(object->QueryInterface(ole::IGifPlayer::Id, &found), ole::S_OK);
    const addin::Held<ole::IGifPlayer> player(static_cast<ole::IGifPlayer*>(found));

    // The control starts with an empty rectangle, so the 100 by 32 expected below can only come
    // from the picture. It needs its site before loading, as that is where it sends the request.
    object->InPlaceActivate(&site, {});
    EXPECT_EQ(player->LoadFromFile(u"programs\\gallery\\candles.gif"), ole::S_OK);
    EXPECT_EQ(site.position, CRect(0, 0, 100, 32));
    object->Close();
}

} // namespace
