/*
 * Holds the tables of industries, their groups and the regions, and builds the class codes from
 * positions in them. An industry's code joins the number of its group with its place among the
 * industries of that group, so no code is stored, but each depends on the order of the rows. Both
 * classifications use the same two numbers and differ in their offset and form. The functions
 * expect positions that lie within the tables.
 */
#include "quotehost/Industries.h"

#include "platform/base/Text.h"

namespace
{

// The values are positions in groups and also go into the codes, so both lists must keep the same
// order.
enum Group {
    Finance,
    Materials,
    Energy,
    Building,
    Machines,
    Consumption,
    Health,
    Electronics,
    Services,
    Transport,
    Others,
};

constexpr const char* groups[] = { "金融地产", "原材料", "能源电力", "建筑建材", "机械设备", "日常消费", "医药生物", "信息电子", "商贸服务",
    "交通运输", "综合其它" };

// New rows belong at the end. The index plans name industries by position, such as 10 for 房地产 and
// 16 for 农林牧渔, and the big banks are put into industry 0. A row in the middle would also shift the
// codes of later industries in its group.
constexpr Industry industries[] = {
    { "金融行业", Finance, "J66", { "银行", "证券", "信托" } },
    { "其它类一", Others, "S90", { "实业", "控股", "集团" } },
    { "钢铁行业", Materials, "C31", { "钢铁", "特钢", "钢构" } },
    { "家具行业", Consumption, "C21", { "家具", "家居", "木业" } },
    { "石油行业", Energy, "B07", { "石油", "油服", "石化" } },
    { "公路桥梁", Transport, "G54", { "高速", "路桥", "公路" } },
    { "汽车类", Machines, "C36", { "汽车", "客车", "车桥" } },
    { "交通运输", Transport, "G55", { "航运", "港口", "物流" } },
    { "医疗器械", Health, "C35", { "医疗", "器械", "康健" } },
    { "酒店旅游", Services, "H61", { "旅游", "酒店", "文旅" } },
    { "房地产", Finance, "K70", { "地产", "置业", "城建" } },
    { "商业百货", Services, "F52", { "百货", "商城", "超市" } },
    { "物资外贸", Services, "F51", { "外贸", "物资", "国贸" } },
    { "食品行业", Consumption, "C14", { "食品", "乳业", "粮油" } },
    { "纺织行业", Consumption, "C17", { "纺织", "棉纺", "毛纺" } },
    { "电力行业", Energy, "D44", { "电力", "水电", "热电" } },
    { "农林牧渔", Consumption, "A01", { "农业", "种业", "牧业" } },
    { "传媒娱乐", Services, "R86", { "传媒", "影视", "出版" } },
    { "化工行业", Materials, "C26", { "化工", "化学", "新材" } },
    { "煤炭行业", Energy, "B06", { "煤业", "煤电", "焦化" } },
    { "建筑建材", Building, "E48", { "建工", "建材", "路建" } },
    { "水泥行业", Building, "C30", { "水泥", "建业", "石材" } },
    { "家电行业", Consumption, "C38", { "家电", "电器", "厨电" } },
    { "电子信息", Electronics, "I65", { "软件", "信息", "网络" } },
    { "综合行业", Others, "S91", { "发展", "股份", "投资" } },
    { "机械行业", Machines, "C34", { "机械", "重工", "机床" } },
    { "化纤行业", Materials, "C28", { "化纤", "纤维", "锦纶" } },
    { "农药化肥", Materials, "C27", { "农化", "化肥", "磷业" } },
    { "电器行业", Machines, "C39", { "电气", "电缆", "开关" } },
    { "摩托车", Machines, "C37", { "摩托", "机车", "动力" } },
    { "开发区", Finance, "K71", { "开发", "园区", "新城" } },
    { "自行车", Machines, "C41", { "单车", "骑行", "车业" } },
    { "船舶制造", Machines, "C42", { "船舶", "造船", "海工" } },
    { "生物制药", Health, "C29", { "制药", "药业", "生物" } },
    { "电子器件", Electronics, "C40", { "电子", "光电", "芯片" } },
    { "有色金属", Materials, "C32", { "铜业", "铝业", "锂业" } },
    { "酿酒行业", Consumption, "C15", { "酒业", "老窖", "啤酒" } },
    { "造纸行业", Materials, "C22", { "纸业", "浆纸", "包材" } },
    { "环保行业", Energy, "N77", { "环保", "环境", "水务" } },
    { "陶瓷行业", Building, "C43", { "陶瓷", "瓷业", "卫浴" } },
    { "服装鞋类", Consumption, "C18", { "服饰", "鞋业", "时装" } },
    { "供水供气", Energy, "D46", { "燃气", "供水", "水业" } },
    { "发电设备", Machines, "C44", { "风电", "电机", "锅炉" } },
    { "其它类二", Others, "S92", { "科创", "创业", "联合" } },
    { "纺织机械", Machines, "C45", { "纺机", "织机", "缝制" } },
    { "印刷包装", Materials, "C23", { "印刷", "包装", "印务" } },
    { "塑料制品", Materials, "C33", { "塑业", "塑胶", "管业" } },
    { "玻璃行业", Building, "C46", { "玻璃", "玻纤", "光玻" } },
    { "飞机制造", Machines, "C47", { "航空", "航发", "飞机" } },
    { "其它制造", Machines, "C48", { "制造", "工业", "精工" } },
    { "仪器仪表", Electronics, "C49", { "仪器", "仪表", "测控" } },
    { "非金属品", Building, "C50", { "石墨", "耐材", "金刚" } },
};

// The position also gives the code of the region's index, counted from 880201.
constexpr const char* regions[] = { "黑龙江", "新疆板块", "吉林板块", "甘肃板块", "辽宁板块", "青海板块", "北京板块", "陕西板块",
    "天津板块", "广西板块", "河北板块", "广东板块", "河南板块", "宁夏板块", "山东板块", "上海板块", "山西板块", "深圳板块", "湖北板块",
    "福建板块", "湖南板块", "江西板块", "四川板块", "安徽板块", "重庆板块", "江苏板块", "云南板块", "浙江板块", "贵州板块", "海南板块",
    "西藏板块", "内蒙板块" };

// Place of an industry within its group, from 1.
int PlaceInGroup(int industry)
{
    // Counts the rows of the same group up to and including its own: 房地产, at 10, is the second of
    // Finance after row 0, so its place is 2.
    int place = 0;
    for (int i = 0; i <= industry; ++i)
        place += industries[i].group == industries[industry].group;
    return place;
}

} // namespace

