/*
 * Asks for print settings and carries out print jobs, on a printer or into a PDF file. The dialog
 * edits a copy of the settings and hands it back after OK. A job runs as Start, then StartPage and
 * EndPage around the drawing of each page, then End. The caller draws into a bitmap through a CDC,
 * and EndPage places that picture on the Qt device if the page lies in the chosen range.
 */
#include "platform/ui/common/Folders.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/native/ControlParts.h"
#include "platform/ui/native/Loop.h"

#include <QtCore/QBuffer>
#include <QtGui/QPdfWriter>
#include <QtPrintSupport/QPrinter>
#include <QtPrintSupport/QPrinterInfo>

namespace
{

// The radio pairs are addressed by first and last id, in CheckRadioButton and in the message map,
// so each pair must stay adjacent.
enum {
    PrinterId = 101,
    PortraitId = 102,
    LandscapeId = 103,
    AllId = 104,
    PagesId = 105,
    FromId = 106,
    ToId = 107,
    CopiesId = 108,
    SpinId = 109
};
constexpr char PdfLabel[] = "PDF 文件...";

class CPrintBox : public CDialog
{
public:
    CPrintBox(CWnd* parent, const PrintSettings& start) : CDialog(61005, parent), settings(start) {}
    PrintSettings settings;

    bool OnInitDialog() override
    {
        m_printers.SubclassDlgItem(PrinterId, this);
        for (const QString& name : QPrinterInfo::availablePrinterNames())
            m_printers.AddString(FromQt(name));
        m_printers.AddString(PdfLabel);
        const std::string usual = settings.printer.empty() ? FromQt(QPrinterInfo::defaultPrinterName()) : settings.printer;
        // Without a match the first entry is taken. When no printer is installed, that is the PDF
        // entry.
        m_printers.SetCurSel(std::max(0, m_printers.FindStringExact(-1, usual)));
        CheckRadioButton(PortraitId, LandscapeId, settings.isLandscape ? LandscapeId : PortraitId);
        // A lastPage of 0 means no upper limit, so 1 and 0 together stand for the whole document.
        const bool isPart = settings.firstPage > 1 || settings.lastPage > 0;
        CheckRadioButton(AllId, PagesId, isPart ? PagesId : AllId);
        SetDlgItemInt(FromId, settings.firstPage);
        if (settings.lastPage)
            SetDlgItemInt(ToId, settings.lastPage);
        if (auto* copies = dynamic_cast<CSpinButtonCtrl*>(GetDlgItem(SpinId))) {
            copies->SetRange(1, 99);
            copies->SetPos(settings.copies);
        }
        OnRange(0);
        return true;
    }

    void OnRange(int)
    {
        const bool isPart = IsDlgButtonChecked(PagesId);
        EnableDlgItem(FromId, isPart);
        EnableDlgItem(ToId, isPart);
    }

    void OnOK() override
    {
        const bool isPart = IsDlgButtonChecked(PagesId);
        settings.firstPage = isPart ? std::max(1, GetDlgItemInt(FromId)) : 1;
        // A To of 0 leaves the end open: from 5 to 0 prints page 5 and onwards, while from 5 to 3
        // is refused below.
        settings.lastPage = isPart ? GetDlgItemInt(ToId) : 0;
        if (isPart && settings.lastPage && settings.lastPage < settings.firstPage) {
            MessageBox("最后一页不能在第一页之前。", "打印", MB_ICONWARNING);
            return GotoDlgCtrl(GetDlgItem(ToId));
        }
        settings.copies = std::clamp(GetDlgItemInt(CopiesId), 1, 99);
        settings.isLandscape = IsDlgButtonChecked(LandscapeId);
        settings.printer = m_printers.GetWindowText();
        if (settings.printer == PdfLabel) {
            // An empty printer name together with a path is what IsFile takes for PDF output. If
            // the file dialog is cancelled the box stays open, and the next OK reads the printer
            // name afresh.
            settings.printer.clear();
            CFileDialog file(false, "pdf", settings.pdfPath, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, "PDF 文件(*.pdf)|*.pdf||", this);
            if (file.DoModal() != IDOK)
                return;
            settings.pdfPath = file.GetPathName();
        }
        EndDialog(IDOK);
    }

    DECLARE_MESSAGE_MAP()

private:
    CComboBox m_printers;
};

BEGIN_MESSAGE_MAP(CPrintBox, CDialog)
    ON_CONTROL_RANGE(BN_CLICKED, AllId, PagesId, OnRange)
END_MESSAGE_MAP()

} // namespace

int CPrintDialog::DoModal()
{
    CPrintBox box(m_parent, m_settings);
    if (box.DoModal() != IDOK)
        return IDCANCEL;
    m_settings = box.settings;
    return IDOK;
}

