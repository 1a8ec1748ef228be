/*
 * Loads a whole score file into memory for ScoreInStream to parse, and puts the finished bytes of
 * a written score on disk in one go. Reading checks the first bytes and the size before it takes
 * in the rest, and writing touches the file only in Close.
 */
#include "document/score_file.h"

#include "core/files/file_operations.h"
#include "core/files/stream.h"
#include "core/resources/res_id.h"
#include "score/stream/score_stream_errors.h"
#include "texts/document.h"

namespace {

constexpr size_t kMagicSize = 10;

std::vector<uint8_t> ReadStart(Stream& stream, size_t count) {
    std::vector<uint8_t> bytes(count);
    stream.Read(bytes.data(), count);
    // A file shorter than count gives a shorter vector, so callers never see bytes that were not
    // read.
    bytes.resize(stream.CountRead());
    return bytes;
}

std::vector<uint8_t> ReadFile(const DiskFile& file, bool allowText) {
    Stream stream(file.GetPath(), kOpenIn | kOpenBinary);
    if (!stream.IsGood())
        throw ScoreInException(String(ResId(Texts::CannotOpenScore), file.GetName()));
    // A huge file that is no score is not read for that.
    const int64_t size = stream.Size();
    if (!allowText && !ScoreInStream::HasMagic(ReadStart(stream, kMagicSize)))
        ScoreInStream::ThrowCorrupted();
    if (size > kGreatestFile) ScoreInStream::ThrowCorrupted();
    // The check of the first bytes has moved the stream on; without this the score would lack its
    // beginning.
    stream.Seek(0);
    return ReadStart(stream, static_cast<size_t>(size > 0 ? size : 0));
}

} // namespace

ScoreInFile::ScoreInFile(const DiskFile& file, const ScoreInForm& form)
    : ScoreInStream(ReadFile(file, form.allowText), form) {}

bool ScoreInFile::IsScoreFile(const DiskFile& file) {
    Stream stream(file.GetPath(), kOpenIn | kOpenBinary);
    return stream.IsGood() && HasMagic(ReadStart(stream, kMagicSize));
}

void ScoreOutFile::Close() {
    const std::vector<uint8_t> bytes = Finish();
    if (!ReplaceFileContents(file_.GetPath(), bytes.data(), bytes.size(), waitsForDisk_))
        throw ScoreOutException();
}
