#include "tests/data/store/SmallMarket.h"

#include "data/store/own/CompositeIndex.h"
#include "data/store/LocalStores.h"
#include "data/store/Progress.h"
#include "data/store/ShellServices.h"

TEST(CompositeIndex, OneMemberGivesItsOwnSeries)
{
    // 10 shares become 20 in the middle: whoever adjusts for that sees no jump.
    const struct
    {
        int weighting;
        double afterSplit; // the value on the day of the split, from 1000 on the day before the first
    } cases[] = { { ByFloatShares, 1030 }, { ByBandedFloat, 1030 }, { ByTotalShares, 1030 }, { ByPrice, 515 }, { ByForwardPrice, 1030 },
        { ByBackwardPrice, 1030 }, { Equally, 1030 } };
    for (const auto& one : cases) {
        CSmallMarket market;
        market.WriteCapitalChanges({ { 0, "000001", 20120608, 1, { 0, 0, 10, 0 } }, { 0, "000001", 20120608, 5, { 100, 100, 200, 200 } } });
        g_state.tradingDate = 20120611;
        const DayRecord bars[] = { CSmallMarket::Bar(20120604, 100), CSmallMarket::Bar(20120605, 100), CSmallMarket::Bar(20120606, 101),
            CSmallMarket::Bar(20120607, 102), CSmallMarket::Bar(20120608, 51.5f), CSmallMarket::Bar(20120611, 52) };
        WriteDayFile(g_stockTable->FindCodeRecord("000001", Shenzhen), std::span(bars));

        CLocalCodeStore store;
        store.Reload(true);
        const CompositeMemberRecord member = Member(0, "000001");
        ASSERT_TRUE(store.AddComposite(Composite(one.weighting, 20120605), { &member, 1 }));
        ASSERT_TRUE(store.ComputeAllComposites());

        CodeRecord record {};
        text::SetField(record.code, "393001");
        const auto computed = g_stockTable->ReadDataFile(&record, 100, PeriodDay);
        ASSERT_EQ(DatesOf(computed), (std::vector { 20120606, 20120607, 20120608, 20120611 })) << one.weighting;
        EXPECT_NEAR(computed[0].close, 1010, 0.011) << one.weighting;
        EXPECT_NEAR(computed[2].close, one.afterSplit, 0.011) << one.weighting;
        EXPECT_EQ(computed[0].volume, 10u);
        EXPECT_EQ(computed[2].tail.advancing, one.weighting != ByPrice);
        EXPECT_EQ(computed[2].tail.declining, one.weighting == ByPrice);
    }
}

TEST(CompositeIndex, MembersComeAndGoWithoutAJump)
{
    CSmallMarket market;
    const auto write = [](const char* code, std::initializer_list<std::pair<int, float>> closes) {
        std::vector<DayRecord> bars;
        for (auto [date, close] : closes)
            bars.push_back(CSmallMarket::Bar(date, close));
        WriteDayFile(g_stockTable->FindCodeRecord(code, Shenzhen), bars);
    };
    write("000001", { { 20120601, 10 }, { 20120604, 10 }, { 20120605, 10 }, { 20120606, 10 }, { 20120607, 10 }, { 20120608, 11 } });
    write("000002", { { 20120605, 90 }, { 20120606, 90 }, { 20120608, 90 } }); // new, then without trade for a day

    CLocalCodeStore store;
    store.Reload(true);
    const CompositeMemberRecord members[] = { Member(0, "000001"), Member(0, "000002"), Member(1, "600001"),
        Member(1, "600036") }; // an unknown one, one without bars
    ASSERT_TRUE(store.AddComposite(Composite(ByPrice, 20120604), members));
    ASSERT_TRUE(store.ComputeComposite(0));
    CodeRecord record {};
    text::SetField(record.code, "393001");
    std::vector<float> closes;
    for (const DayRecord& bar : g_stockTable->ReadDataFile(&record, 100, PeriodDay))
        closes.push_back(bar.close);
    EXPECT_EQ(closes, (std::vector<float> { 1000, 1000, 1000, 1010 }));
}