// ---- The job

struct CPrintJob::Job
{
    // Page units are 1/96 inch and the picture has 200 pixels to the inch: a printable width of 8
    // inches is 768 units and 1600 pixels.
    static constexpr double Ratio = 200 / 96.0; // picture pixels for one of the page

    QBuffer pdf; // reaches the disk when it is whole
    std::unique_ptr<QPagedPaintDevice> paper;
    // Declared after pdf and paper, so it is destroyed before them. A painter must not outlive its
    // device, nor the PDF writer its buffer.
    QPainter painter;
    PrintSettings settings;
    int page = 0; // the last one begun
    int printed = 0;
    CBitmap picture;
    CDC dc;

    QSize PageSize() const { return (paper->pageLayout().paintRect(QPageLayout::Inch).size() * 96).toSize(); }
    bool IsFile() const { return settings.printer.empty() && !settings.pdfPath.empty(); }
    bool IsWanted() const { return page >= settings.firstPage && (settings.lastPage == 0 || page <= settings.lastPage); }
};

CPrintJob::CPrintJob() = default;
// A job still open is completed here, which also writes its PDF file, but the result is lost. Call
// End to learn of a failure.
CPrintJob::~CPrintJob() { End(); }

bool CPrintJob::Start(const PrintSettings& settings, std::string_view title)
{
    loop::Start();
    End();
    // Held locally until painting has begun, so a failed Start leaves no job and StartPage then
    // returns null.
    auto job = std::make_unique<Job>();
    job->settings = settings;
    if (job->IsFile()) {
        job->pdf.open(QIODevice::WriteOnly);
        auto file = std::make_unique<QPdfWriter>(&job->pdf);
        file->setTitle(ToQt(title));
        job->paper = std::move(file);
    } else {
        auto printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
        // With no name given, QPrinter stays with its default printer.
        if (!settings.printer.empty())
            printer->setPrinterName(ToQt(settings.printer));
        printer->setDocName(ToQt(title));
        printer->setCopyCount(std::max(1, settings.copies));
        if (!printer->isValid())
            return false;
        job->paper = std::move(printer);
    }
    // Size and orientation are set before begin, so they already hold for the first page.
    job->paper->setPageSize(QPageSize(QPageSize::A4));
    job->paper->setPageOrientation(settings.isLandscape ? QPageLayout::Landscape : QPageLayout::Portrait);
    if (!job->painter.begin(job->paper.get()))
        return false;
    m_job = std::move(job);
    return true;
}

CSize CPrintJob::GetPageSize() const { return m_job ? FromQt(m_job->PageSize()) : CSize(); }

CDC* CPrintJob::StartPage()
{
    if (!m_job)
        return nullptr;
    Job& job = *m_job;
    // Counts skipped pages too, because IsWanted compares with page numbers of the document.
    ++job.page;
    const QSize size = job.PageSize();
    job.picture.CreateCompatibleBitmap(nullptr, size.width(), size.height());
    CBitmap::Surface& surface = *job.picture.GetSurface();
    // Replaces the bitmap's image with a finer one. The ratio set below lets the caller go on
    // drawing in page units.
    surface.image = QImage((QSizeF(size) * Job::Ratio).toSize(), QImage::Format_RGB32);
    surface.image.fill(Qt::white);
    surface.ratio = Job::Ratio;
    job.dc.CreateCompatibleDC(nullptr);
    job.dc.SelectObject(&job.picture);
    return &job.dc;
}

void CPrintJob::EndPage()
{
    if (!m_job || m_job->picture.IsEmpty())
        return;
    Job& job = *m_job;
    job.dc.SelectObject(static_cast<CBitmap*>(nullptr));
    if (!job.IsWanted())
        return;
    // The first sheet exists since begin, so a new one is needed only from the second printed page
    // on. With pages 3 to 4 chosen, page 3 uses the first sheet and page 4 asks for another;
    // counting by page would put a blank sheet in front.
    if (job.printed++)
        job.paper->newPage();
    // Only the size is used, since the painter's origin already lies at the corner of the
    // printable area.
    const QRectF room(QPointF(), job.paper->pageLayout().paintRectPixels(job.paper->logicalDpiX()).size());
    job.painter.drawImage(room, job.picture.GetSurface()->image);
}

bool CPrintJob::End()
{
    if (!m_job)
        return false;
    // Taken out of m_job first, so the job is over whatever the outcome and a second End returns
    // false.
    const std::unique_ptr<Job> job = std::move(m_job);
    // The painter must end first, as that completes the PDF data in the buffer. If it fails, the
    // target file is not touched.
    return job->painter.end() && (!job->IsFile() || files::Replace(job->settings.pdfPath, job->pdf.data().toStdString()));
}
