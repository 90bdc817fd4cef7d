// The add-in object, and the four features that have no window.

#include "modules/common/Markup.h"
#include "modules/utilkit/Blowfish.h"
#include "tests/addinhost/ScriptedHost.h"

#include <cstring>
#include <gtest/gtest.h>

#include <random>

using namespace addin;
using Functions = std::vector<int>;

namespace
{

const CBlowfish cacheCipher("vrn_pqlw482gadget", 17);

BrokerFields Product(const char* status, const std::string& name, const std::string& powers)
{
    return { { 856, status }, { 809, name }, { 836, powers }, { 896, "20260101" }, { 897, "20261231" } };
}
BrokerFields Power(const std::string& code, const std::string& name) { return { { 856, "-1001" }, { 809, code }, { 836, name } }; }
BrokerAnswer Row(BrokerFields fields) { return { .rows = { std::move(fields) } }; }

void SetValue(IXmlDocument& document, const char* path, const char* name, const char* value)
{
    document.SetAttr(document.CreatePath(path, XNODE_ELEMENT, 0), name, value);
}

class FeatureObjects : public testing::Test
{
protected:
    std::string ReadCache() const
    {
        std::string bytes = files::Read(host / "zxcache.dat").value_or("");
        cacheCipher.Decrypt(bytes.data(), static_cast<std::uint32_t>(bytes.size()));
        return bytes;
    }
    std::string ReadProducts() const { return files::Read(host / "UserProInfo.xml").value_or(""); }

    CScriptedHost host;
    CBrokerLink::Session session = CAddinPort::MakeSession("zhang", "geheim");
};

} // namespace

TEST(AddinObject, KeepsThePlacesByWhichAHostCallsIt)
{
    const auto placeOf = [](auto operation) {
        std::uintptr_t inTable;
        std::memcpy(&inTable, &operation, sizeof inTable); // for a virtual one: 1 + its offset
        return (inTable - 1) / sizeof(void*) + 1;
    };
    EXPECT_EQ(placeOf(&IServiceFeature::AttachHost), 6u);
    EXPECT_EQ(placeOf(&IServiceFeature::QueryConnectionInfo), 26u);
    EXPECT_EQ(placeOf(&IAddin::RefreshModules), 12u);
    EXPECT_EQ(placeOf(&IAddin::OnHostEvent), 28u);
}

TEST(AddinObject, CopiesAsMuchOfItsTablesAsThereIsRoomFor)
{
    IAddin& addin = *GetProcAddressAs<GetAddinObject>(LoadLibrary("AddinHost.dll"), "Addin_GetObject")();
    InterfaceRow rows[40] = {};
    EXPECT_EQ(addin.GetInterfaces(nullptr, 0), 17);
    EXPECT_EQ(addin.GetInterfaces(rows, 5), 5);
    EXPECT_STREQ(rows[4].name, "IFeatureEntry");
    EXPECT_FALSE(rows[5].name);
    EXPECT_EQ(addin.GetInterfaces(rows, 40), 17);
    EXPECT_EQ(addin.OnHostEvent(ResourceModuleEvent, nullptr, nullptr, nullptr, nullptr), 0);

    // Without a host no dialog opens, and the objects do nothing.
    EXPECT_EQ(addin.Attach(nullptr, nullptr, nullptr), 1);
    IFeatureEntry* entries[9];
    ASSERT_EQ(addin.GetFeatures(entries, 9), 7);
    for (IFeatureEntry* entry : std::span(entries, 7)) {
        IFeature* made = nullptr;
        EXPECT_EQ(entry->Run(nullptr, nullptr, &made), entry->GetKind() != DialogKind);
        const Held<IFeature> feature(made);
        EXPECT_TRUE(feature ? feature->GetEntry() == entry : entry->GetKind() == DialogKind);
        EXPECT_FALSE(entry->GetClassRecord());
    }
}

