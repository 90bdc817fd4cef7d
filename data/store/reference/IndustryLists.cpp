// Lists by region and industry, from the numbers and codes that each instrument carries.

#include "data/store/blocks/BlockCategories.h"

#include "data/store/reference/ConfigTables.h"
#include "data/store/settings/GlobalState.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <cmath>

constexpr const char* Regions[RegionCount] = { "黑龙江", "新疆板块", "吉林板块", "甘肃板块", "辽宁板块", "青海板块", "北京板块", "陕西板块",
    "天津板块", "广西板块", "河北板块", "广东板块", "河南板块", "宁夏板块", "山东板块", "上海板块", "山西板块", "深圳板块", "湖北板块",
    "福建板块", "湖南板块", "江西板块", "四川板块", "安徽板块", "重庆板块", "江苏板块", "云南板块", "浙江板块", "贵州板块", "海南板块",
    "西藏板块", "内蒙板块" };

constexpr const char* Industries[IndustryCount] = { "金融行业", "其它类一", "钢铁行业", "家具行业", "石油行业", "公路桥梁", "汽车类",
    "交通运输", "医疗器械", "酒店旅游", "房地产", "商业百货", "物资外贸", "食品行业", "纺织行业", "电力行业", "农林牧渔", "传媒娱乐",
    "化工行业", "煤炭行业", "建筑建材", "水泥行业", "家电行业", "电子信息", "综合行业", "机械行业", "化纤行业", "农药化肥", "电器行业",
    "摩托车", "开发区", "自行车", "船舶制造", "生物制药", "电子器件", "有色金属", "酿酒行业", "造纸行业", "环保行业", "陶瓷行业",
    "服装鞋类", "供水供气", "发电设备", "其它类二", "纺织机械", "印刷包装", "塑料制品", "玻璃行业", "飞机制造", "其它制造", "仪器仪表",
    "非金属品" };

std::string GetRegionNameOf(int number) { return number >= 1 && number <= RegionCount ? Regions[number - 1] : ""; }
std::string GetIndustryNameOf(int number) { return number >= 1 && number <= IndustryCount ? Industries[number - 1] : ""; }

static const CodeExtraRecord* ExtraOf(const CodeRecord& record) { return g_stockTable->GetCodeExtra(record.market, record.index); }

static bool BeginsNoCase(std::string_view text, std::string_view with)
{
    return text.size() >= with.size() && text::EqualNoCase(text.substr(0, with.size()), with);
}

IndexList GetRegionCodes(int position, int maximum)
{
    return position < 0 ? IndexList()
                        : SelectCodes(maximum, [position](const CodeRecord& record) { return record.region == position + 1; });
}

IndexList GetIndustryNumberCodes(int position, int maximum)
{
    return position < 0 ? IndexList()
                        : SelectCodes(maximum, [position](const CodeRecord& record) { return record.industry == position + 1; });
}

IndexList GetClassCodesByPrefix(std::string_view code, int maximum)
{
    if (code.empty())
        return {};
    return SelectCodes(
        maximum, [code](const CodeRecord& record) { return BeginsNoCase(text::Field(ExtraOf(record)->industryCode), code); });
}

IndexList GetClassCodesBySecondCode(std::string_view code, int maximum)
{
    if (code.size() != 6)
        return {};
    const std::string_view wanted = code.substr(0, code.ends_with("0000") ? 2 : code.ends_with("00") ? 4 : 6);
    return SelectCodes(
        maximum, [wanted](const CodeRecord& record) { return BeginsNoCase(text::Field(ExtraOf(record)->secondClassCode), wanted); });
}

static std::string CodeOfEntry(int list, int entry) { return g_configTables ? g_configTables->GetEntryCode(list, entry) : std::string(); }

IndexList GetClassListCodes(int entry, bool secondList, int maximum)
{
    return GetClassCodesByPrefix(CodeOfEntry(secondList ? ClassListQzvnhy : ClassListQzvnhyLevel2, entry), maximum);
}

IndexList GetSecondClassListCodes(int entry, bool secondList, int maximum)
{
    return GetClassCodesBySecondCode(CodeOfEntry(secondList ? ClassListSwhy : ClassListSwhyLevel2, entry), maximum);
}

// The first classification numbers its industries; an instrument's number stands among its base figures.
IndexList GetClass0Codes(int entry, int maximum)
{
    if (!g_configTables || !g_configTables->GetEntry(ClassListZjhhy, entry))
        return {};
    return SelectCodes(maximum, [entry](const CodeRecord& record) {
        return IsGiven(record.finance.stateShares) && g_configTables->IsZjhhyPrefix(record.finance.stateShares, entry);
    });
}

std::string GetRegionName(const CodeRecord* record)
{
    return record && record->market <= Shanghai ? GetRegionNameOf(record->region) : std::string();
}

std::string_view GetIndustryCode(const CodeRecord& record)
{
    const CodeExtraRecord* extra = g_stockTable->GetCodeExtra(record.market, record.index);
    if (!extra)
        return {};
    return g_state.useSecondClassification ? text::Field(extra->secondClassCode) : text::Field(extra->industryCode);
}

std::string GetIndustryText(const CodeRecord* record, bool asCode)
{
    const std::string_view code = record ? GetIndustryCode(*record) : std::string_view();
    if (asCode || code.empty() || !g_configTables)
        return std::string(asCode ? code : std::string_view());
    return g_state.useSecondClassification ? g_configTables->GetSwhyName(code) : g_configTables->GetQzvnhyName(code);
}

bool IsFinanceIndustry(int index)
{
    const CodeRecord* record = g_stockTable->GetCodeRecord(index);
    return record && record->market <= Shanghai && GetIndustryNameOf(record->industry) == "金融行业";
}