TEST(CompositeIndex, ItMovesAsItsMembersDoTogether)
{
    // One of all days, one that is listed later, one without a trade on the day of its ex-rights and around it, one that leaves.
    constexpr int dates[] = { 20120531, 20120601, 20120604, 20120605, 20120606, 20120607, 20120608, 20120611 };
    constexpr int exRights = 20120606; // ten new shares and 2 yuan for ten
    constexpr double closes[][std::size(dates)] = { { 10, 10, 10.2, 10, 10.5, 10.4, 10.4, 11 }, { 0, 0, 0, 30, 33, 32, 31, 33 },
        { 20, 20, 21, 0, 0, 0, 11, 10.8 }, { 5, 5, 5.1, 5.2, 0, 0, 0, 0 } };
    constexpr int suspended = 2;
    const CompositeMemberRecord members[] = { Member(0, "000001"), Member(0, "000002"), Member(1, "600000"), Member(1, "600036") };

    constexpr double withoutCash = 21 / 2.0, withCash = (21 - 0.2) / 2; // the suspended one's price after its ex-rights
    const struct
    {
        int weighting;
        double priceAfter;
        double held[std::size(members)]; // of each member, as if the composite were a depot
        double heldAfter;                // of the suspended one
    } cases[] = {
        { ByFloatShares, withoutCash, { 100, 300, 100, 50 }, 200 },
        { ByBandedFloat, withoutCash, { 100, 320, 100, 50 }, 200 },
        { ByTotalShares, withoutCash, { 200, 400, 100, 1000 }, 200 },
        { ByPrice, 21, { 1, 1, 1, 1 }, 1 },
        { ByForwardPrice, withCash, { 1, 1, 1, 1 }, 21 / withCash },
        { ByBackwardPrice, withCash, { 1, 1, withCash / 21, 1 }, 1 },
        { Equally, withCash },
    };
    for (const auto& one : cases) {
        CSmallMarket market;
        market.WriteCapitalChanges({ { 0, "000001", 20120101, 5, { 100, 200, 100, 200 } },
            { 0, "000002", 20120101, 5, { 300, 400, 300, 400 } }, { 1, "600000", exRights, 1, { 2, 0, 10, 0 } },
            { 1, "600000", exRights, 5, { 100, 100, 200, 200 } }, { 1, "600036", 20120101, 5, { 50, 1000, 50, 1000 } } });
        g_state.tradingDate = dates[std::size(dates) - 1];
        for (size_t i = 0; i < std::size(members); ++i) {
            std::vector<DayRecord> bars;
            for (size_t day = 0; day < std::size(dates); ++day) {
                if (closes[i][day] > 0)
                    bars.push_back(CSmallMarket::Bar(dates[day], static_cast<float>(closes[i][day])));
            }
            WriteDayFile(g_stockTable->FindCodeRecord(members[i].code, members[i].market), bars);
        }
        CLocalCodeStore store;
        ASSERT_TRUE(store.AddComposite(Composite(one.weighting, dates[1]), members) && store.ComputeAllComposites());
        CodeRecord record {};
        text::SetField(record.code, "393001");
        const auto computed = g_stockTable->ReadDataFile(&record, 100, PeriodDay);
        ASSERT_EQ(computed.size(), std::size(dates) - 2);

        double expected = 1000;
        double last[std::size(members)] = {};
        for (size_t day = 0; day < std::size(dates); ++day) {
            double before = 0, after = 0;
            for (size_t i = 0; i < std::size(members); ++i) {
                if (i == suspended && dates[day] == exRights)
                    last[i] = one.priceAfter;
                const double close = closes[i][day] > 0 ? closes[i][day] : last[i];
                const double held = one.weighting == Equally   ? 1 / last[i]
                    : i == suspended && dates[day] >= exRights ? one.heldAfter
                                                               : one.held[i];
                const bool isMember = last[i] > 0; // from its second day on
                before += isMember ? held * last[i] : one.weighting == Equally;
                after += isMember ? held * close : one.weighting == Equally;
                last[i] = close;
            }
            if (day < 2)
                continue;
            expected *= after / before;
            EXPECT_NEAR(computed[day - 2].close, expected, 0.02) << one.weighting << " on " << dates[day];
        }
    }
}