TEST_F(FeatureObjects, LoginSendsItsRequestsAndKeepsTheLevelInTheSession)
{
    SetValue(*session->document, "//ServerStatus", "VipHost", "true");
    host.answers[804] = Row({ { 807, "3" }, { 808, "金卡" }, { 809, "7,8,9" }, { 833, "l2" }, { 834, "pass" } });
    EXPECT_EQ(host.SignIn(session), "");

    ASSERT_EQ(host.Functions(), (Functions { 4284, 4258, 804 }));
    EXPECT_EQ(host.asked[0].fields, (BrokerFields { { 803, "geheim" }, { 821, "0" } }));
    EXPECT_EQ(host.asked[2].fields,
        (BrokerFields { { 801, "zhang" }, { 806, "1" }, { 803, "geheim" }, { 819, "" }, { 837, "1" }, { 891, "127.0.0.1" }, { 4201, "" },
            { 860, "" } }));
    for (const auto& [name, value] : { std::pair { "QXDM", "3" }, { "QXMC", "金卡" }, { "L2USER", "l2" }, { "L2PASS", "pass" } })
        EXPECT_STREQ(session->document->GetAttrText(session->document->FindPath("//Summary"), name), value);
    EXPECT_EQ(host.QueryConnectionInfo(host.Feature("PellamGN.FN101")), "7,8,9");
    EXPECT_EQ(session->password, "");
}

TEST_F(FeatureObjects, LoginAsksOnlyWhereSessionAndConfigurationWantIt)
{
    using Session = BrokerSession&;
    const auto branch = [this](const char* id) {
        return [this, id](Session one) {
            SetValue(*one.document, "//LoginInfo", "Branch", id);
            SetValue(*host.GetHostConfig(), "//Classification/ITEM/Branch/ITEM", "ID", "12");
            SetValue(*host.GetHostConfig(), "//Classification/ITEM/Branch/ITEM", "MustUC", "no");
        };
    };
    const auto market = [](int number, const char* path, const char* value) {
        return [=](Session one) {
            one.markets = { number };
            SetValue(*one.document, path, "Val", value);
        };
    };
    const Functions all = { 4284, 4258, 804 }, noLevel = { 4284, 4258 }, none = { 4258 };
    const std::pair<std::function<void(Session)>, Functions> cases[] = {
        { [](Session one) { one.kind = 8; }, { 804, 4258 } },
        { [](Session one) { one.kind = 0x100 + 29; }, all },
        { [](Session one) { one.state = 2; }, noLevel },
        { [](Session one) { one.state = 3; }, none },
        { [](Session one) { one.mode = 2; }, none },
        { [](Session one) { one.document = ParseXmlDocument("<broken"); }, none },
        { [](Session one) { one.document.reset(); }, none },
        { [](Session one) { one.markets = { 281 }; }, all },
        { [](Session one) { one.markets = { 281, 500 }; }, noLevel },
        { market(281, "//Configs/WTCONTROL/CREDITMUSTUC", "0"), noLevel },
        { market(500, "//Configs/WTCONTROL/FUTURESMUSTUC", "Yes"), all },
        { branch("12"), noLevel },
        { branch("13"), all },
    };
    for (const auto& one : cases) {
        host.asked.clear();
        session = CAddinPort::MakeSession("zhang", "geheim");
        one.first(*session);
        EXPECT_EQ(host.SignIn(session), "");
        EXPECT_EQ(host.Functions(), one.second) << &one - cases;
    }
}

TEST_F(FeatureObjects, OnlyAnAbsentUserCentreIsTolerated)
{
    struct Case
    {
        int function, kind, code;
        bool hasStatus;
        const char* failure;
    };
    for (const Case& one : { Case { 804, 4, -10013, true, "" }, { 804, 6, -7, true, "" }, { 804, 6, -6, false, "no" },
             { 804, 5, -6, true, "no" }, { 804, 4, -5, true, "no" }, { 4284, 4, -6, true, "no" } }) {
        host.answers = { { one.function, { one.kind, one.code, "no" } } };
        session = CAddinPort::MakeSession("zhang", "geheim");
        if (!one.hasStatus)
            session->document->DeleteNode(session->document->FindPath("//ServerStatus"));
        EXPECT_EQ(host.SignIn(session), one.failure) << one.function << " " << one.kind << " " << one.code;
    }
    session->isOpen = false;
    EXPECT_EQ(host.SignIn(session), "作业句柄无效");
}

