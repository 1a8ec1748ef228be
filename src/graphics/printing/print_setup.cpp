/*
 * Keeps the chosen printer and its settings in a PRINTDLG record. The record owns two blocks of
 * global memory, hDevNames for the printer and hDevMode for its settings, and methods lock them
 * while they work. Settings pass in and out as DevicePrintSettings, while paper sizes and ports
 * are asked of the system each time. Copying a setup duplicates both blocks, so a copy can be
 * changed for a trial. One setup is shared by the whole application.
 */
#include "graphics/printing/print_setup.h"

#include "core/logging/exceptions.h"
#include "platform/gdi.h"
#include "platform/printing.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

namespace {

// Gives null for no memory, for an empty block and when allocation fails; the setup then simply
// lacks that block.
HGLOBAL Duplicate(HGLOBAL memory) {
    const auto size = memory ? GlobalSize(memory) : 0;
    const HGLOBAL copy = size ? GlobalAlloc(GMEM_MOVEABLE, size) : nullptr;
    if (!copy) return nullptr;
    std::memcpy(GlobalLock(copy), GlobalLock(memory), size);
    GlobalUnlock(copy);
    GlobalUnlock(memory);
    return copy;
}

// The record starts out zeroed, and PrintDlg needs its size filled in to accept it.
std::unique_ptr<PRINTDLG> EmptyRecord() {
    auto record = std::make_unique<PRINTDLG>();
    record->lStructSize = sizeof *record;
    return record;
}

// Offsets in DEVNAMES count characters, not bytes, hence the cast before the addition.
const WChar* TextAt(const DEVNAMES* names, WORD offset) {
    return reinterpret_cast<const WChar*>(names) + offset;
}

// Port and driver in capitals, both empty when the printer cannot be asked.
struct PrinterTexts {
    // Takes over the handle and closes it, so callers can pass the result of OpenPrinter directly.
    explicit PrinterTexts(HANDLE printer) {
        DWORD needed = 0;
        if (!printer) return;
        // Without a buffer this call just reports how many bytes are needed.
        GetPrinter(printer, 2, nullptr, 0, &needed);
        // Elements of 8 bytes align the buffer for the pointers in the record. The extra one
        // rounds up: 20 bytes give 20 / 8 + 1 = 3 elements.
        std::vector<uint64_t> buffer(needed / sizeof(uint64_t) + 1);
        auto* info = reinterpret_cast<PRINTER_INFO_2*>(buffer.data());
        if (needed > 0 && GetPrinter(printer, 2, info, needed, &needed)) {
            port = String(info->pPortName).ToUpper();
            driver = String(info->pDriverName).ToUpper();
        }
        ClosePrinter(printer);
    }

    String port;
    String driver;
};

// Value has to be the type that the capability delivers, such as WORD for DC_PAPERS and POINT for
// DC_PAPERSIZE, since the system writes straight into the vector.
template <class Value>
std::vector<Value> AskPrinter(const DEVNAMES* names, WORD capability) {
    const WChar* device = TextAt(names, names->wDeviceOffset);
    const WChar* port = TextAt(names, names->wOutputOffset);
    // The first call counts and the second fills. A result of -1 from either one throws; 0 gives
    // an empty list.
    int count = DeviceCapabilities(device, port, capability, nullptr, nullptr);
    std::vector<Value> values(static_cast<size_t>(std::max(count, 0)));
    if (count > 0) count = DeviceCapabilities(device, port, capability, values.data(), nullptr);
    if (count == -1) throw CommonDialogException(u"DeviceCapabilties() failed in PrintSetup");
    return values;
}

PrintSetup& ApplicationSetup() {
    // Created on first use, so the default printer is not looked up before somebody needs it.
    static PrintSetup setup;
    return setup;
}

} // namespace

// Locks a block for as long as the object lives. Null memory gives a null record, which callers
// must test for. Locks are counted, so nested ones work: CreatePrinterDC holds the names while
// GetDeviceName locks them again.
template <class Record>
class PrintSetup::Locked {
public:
    explicit Locked(HGLOBAL memory)
        : memory_(memory), record_(memory ? static_cast<Record*>(GlobalLock(memory)) : nullptr) {}
    ~Locked() {
        if (record_) GlobalUnlock(memory_);
    }
    // A copy would unlock the same block a second time.
    Locked(const Locked&) = delete;
    Locked& operator=(const Locked&) = delete;