TEST(CompositeIndex, WindowsSeeTheOldBarsMeanwhile)
{
    class CReading : public IProgressWindow
    {
    public:
        explicit CReading(std::vector<float>& closes) : m_closes(closes) {}
        void Step(std::string_view) override {}
        bool HandleMessages() override
        {
            CodeRecord record {};
            text::SetField(record.code, "393001");
            m_closes.push_back(g_stockTable->ReadDataFile(&record, 1, PeriodDay).at(0).close);
            return true;
        }

    private:
        std::vector<float>& m_closes;
    };
    CSmallMarket market;
    CodeRecord record {};
    text::SetField(record.code, "393001");
    WriteDayFile(Find("0000001"), CSmallMarket::Bars(20120501, 20120612));
    CreateLocalStores();
    const CompositeMemberRecord member = Member(0, "000001");
    ASSERT_TRUE(g_localCodes->AddComposite(Composite(ByPrice, 20120601), { &member, 1 }));
    WriteDayFile(&record, std::span<const DayRecord>(std::vector { CSmallMarket::Bar(20120601, 5) }));

    std::vector<float> closes;
    g_openProgress = [&](auto, auto) { return std::make_unique<CReading>(closes); };
    EXPECT_GT(g_stockTable->ReadDataFile(&record, 1, PeriodDay).at(0).close, 1000);
    EXPECT_EQ(closes, std::vector<float> { 5 }); // and computed once only
}

TEST(CompositeIndex, ItsDayGoesOnWithTheQuotesOfItsMembers)
{
    CSmallMarket market;
    WriteDayFile(Find("0000001"), CSmallMarket::Bars(20120601, 20120612));
    CLocalCodeStore store;
    const CompositeMemberRecord member = Member(0, "000001");
    ASSERT_TRUE(store.AddComposite(Composite(ByPrice, 20120601), { &member, 1 }));
    const auto closeAfter = [](float price, const std::function<void()>& compute) {
        QuoteRecord quote {};
        quote.prevClose = 10;
        quote.open = quote.high = quote.low = quote.last = price;
        quote.volume = 100;
        g_stockTable->SetQuote(Shenzhen, Find("0000001")->index, &quote);
        compute();
        CodeRecord record {};
        text::SetField(record.code, "393001");
        const DayRecord newest = g_stockTable->ReadDataFile(&record, 1, PeriodDay).at(0);
        EXPECT_EQ(newest.date, 20120613);
        return newest.close;
    };
    EXPECT_FALSE(store.AreFollowed()) << "nobody has looked at it yet";
    EXPECT_NEAR(closeAfter(11, [&] { store.ComputeAllComposites(); }), 1000 * 11 / 10.01, 0.011);
    g_openProgress = [](auto, auto) {
        ADD_FAILURE() << "a window in the midst of the user's work";
        return nullptr;
    };
    EXPECT_NEAR(closeAfter(12, [&] { store.FollowMembers(); }), 1000 * 12 / 10.01, 0.011);
    g_openProgress = {};
}

TEST(CompositeIndex, ItsRiseIsTodaysAlsoWhereYesterdayIsMissing)
{
    CSmallMarket market;
    CreateLocalStores();
    const CompositeMemberRecord members[] = { Member(0, "000001"), Member(1, "600000") };
    ASSERT_TRUE(g_localCodes->AddComposite(Composite(ByPrice, 20120601), members));
    g_stockTable->AppendLocalCodes(Shenzhen, true);
    for (const auto& [code, before, now] : { std::tuple("0000001", 11.f, 12.f), { "1600000", 21.f, 20.5f } }) {
        WriteDayFile(Find(code), CSmallMarket::Bars(20120601, 20120611)); // until Monday, at about 10
        QuoteRecord quote { .prevClose = before, .open = now, .high = now, .low = now, .last = now };
        quote.volume = 100;
        g_stockTable->SetQuote(Find(code)->market, Find(code)->index, &quote);
    }
    const auto expectRise = [](double second = 20.5) {
        QuoteRecord quote {};
        ASSERT_TRUE(g_stockTable->GetQuote(Find("0393001"), &quote));
        EXPECT_NEAR(quote.last, 1000 * (12 + second) / (2 * 10.01), 0.011);
        EXPECT_NEAR(quote.last / quote.prevClose, (12 + second) / (11 + 21), 0.0001);
    };
    g_localCodes->ComputeAllComposites();
    expectRise();
    g_localCodes->FollowMembers();
    expectRise();
    g_nHostToday = 20120616; // on the weekend, too
    g_localCodes->ComputeAllComposites();
    expectRise();
    std::vector<DayRecord> bars = CSmallMarket::Bars(20120601, 20120611);
    bars.push_back(CSmallMarket::Bar(20120612, 11));
    WriteDayFile(Find("0000001"), bars); // a download that was stopped has brought one member's
    g_localCodes->ComputeAllComposites();
    expectRise();
    const QuoteRecord halted { .prevClose = 21 };
    g_stockTable->SetQuote(Shanghai, Find("1600000")->index, &halted);
    g_localCodes->ComputeAllComposites();
    g_localCodes->FollowMembers();
    expectRise(halted.prevClose);
}

