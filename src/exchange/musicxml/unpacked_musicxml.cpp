/*
 * Finds out whether a MusicXML file is a packed archive and, if so, writes the score inside it to
 * a temporary file that takes the place of the original. The constructor reads the archive, looks
 * up the name of the score in its list and extracts it. If a step yields nothing, the object goes
 * on with the file it was given.
 */
#include "exchange/musicxml/unpacked_musicxml.h"

#include "core/files/stream.h"
#include "core/files/zip_archive.h"

#include <string>

namespace {

constexpr size_t kLargestScore = 512 << 20;

// Empty for other files.
ZipArchive::Bytes ReadArchive(const DiskFile& file) {
    // Only the signature is read at first, so a large plain file isn't loaded just to be turned
    // down.
    Stream stream(file.GetPathString(), kOpenBinary);
    const int64_t size = stream.IsOpen() ? stream.Size() : 0;
    if (size <= 0 || size > static_cast<int64_t>(kLargestScore)) return {};
    ZipArchive::Bytes bytes(ZipArchive::kSignatureSize);
    stream.Read(bytes.data(), bytes.size());
    if (!ZipArchive::IsZip(bytes)) return {};
    bytes.resize(static_cast<size_t>(size));
    stream.Read(bytes.data() + ZipArchive::kSignatureSize,
                bytes.size() - ZipArchive::kSignatureSize);
    return bytes;
}

// <rootfile full-path="score.xml"/>: the first one is the score.
std::string FindNameOfScore(const ZipArchive& archive) {
    constexpr size_t largestList = 1 << 20;
    const auto list = archive.Read("META-INF/container.xml", largestList);
    if (!list) return {};
    const std::string text(list->begin(), list->end());
    // A search from npos finds nothing, so a missing element needs no test of its own before the
    // one below.
    const size_t attribute = text.find("full-path", text.find("<rootfile "));
    const size_t start = text.find_first_of("'\"", attribute);
    if (attribute == std::string::npos || start == std::string::npos) return {};
    // The value ends with the same kind of quote that opened it; the other kind can be part of the
    // name.
    const size_t end = text.find(text[start], start + 1);
    return end == std::string::npos ? std::string() : text.substr(start + 1, end - start - 1);
}

} // namespace

UnpackedMusicXML::UnpackedMusicXML(const DiskFile& file) : file_(file) {
    const ZipArchive archive(ReadArchive(file));
    const auto score = archive.Read(FindNameOfScore(archive), kLargestScore);
    if (!score) return;
    const DiskFile unpacked = DiskFile::CreateTemporary(u"xml");
    Stream stream(unpacked.GetPathString(), kOpenOut | kOpenTruncate | kOpenBinary);
    stream.Write(score->data(), score->size());
    if (!stream.Close()) {
        unpacked.Delete();
        return;
    }
    // Both are set only once the file is completely written: the destructor deletes by this flag,
    // and must not touch the file that was given.
    file_ = unpacked;
    isTemporary_ = true;
}

UnpackedMusicXML::~UnpackedMusicXML() {
    if (isTemporary_) file_.Delete();
}