// The spans point to constants, so callers may keep them.
std::span<const Industry> Industries() { return industries; }
std::span<const char* const> IndustryGroups() { return groups; }
std::span<const char* const> Regions() { return regions; }

std::string OwnClassCode(int industry, bool isBranch)
{
    // 房地产 has group 0 and place 2: "T0102", and "T010201" for its branch.
    return text::Format("T%02d%02d%s", industries[industry].group + 1, PlaceInGroup(industry), isBranch ? "01" : "");
}

std::string SecondClassCode(int industry, bool isBranch)
{
    // Always six digits: 房地产 is "110200" and its branch "110201".
    return text::Format("%02d%02d%02d", industries[industry].group + 11, PlaceInGroup(industry), isBranch ? 1 : 0);
}

// A group's code must stay the beginning of its classes' codes: "T01" begins "T0102", and the "11"
// of "110000" begins "110200".
std::string OwnGroupCode(int group) { return text::Format("T%02d", group + 1); }
std::string SecondGroupCode(int group) { return text::Format("%02d0000", group + 11); }

// The letter counts from 10 for A and fills the hundreds: "J66" gives (9 + 10) * 100 + 66 = 1966.
// It must be a capital.
int AuthorityNumber(const char* code) { return (code[0] - 'A' + 10) * 100 + text::ToInt(code + 1); }