TEST(CompositeIndex, BeforeItsFirstTradeItHasItsLastClose)
{
    for (const int lastDay : { 20120612, 20120611 }) { // yesterday, or the day before
        CSmallMarket market;
        CreateLocalStores();
        const CompositeMemberRecord member = Member(0, "000001");
        ASSERT_TRUE(g_localCodes->AddComposite(Composite(ByPrice, 20120601), { &member, 1 }));
        g_stockTable->AppendLocalCodes(Shenzhen, true);
        WriteDayFile(Find("0000001"), CSmallMarket::Bars(20120601, lastDay));
        const QuoteRecord untraded { .prevClose = 11 };
        g_stockTable->SetQuote(Shenzhen, Find("0000001")->index, &untraded);
        g_localCodes->ComputeAllComposites();
        QuoteRecord quote {};
        g_stockTable->GetQuote(Find("0393001"), &quote);
        EXPECT_EQ(quote.last, 0);
        EXPECT_NEAR(quote.prevClose, lastDay == 20120612 ? 1000 * 10.07 / 10.01 : 1000 * 11 / 10.01, 0.011) << lastDay;
    }
}

TEST(CompositeIndex, ItHasANewValueAfterAnImportOfItsMember)
{
    CSmallMarket market;
    CreateLocalStores();
    const CompositeMemberRecord member = Member(0, "397001");
    ExternCodeRecord source { .fieldTypes = { DateField, CloseField, VolumeField } };
    text::SetField(source.code, "397001");
    text::SetField(source.path, g_strUserPath + "mine.txt");
    ASSERT_TRUE(g_localCodes->AddExtern(source) && g_localCodes->AddComposite(Composite(ByPrice, 20120608), { &member, 1 }));
    g_stockTable->AppendLocalCodes(Shenzhen, true);
    for (const float close : { 11.f, 12.f }) {
        files::Replace(
            g_strUserPath + "mine.txt", text::Format("06/08/2012,10,1\n06/11/2012,10,1\n06/12/2012,10,1\n06/13/2012,%g,1\n", close));
        ASSERT_TRUE(g_localCodes->ImportExtern(0));
        g_localCodes->ComputeQuotesIfNeeded();
        QuoteRecord quote {};
        g_stockTable->GetQuote(Find("0393001"), &quote);
        EXPECT_NEAR(quote.last, 100 * close, 0.011);
    }
}

TEST(CompositeIndex, ItSumsTheLotsOfSharesAndBonds)
{
    constexpr int today = 20120613;
    CSmallMarket market;
    const CompositeMemberRecord members[] = { Member(0, "000001"), Member(0, "131800") };
    for (const char* code : { "0000001", "0131800" })
        WriteDayFile(Find(code), CSmallMarket::Bars(20120601, 20120612));
    CLocalCodeStore store;
    ASSERT_TRUE(store.AddComposite(Composite(ByPrice, 20120601), members) && store.ComputeAllComposites());
    for (const char* code : { "0000001", "0131800" }) {
        QuoteRecord quote { .prevClose = 10, .open = 10, .high = 10, .low = 10, .last = 10 };
        quote.volume = 70;
        g_stockTable->SetQuote(Shenzhen, Find(code)->index, &quote);
    }
    store.FollowMembers();
    CodeRecord record {};
    text::SetField(record.code, "393001");
    const auto bars = g_stockTable->ReadDataFile(&record, 2, PeriodDay);
    ASSERT_EQ(DatesOf(bars), (std::vector { 20120612, today }));
    EXPECT_EQ(bars[0].volume, 1010u) << "1,000 shares and 1,000 lots";
    EXPECT_EQ(bars[1].volume, 140u);
}

