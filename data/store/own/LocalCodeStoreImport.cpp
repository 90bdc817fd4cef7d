#include "data/store/own/LocalCodeStore.h"

#include "data/store/history/BarFiles.h"
#include "data/store/own/ExternImport.h"
#include "data/store/ShellServices.h"
#include "platform/base/Base.h"
#include "platform/base/CodePages.h"

// Day bars of external instruments.

namespace
{

bool ImportExternFile(const ExternCodeRecord& record)
{
    const auto lines = files::Read(record.path);
    const std::vector<StoredDayRecord> bars = lines ? ParseImportFile(ReadForeignText(*lines), record) : std::vector<StoredDayRecord>();
    const std::string path = GetDayFileName(Shenzhen, text::Field(record.code));
    return !bars.empty() && !path.empty() && files::CreateFolder(path.substr(0, text::FindLast(path, '\\')))
        && files::Replace(path, { reinterpret_cast<const char*>(bars.data()), bars.size() * sizeof(StoredDayRecord) });
}

} // namespace

bool CLocalCodeStore::ImportExtern(int index)
{
    InvalidateComposites(); // one may have it as a member
    if (index < 0 || index >= static_cast<int>(m_externs.size())) {
        for (const ExternCodeRecord& record : m_externs)
            ImportExternFile(record);
        return true;
    }
    if (!ImportExternFile(m_externs[index])) {
        ShowMessageBox(0, "数据转换失败,数据源或者目标文件访问失败,或者数据内容和格式不合要求!", MB_OK | MB_ICONERROR);
        return false;
    }
    ShowMessageBox(0, "导入成功!", MB_OK | MB_ICONINFORMATION);
    return true;
}