TEST_F(FeatureObjects, LoginFeaturesReportAMissingReplyAndPassOverAForeignOne)
{
    CBrokerLink link([](const BrokerRequest&) { return Row({ { 809, "7" } }); });
    struct Run : IRunContext, INotification
    {
        ISource* OpenChannel(IFeature*) override { return nullptr; }
        HWND Register(IFeature*, std::uint32_t, WPARAM) override { return 0; }
        void GetJobArguments(int*, int*) override {}
        void Done(IFeature*) override {}
        void ReportError(int code, const char* text) override { error = std::to_string(code) + text; }
        void ReportFailedReply(IReply*) override {}
        ISource* GetSource() override { return nullptr; }
        IReply* TakeReply() override { return reply.release(); }
        Held<IReply> reply;
        std::string error;
    } run;
    for (const auto& [name, foreign, error] :
        { std::tuple { "GINA.GETULEVEL", 1, "-10000获取用户级别创建作业失败" }, { "Gina.VEXOCRMAuth", 0, "-10000CA校验作业无效" } }) {
        IFeature* made = nullptr;
        host.Feature(name).Run(nullptr, nullptr, &made);
        const Held<ILoginFeature> feature(static_cast<ILoginFeature*>(made));
        EXPECT_EQ(feature->Start(&run), 0);
        EXPECT_EQ(feature->OnReply(&run, &run), -1);
        EXPECT_EQ(run.error, error);

        const Held<ITcJob> job(link.MakeSource(session)->CreateJob(0, 0));
        job->SetFunction(4286);
        job->Submit(0, 0, 0, 0);
        run.reply.reset(link.TakeReply(job->GetId()));
        EXPECT_EQ(feature->OnReply(&run, &run), foreign);
        EXPECT_FALSE(session->document->FindPath("//Summary"));
    }
}

TEST_F(FeatureObjects, ProductsBecomeTheirFile)
{
    host.answers[4258].rows = { Product("1", "金<&\"卡", "A,B,,C"), Power("A", "old"), Product("2", "skipped", ""), Product("0", "旧", ""),
        Power("A", "甲") };
    host.SignIn(session);
    EXPECT_EQ(ReadProducts(),
        "<?xml version=\"1.0\" encoding=\"GB2312\"?>\r\n<VEXOPROD>\r\n\t<USERPROINFO USERCODE=\"zhang\">\r\n"
        "\t\t<PROINFO CPBMC=\"金&lt;&amp;'卡\" BEGINDATE=\"20260101\" ENDDATE=\"20261231\" VALID=\"有效\" UTYPE=\"注册用户\">\r\n"
        "\t\t\t<POWERINFO CPDM=\"A\" CPMC=\"甲\"/>\r\n\t\t\t<POWERINFO CPDM=\"B\" CPMC=\"\"/>\r\n\t\t</PROINFO>\r\n"
        "\t\t<PROINFO CPBMC=\"旧\" BEGINDATE=\"20260101\" ENDDATE=\"20261231\" VALID=\"无效\" UTYPE=\"注册用户\"/>\r\n"
        "\t</USERPROINFO>\r\n</VEXOPROD>\r\n");

    const std::string before = ReadProducts();
    host.RunFeature(host.Feature("AutoRun.GETPROINFO")); // the user asks for them again
    EXPECT_EQ(ReadProducts(), before);
    host.shown.clear();
    host.answers[4258] = { .errorKind = 1, .errorText = "no" };
    host.RunFeature(host.Feature("AutoRun.GETPROINFO"));
    EXPECT_EQ(ReadProducts(), before);
    EXPECT_EQ(host.shown, std::vector<std::string> { "no|模拟交易|48" });
}