TEST(CompositeIndex, FollowingItsMembersGivesWhatComputingAnewGives)
{
    constexpr int today = 20120613;
    for (int weighting = ByFloatShares; weighting <= Equally; ++weighting) {
        CSmallMarket market;
        market.WriteCapitalChanges({ { 0, "000001", 20120606, 1, { 0, 0, 10, 0 } }, { 0, "000001", 20120606, 5, { 100, 100, 200, 200 } },
            { 0, "000001", today, 1, { 0, 0, 10, 0 } }, { 0, "000001", today, 5, { 200, 200, 400, 400 } },
            { 1, "600000", 20120601, 5, { 0, 0, 300, 500 } }, { 1, "600036", 20120601, 5, { 0, 0, 50, 100 } } });
        WriteDayFile(Find("0000001"), CSmallMarket::Bars(20120601, 20120612, 20));
        WriteDayFile(Find("1600000"), CSmallMarket::Bars(20120601, 20120608, 7)); // without a trade since
        const QuoteRecord untraded { .prevClose = 7.05f };
        g_stockTable->SetQuote(Shanghai, Find("1600000")->index, &untraded);
        WriteDayFile(Find("1600036"), CSmallMarket::Bars(20120611, 20120612, 5)); // its first day that counts is today
        WriteDayFile(Find("0000002"), CSmallMarket::Bars(20120612, 20120612, 8)); // new: today doesn't count yet
        CLocalCodeStore store;
        CompositeCodeRecord composite = Composite(weighting, 20120604);
        composite.excludedDays = 1;
        const CompositeMemberRecord members[] = { Member(0, "000001"), Member(1, "600000"), Member(1, "600036"), Member(0, "000002") };
        ASSERT_TRUE(store.AddComposite(composite, members));
        ASSERT_TRUE(store.ComputeAllComposites());

        const std::string path = GetDayFileName(Shenzhen, "393001"), before = files::Read(path).value_or("");
        for (const float move : { 1.05f, 0.98f }) {
            for (const auto& [code, prevClose] : { std::pair("0000001", 10.f), { "1600036", 5.f }, { "0000002", 8.f } }) {
                QuoteRecord quote { .prevClose = prevClose, .open = prevClose, .high = prevClose * 1.06f, .low = prevClose * 0.97f };
                quote.last = prevClose * move;
                quote.volume = 100;
                g_stockTable->SetQuote(Find(code)->market, Find(code)->index, &quote);
            }
            store.FollowMembers();
            const std::string followed = files::Read(path).value_or("");
            EXPECT_EQ(followed.size(), before.size() + sizeof(StoredDayRecord));
            ASSERT_TRUE(store.ComputeAllComposites());
            EXPECT_TRUE(files::Read(path) == followed) << weighting << " " << move;
        }
    }
}

TEST(CompositeIndex, TheFirstLookShowsAllItsBars)
{
    CSmallMarket market;
    WriteDayFile(Find("0000001"), CSmallMarket::Bars(20120601, 20120612));
    CreateLocalStores();
    const CompositeMemberRecord member = Member(0, "000001");
    ASSERT_TRUE(g_localCodes->AddComposite(Composite(ByPrice, 20120604), { &member, 1 }));
    CodeRecord record {};
    text::SetField(record.code, "393001");
    EXPECT_EQ(g_stockTable->ReadLocalRecords(&record, g_stockTable->GetLocalRecordCount(&record, PeriodDay), PeriodDay).size(), 6u);
}

