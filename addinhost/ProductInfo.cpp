#include "addinhost/ProductInfo.h"

#include "addinhost/HostContext.h"
#include "addinhost/Jobs.h"
#include "modules/shieldcrt/LiteXmlDoc.h"
#include "modules/shieldcrt/TextFields.h"
#include "modules/shieldcrt/XmlProfile.h"
#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/CodePages.h"

using namespace addin;

namespace
{

constexpr size_t MostProducts = 100;
constexpr int LongestPowerCodes = 259;

struct ProductRecord
{
    int beginDate;
    int endDate;
    int status;
    std::string name;
    std::string powerCodes;
};

struct Products
{
    std::vector<ProductRecord> records;
    std::unordered_map<std::string, std::string> powerNames; // by code
};

// The items of a list up to the first empty one.
std::vector<std::string> ReadItems(const char* list)
{
    std::vector<std::string> items;
    char item[LongestValue + 1];
    while (*GetField(list, item, sizeof item, static_cast<int>(items.size()) + 1, ','))
        items.emplace_back(item);
    return items;
}

Products ReadProducts(IReply& reply)
{
    constexpr int longestNumber = 255;
    const auto number = [&reply](int field) { return text::ToInt(ReadField(reply, field, longestNumber)); };
    Products products;
    reply.Rewind();
    for (bool hasRow = GoToFirstRow(reply); hasRow; hasRow = reply.NextRow()) {
        const int kind = number(broker::RowKindField);
        const bool isProduct = kind == broker::InvalidProductRow || kind == broker::ValidProductRow;
        if (kind == broker::DictionaryRow) {
            products.powerNames[ReadField(reply, broker::PowerCodeField)] = ReadField(reply, broker::PowerNameField);
        } else if (isProduct && products.records.size() < MostProducts) {
            products.records.push_back({
                .beginDate = number(broker::BeginDateField),
                .endDate = number(broker::EndDateField),
                .status = kind,
                .name = ReadField(reply, broker::ProductNameField),
                .powerCodes = ReadField(reply, broker::PowerCodesField, LongestPowerCodes),
            });
        }
    }
    return products;
}

// ---- UserProInfo.xml

// The writer cuts a line that is too long, and no parser would read the file then: texts from the broker share the line's room.
class CElementWriter
{
public:
    CElementWriter(CLiteXmlDoc& doc, XmlNode* parent, const char* name)
        : m_doc(doc), m_node(doc.AddChild(parent, name, XNODE_ELEMENT, XADD_ALWAYS))
    {}

    XmlNode* GetNode() const { return m_node; }
    void Set(const char* name, const std::string& value) { m_doc.SetAttr(m_node, name, value.c_str()); }
    void SetFitted(const char* name, std::string_view value, size_t share = 1)
    {
        constexpr size_t roomForTheRest = 128;
        Set(name, std::string(CLiteXmlDoc::CutAsWritten(value, (CLiteXmlDoc::LongestLine - roomForTheRest) / share)));
    }

private:
    CLiteXmlDoc& m_doc;
    XmlNode* m_node;
};

const char* GetUserType(ITcClient& session)
{
    switch (KindOf(session)) {
    case broker::RegisteredUser: return "注册用户";
    case broker::InternalUser: return "内部用户";
    default: return "交易用户";
    }
}

void SaveProducts(const Products& products, const char* userCode, const char* userType, const std::string& path)
{
    CLiteXmlDoc doc("VEXOPROD", CP_GBK);
    CElementWriter user(doc, doc.GetRootElement(), "USERPROINFO");
    user.SetFitted("USERCODE", userCode);
    for (const ProductRecord& record : products.records) {
        CElementWriter product(doc, user.GetNode(), "PROINFO");
        product.SetFitted("CPBMC", record.name);
        product.Set("BEGINDATE", std::to_string(record.beginDate));
        product.Set("ENDDATE", std::to_string(record.endDate));
        product.Set("VALID", record.status == broker::ValidProductRow ? "有效" : "无效");
        product.Set("UTYPE", userType);
        for (const std::string& code : ReadItems(record.powerCodes.c_str())) {
            const auto name = products.powerNames.find(code);
            CElementWriter power(doc, product.GetNode(), "POWERINFO");
            power.SetFitted("CPDM", code, 2);
            power.SetFitted("CPMC", name == products.powerNames.end() ? "" : name->second, 2);
        }
    }
    doc.SaveFile(path.c_str(), nullptr, CP_GBK, CP_GBK);
}

// ---- zxcache.dat

constexpr size_t CacheHeadSize = 1024;

struct [[gnu::packed]] RightEntry
{
    std::int32_t number;
    std::uint8_t isGranted;
    std::uint8_t reserved[11];
};
static_assert(sizeof(RightEntry) == 16);

} // namespace

void KeepInformationRights(IAddinPort& host, const char* rights)
{
    const std::string path = PathInDirectory(host.GetCacheDirectory(), "zxcache.dat");
    std::string image(CacheHeadSize, '\0');
    for (const std::string& item : ReadItems(rights)) {
        const RightEntry entry { .number = text::ToInt(item), .isGranted = 1 };
        image.append(reinterpret_cast<const char*>(&entry), sizeof entry);
    }
    image.resize(CacheHeadSize + static_cast<size_t>(CountChar(rights, ',') + 1) * sizeof(RightEntry));
    const std::string key = GetAccountCacheKey();
    CBlowfish(key.data(), static_cast<std::int16_t>(key.size())).Encrypt(image.data(), static_cast<std::uint32_t>(image.size()));

    // The head holds settings of the terminal. Blocks are enciphered one by one, so it can be taken over as it lies.
    char head[CacheHeadSize];
    if (CFile(path, CFile::modeRead).ReadRecord(head))
        image.replace(0, sizeof head, head, sizeof head);
    files::Replace(path, image);
}

void ProcessProductInfo(IAddinPort& host, IReply& reply)
{
    const Held<ITcClient> session = SessionOf(reply.GetSource());
    if (!session)
        return;
    const char* userCode = OrEmpty(reply.GetSource()->GetUserCode());
    SaveProducts(ReadProducts(reply), userCode, GetUserType(*session), PathInDirectory(host.GetProfileDirectory(), "UserProInfo.xml"));

    char rights[LongestValue + 1];
    CXmlProfile(session->GetDocument(), CXmlProfile::Loading).GetSection("Summary").ReadString("XXQX", rights, sizeof rights);
    KeepInformationRights(host, rights);
}