TEST_F(FeatureObjects, AuthenticationNamesTheKindOfUser)
{
    for (const auto& [kind, type] : { std::pair { 28, "注册用户" }, { 29, "内部用户" } }) {
        CAddinPort once(host / "", host / "", [&](const BrokerRequest& request) {
            if (request.function == 4258)
                return Row(Product("1", "p", ""));
            return request.function == 4284 ? Row({ { 807, request.fields.at(821) + ",5" } }) : BrokerAnswer { .errorKind = 1 };
        });
        once.Load();
        session = CAddinPort::MakeSession("zhang", "geheim");
        session->kind = kind;
        once.SignIn(session);
        EXPECT_NE(ReadProducts().find(type), std::string::npos);
        ASSERT_EQ(ReadCache().size(), 1056u);
        EXPECT_EQ(ReadCache()[1024], kind == 29);
    }
}

TEST_F(FeatureObjects, RightsBecomeTheCacheBehindTheTerminalsHead)
{
    const auto entry = [](std::int32_t number) { return std::string(reinterpret_cast<char*>(&number), 4) + '\1' + std::string(11, '\0'); };
    const std::string empty(16, '\0');
    std::string head(1024, '\0');
    for (const auto& [rights, entries] :
        { std::pair { "7,8,9", entry(7) + entry(8) + entry(9) }, { "", empty }, { "-5,,6", entry(-5) + empty + empty } }) {
        host.answers[804] = Row({ { 809, rights } });
        host.SignIn(session);
        EXPECT_EQ(ReadCache(), head + entries) << rights;

        head[4] += 20;
        std::string written = head;
        cacheCipher.Encrypt(written.data(), 1024);
        files::Replace(host / "zxcache.dat", written);
    }
}

TEST_F(FeatureObjects, ConnectionInfoIsThatOfOneAccountAndFitsItsRoom)
{
    session->kind = 1;
    session->account = "23";
    host.answers[804] = Row({ { 809, std::string(300, '7') } });
    host.SignIn(session);

    IFeature* made = nullptr;
    host.Feature("PellamGN.FN101").Run(nullptr, nullptr, &made);
    const Held<IServiceFeature> service(static_cast<IServiceFeature*>(made));
    const auto lengthFor = [&](ConnectionKey key) {
        ConnectionInfo info { .length = 999 };
        int code = 0;
        EXPECT_EQ(service->QueryConnectionInfo(&key, nullptr, &info, &code, nullptr), 1);
        EXPECT_EQ(code, 204);
        return info.length;
    };
    EXPECT_EQ(lengthFor({ 1, "23" }), 199u);
    EXPECT_EQ(lengthFor({ 12, "3" }), 999u);
    EXPECT_EQ(service->QueryConnectionInfo(nullptr, nullptr, nullptr, nullptr, nullptr), 0);
    host.Load(); // attaches anew
    EXPECT_EQ(lengthFor({ 1, "23" }), 999u);
}

TEST_F(FeatureObjects, WildRepliesStillGiveWellFormedFiles)
{
    std::mt19937 random(30);
    const auto wildText = [&] {
        constexpr const char* pieces[] = { "<", "&", "\"", ",", "/>", "9999999999", "-", "国", "\xB9", "A", "]]>", "<!--" };
        const size_t length = random() % 8 == 0 ? 5000 : random() % 12;
        std::string wild;
        while (wild.size() < length)
            wild += pieces[random() % std::size(pieces)];
        return wild;
    };
    for (int round = 0; round < 12; ++round) {
        host.answers[804] = host.answers[4284] = Row({ { 807, wildText() }, { 809, wildText() } });
        std::vector<BrokerFields>& rows = host.answers[4258].rows;
        rows.assign(round == 0 ? 150 : 0, Product("1", "p", ""));
        for (int row = 0; row < 10; ++row) {
            rows.push_back(random() % 2 ? Product("1", wildText(), "A," + wildText()) : Power("A", wildText()));
            rows.back()[random() % 2 ? 896 : 856] += random() % 2 ? wildText() : "";
        }
        host.SignIn(CAddinPort::MakeSession(wildText(), wildText()));

        const std::optional<XmlElement> file = ReadXml(ReadProducts());
        ASSERT_TRUE(file && file->children.size() == 1) << round;
        EXPECT_LE(file->children[0].children.size(), round == 0 ? 100u : 10u);
        EXPECT_EQ(ReadCache().size() % 16, 0u);
    }
}