TEST(CompositeIndex, WhoDeclinesIsNotAskedAgainBeforeTheNextDownload)
{
    CSmallMarket market;
    WriteDayFile(Find("0000001"), CSmallMarket::Bars(20120501, 20120518)); // weeks behind
    CreateLocalStores();
    const CompositeMemberRecord member = Member(0, "000001");
    ASSERT_TRUE(g_localCodes->AddComposite(Composite(ByPrice, 20120504), { &member, 1 }));
    int asked = 0;
    g_shell.isFrameShown = [] { return true; };
    g_shell.messageBox = [&asked](auto...) {
        ++asked;
        return IDCANCEL;
    };
    CodeRecord record {};
    text::SetField(record.code, "393001");
    const auto look = [&record] {
        for (const int period : { PeriodDay, PeriodWeek, PeriodDay })
            g_stockTable->ReadDataFile(&record, 100, period);
    };
    bool isUserThere = false;
    g_shell.isUserThere = [&] { return isUserThere; };
    look();
    EXPECT_EQ(asked, 0) << "a question that nobody sees would hold up the next login";
    EXPECT_TRUE(g_localCodes->AreCompositesPutOff());
    isUserThere = true;
    look();
    EXPECT_EQ(asked, 1);
    g_localCodes->ComputeQuotesIfNeeded();
    EXPECT_TRUE(g_localCodes->AreFollowed()) << "lists do without the missing days";
    look();
    EXPECT_EQ(asked, 1);
    g_localCodes->InvalidateComposites();
    look();
    EXPECT_EQ(asked, 2);
    g_shell = {};
}

TEST(CompositeIndex, FailsWithoutTouchingTheOldFile)
{
    class CCancelled : public IProgressWindow
    {
    public:
        explicit CCancelled(int& steps) : m_steps(steps) {}
        void Step(std::string_view) override { ++m_steps; }
        bool HandleMessages() override { return m_steps < 11; }

    private:
        int& m_steps;
    };
    CSmallMarket market;
    CLocalCodeStore store;
    store.Reload(true);
    EXPECT_FALSE(store.ComputeAllComposites());
    const std::vector<CompositeMemberRecord> members(12, Member(0, "000001"));
    ASSERT_TRUE(store.AddComposite(Composite(0, 19900101), members));
    const std::string path = GetDayFileName(Shenzhen, "393001");
    files::CreateFolder(path.substr(0, path.rfind('\\')));
    files::Replace(path, "old");

    int steps = 0;
    g_openProgress = [&](auto, auto) { return std::make_unique<CCancelled>(steps); };
    EXPECT_FALSE(store.ComputeComposite(0));
    EXPECT_EQ(steps, 11);
    EXPECT_EQ(market.messages.back(), "计算被取消！");
    EXPECT_EQ(files::Read(path), "old");
    EXPECT_EQ(store.GetCompositeCodes()[0].baseDate, 19901219);

    files::Delete(g_strUserPath + "lc\\393001.cis");
    EXPECT_FALSE(store.ComputeComposite(0));
    EXPECT_EQ(files::Read(path), "old");

    // The next one is computed all the same.
    g_openProgress = {};
    auto next = Composite(ByPrice, 20120601);
    text::SetField(next.code, "393002");
    ASSERT_TRUE(store.AddComposite(next, std::span(members).first(1)));
    WriteDayFile(Find("0000001"), CSmallMarket::Bars(20120501, 20120612));
    EXPECT_TRUE(store.ComputeAllComposites());
    EXPECT_GT(files::GetSize(GetDayFileName(Shenzhen, "393002")), 0u);
}

TEST(CompositeIndex, AChangeThatCanNotBeSavedKeepsTheMembers)
{
    CSmallMarket market;
    const CompositeMemberRecord members[] = { Member(0, "000001"), Member(1, "600000") };
    CLocalCodeStore store;
    ASSERT_TRUE(store.AddComposite(Composite(3, 20110104), members) && files::SetReadOnly(g_strUserPath + "lc\\lcidx.lii", true));
    auto renamed = store.GetCompositeCodes()[0];
    text::SetField(renamed.code, "393009");
    EXPECT_FALSE(store.ReplaceComposite(renamed, 0, std::span(members).first(1)));
    EXPECT_FALSE(store.RemoveComposite(0));
    EXPECT_EQ(store.LoadCompositeMembers(0).size(), 2u);
}