    Record* Get() const { return record_; }
    Record* operator->() const { return record_; }
    explicit operator bool() const { return record_ != nullptr; }

private:
    HGLOBAL memory_;
    Record* record_;
};

PrintSetup::PrintSetup() : record_(EmptyRecord()) {
    LoadDefaultPrinter();
}

PrintSetup::PrintSetup(const PrintSetup& other) : record_(EmptyRecord()) {
    *this = other;
}

PrintSetup& PrintSetup::operator=(const PrintSetup& other) {
    // Without this, Reset would free the very blocks that are to be copied.
    if (this == &other) return *this;
    Reset();
    *record_ = *other.record_;
    // The record copied above brought the other setup's handles with it. Duplicates replace them,
    // or both setups would free the same memory.
    record_->hDevMode = Duplicate(other.record_->hDevMode);
    record_->hDevNames = Duplicate(other.record_->hDevNames);
    record_->printTemplate = 0; // belongs to one dialog
    return *this;
}

PrintSetup::~PrintSetup() {
    Reset();
}

void PrintSetup::Reset() {
    if (record_->hDevMode) GlobalFree(record_->hDevMode);
    if (record_->hDevNames) GlobalFree(record_->hDevNames);
    // The fresh record also drops the freed handles, so a second Reset does no harm.
    record_ = EmptyRecord();
}

void PrintSetup::LoadDefaultPrinter() {
    // PrintDlg gives the default printer only when both handles are null.
    Reset();
    // With this flag PrintDlg fills in the record without showing a dialog. It is taken away
    // afterwards so that a later call does show one.
    record_->Flags |= PD_RETURNDEFAULT;
    PrintDlg(record_.get());
    record_->Flags &= ~PD_RETURNDEFAULT;
}

std::vector<String> PrintSetup::GetPrinterNames() {
    DWORD needed = 0;
    DWORD count = 0;
    EnumPrinters(PRINTER_ENUM_LOCAL, nullptr, 2, nullptr, 0, &needed, &count);
    std::vector<PRINTER_INFO_2> printers(needed / sizeof(PRINTER_INFO_2));
    if (!EnumPrinters(PRINTER_ENUM_LOCAL, nullptr, 2, printers.data(), needed, &needed, &count))
        return {};
    std::vector<String> names;
    for (const PRINTER_INFO_2& printer : printers)
        names.emplace_back(printer.pPrinterName);
    return names;
}

// The old names are freed only once the new ones exist, so a failure keeps the former choice. The
// settings block is left alone.
bool PrintSetup::ChoosePrinter(const String& name) {
    const HGLOBAL names = CreateDeviceNames(name.Chars());
    if (!names) return false;
    if (record_->hDevNames) GlobalFree(record_->hDevNames);
    record_->hDevNames = names;
    return true;
}

String PrintSetup::GetDeviceName() const {
    const Locked<DEVNAMES> names(record_->hDevNames);
    return names ? String(TextAt(names.Get(), names->wDeviceOffset)) : String();
}

// The caller owns the result and has to delete it. The port is left unchanged when there are no
// names. Missing settings are passed as null, which means the driver's defaults.
HDC PrintSetup::CreatePrinterDC(String& port) const {
    const Locked<DEVNAMES> names(record_->hDevNames);
    const Locked<DEVMODE> mode(record_->hDevMode);
    const String device = GetDeviceName();
    if (names) port = TextAt(names.Get(), names->wOutputOffset);
    const HDC dc =
        device.IsNotEmpty() ? CreateDC(u"WINSPOOL", device.Chars(), nullptr, mode.Get()) : nullptr;
    if (!dc) throw Exception(String());
    return dc;
}

// Null without a usable printer; otherwise the caller must close the handle.
HANDLE PrintSetup::OpenPrinter() const {
    HANDLE printer = nullptr;
    return ::OpenPrinter(GetDeviceName().Chars(), &printer, nullptr) ? printer : nullptr;
}

bool PrintSetup::IsLandscape() const {
    const Locked<DEVMODE> mode(record_->hDevMode);
    return mode && mode->dmOrientation == DMORIENT_LANDSCAPE;
}

void PrintSetup::SetOrientation(int landscape) {
    const Locked<DEVMODE> mode(record_->hDevMode);
    // Any number other than 0 and 1 leaves the orientation as it is.
    if (mode && (landscape == 0 || landscape == 1))
        mode->dmOrientation = landscape ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT;
}

bool PrintSetup::IsFilePrinter() const {
    const PrinterTexts printer(OpenPrinter());
    return printer.port.Contains(u"FILE:") || printer.driver.Contains(u"HTML");
}

bool PrintSetup::IsPdfPrinter() const {
    const PrinterTexts printer(OpenPrinter());
    for (const String& text : {printer.port, printer.driver})
        if (text.Contains(u"ACROBAT") || text.Contains(u"PDF")) return true;
    return false;
}

void PrintSetup::GetPaperSize(int& width, int& length) const {
    const Locked<DEVNAMES> names(record_->hDevNames);
    const Locked<DEVMODE> mode(record_->hDevMode);
    // Without a printer or settings, the caller's width and length stay as they were.
    if (!names || !mode) return;
    const std::vector<WORD> codes = AskPrinter<WORD>(names.Get(), DC_PAPERS);
    const std::vector<POINT> sizes = AskPrinter<POINT>(names.Get(), DC_PAPERSIZE);
    if (sizes.empty()) return;
    // Both lists have the same order, so the place of a code is also that of its size.
    const auto found = std::find(codes.begin(), codes.end(), static_cast<WORD>(mode->dmPaperSize));
    // A paper that the printer does not know has the size of its last one.
    const size_t index = std::min(static_cast<size_t>(found - codes.begin()), sizes.size() - 1);
    width = sizes[index].x;
    length = sizes[index].y;
}

// Replaces the wanted size, in millimetres, by the one the printer would really use, or by 0 for
// both sides when it cannot be opened.
void PrintSetup::FindPaper(float& width, float& length) const {
    constexpr float perMillimetre = 10, perInch = 25.4F;
    DevicePrintSettings device;
    device.paperWidth = static_cast<int>(std::lround(width * perMillimetre));
    device.paperLength = static_cast<int>(std::lround(length * perMillimetre));
    // Without an orientation the sides are not exchanged: 297 by 210 mm reaches a PDF printer as
    // 2970 by 2100, but others as 2100 by 2970 with landscape set.
    device.hasOrientation = !IsPdfPrinter();
    device.isLandscape = width > length;
    // The trial changes a copy, so this setup keeps its paper.
    PrintSetup asked = *this;
    asked.WriteDeviceSettings(device, {});
    width = length = 0;
    try {
        String port;
        const HDC dc = asked.CreatePrinterDC(port);
        // Converts pixels to millimetres: 4960 pixels at 600 per inch are 4960 * 25.4 / 600 =
        // 209.97.
        const auto measure = [dc](int extent, int density) {
            return static_cast<float>(GetDeviceCaps(dc, extent)) * perInch /
                   static_cast<float>(GetDeviceCaps(dc, density));
        };
        width = measure(PHYSICALWIDTH, LOGPIXELSX);
        length = measure(PHYSICALHEIGHT, LOGPIXELSY);
        DeleteDC(dc);
    } catch (const Exception&) { // it has gone meanwhile
    }
}

bool PrintSetup::HasPaper(float width, float length) const {
    // Sizes come back from whole pixels and seldom match exactly, so differences below 3 mm are
    // accepted.
    constexpr float same = 3;
    float foundWidth = width, foundLength = length;
    FindPaper(foundWidth, foundLength);
    return std::abs(foundWidth - width) < same && std::abs(foundLength - length) < same;
}

// Members that the driver does not mark as valid in dmFields leave the settings as they were. The
// result is true when the dialog changed the number of copies.
bool PrintSetup::ReadDeviceSettings(DevicePrintSettings& settings,
                                    const PrintDialogOptions& options) {
    const Locked<DEVMODE> mode(record_->hDevMode);
    const DWORD fields = mode ? mode->dmFields : 0;
    if (fields & DM_ORIENTATION) {
        settings.hasOrientation = true;
        settings.isLandscape = mode->dmOrientation != DMORIENT_PORTRAIT;
    }
    if (fields & DM_PAPERSIZE) settings.paperCode = mode->dmPaperSize;
    if (fields & DM_PAPERLENGTH) settings.paperLength = mode->dmPaperLength;
    if (fields & DM_PAPERWIDTH) settings.paperWidth = mode->dmPaperWidth;

    // When the driver has no collating of its own, the flag in the record means that the program
    // has to do it.
    const bool collatesItself = !(fields & DM_COLLATE) && record_->Flags & PD_COLLATE;
    settings.collates = fields & DM_COLLATE ? mode->dmCollate != 0 : collatesItself;
    settings.programCollates = collatesItself;

    // WriteCopies leaves a 1 on the side that does not make the copies, so the larger number is
    // the real one.
    const int before = std::max<int>(record_->nCopies, fields & DM_COPIES ? mode->dmCopies : 0);
    settings.copies = before;
    if (options.isUsed)
        settings.copies = WriteCopies(mode.Get(), options.copies, !settings.programCollates);
    settings.programCopies = record_->nCopies;
    settings.usesDefaultPrinter = options.isUsed && options.usesDefaultPrinter;
    return options.isUsed && settings.copies != before;
}

// Either the printer makes the copies or the program does; the other side is told to make one.
int PrintSetup::WriteCopies(DEVMODE* mode, int copies, bool byPrinter) {
    const bool canPrinter = mode && mode->dmFields & DM_COPIES;
    const bool isPrinters = canPrinter && byPrinter;
    // Three copies become dmCopies 3 and nCopies 1 if the printer makes them, otherwise dmCopies
    // 1, where there is such a member, and nCopies 3.
    if (canPrinter) mode->dmCopies = static_cast<int16_t>(isPrinters ? copies : 1);
    record_->nCopies = static_cast<WORD>(isPrinters ? 1 : copies);
    return copies;
}

void PrintSetup::WriteDeviceSettings(const DevicePrintSettings& settings,
                                     const PrintDialogOptions& options) {
    const bool toNoFile = options.isUsed && options.cannotPrintToFile;
    record_->Flags =
        toNoFile ? record_->Flags | PD_DISABLEPRINTTOFILE : record_->Flags & ~PD_DISABLEPRINTTOFILE;
    // Once the dialog was used, its number goes before that of the settings.
    const int copies = options.isUsed ? options.copies : settings.copies;
    const Locked<DEVMODE> mode(record_->hDevMode);
    // The wish goes to the driver if it can collate, otherwise into the flag that
    // ReadDeviceSettings takes as work for the program.
    const bool hasCollate = mode && mode->dmFields & DM_COLLATE;
    if (hasCollate)
        mode->dmCollate = settings.collates;
    else
        record_->Flags =
            settings.collates ? record_->Flags | PD_COLLATE : record_->Flags & ~PD_COLLATE;
    if (mode && mode->dmFields & DM_COPIES)
        mode->dmCopies = static_cast<int16_t>(copies);
    else
        record_->nCopies = static_cast<WORD>(copies);
    if (!mode) return;

    // dmDeviceName has room for 32 characters, so 31 remain beside the terminating zero that is
    // copied along.
    const String device = GetDeviceName().First(31);
    std::copy_n(device.Chars(), device.Length() + 1, mode->dmDeviceName);
    // Values whose bit is cleared are ignored by the driver. DM_PAPERSIZE is not set again, since
    // the paper is given by its measures.
    mode->dmFields &= ~(DM_ORIENTATION | DM_PAPERSIZE | DM_PAPERLENGTH | DM_PAPERWIDTH);
    if (settings.hasOrientation) {
        mode->dmFields |= DM_ORIENTATION;
        mode->dmOrientation = settings.isLandscape ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT;
    }
    // The left edge is the long one in portrait, which is DMDUP_VERTICAL, and the short one in
    // landscape, DMDUP_HORIZONTAL.
    mode->dmFields |= DM_DUPLEX;
    // Turned over like the pages of a book: at the left edge.
    mode->dmDuplex = !settings.isTwoSided   ? DMDUP_SIMPLEX
                     : settings.isLandscape ? DMDUP_HORIZONTAL
                                            : DMDUP_VERTICAL;
    if (settings.paperWidth <= 0 || settings.paperLength <= 0) return;
    const bool isTurned = settings.hasOrientation && settings.isLandscape;
    mode->dmFields |= DM_PAPERLENGTH | DM_PAPERWIDTH;
    // The members have 16 bits, so larger values are capped at 32767 instead of turning negative.
    const auto width = static_cast<int16_t>(std::min<int>(settings.paperWidth, INT16_MAX));
    const auto length = static_cast<int16_t>(std::min<int>(settings.paperLength, INT16_MAX));
    // The driver wants the sheet as it is before turning: a landscape page of 2970 by 2100 is
    // written as 2100 by 2970.
    mode->dmPaperWidth = isTurned ? length : width;
    mode->dmPaperLength = isTurned ? width : length;
}

void GetApplicationPrintSetup(PrintSetup& target) {
    // The target gets a copy, so its changes reach the application only through
    // SetApplicationPrintSetup.
    target = ApplicationSetup();
}

void SetApplicationPrintSetup(const PrintSetup& source) {
    ApplicationSetup() = source;
}
