/*
 * Runs the Xerces SAX2 parser over one file, piece by piece, with a MusicXMLHandler that fills the
 * partwise node and can ask for a stop. Read sets up limits, handler and parser, then turns an
 * exception into a message through Fail, or the handler's stop into a result through Judge. One
 * stop is met here instead: when an entity is longer than allowed, Read calls itself with a
 * greater length and fewer expansions. Both asksOnFaults_ and longestEntity_ are members, so they
 * carry over into that next round.
 */
#include "exchange/musicxml/musicxml_reader.h"

#include "core/progress_callback.h"
#include "core/resources/res_id.h"
#include "document/import/import_host.h"
#include "texts/musicxml.h"

#include <xercesc/framework/LocalFileInputSource.hpp>
#include <xercesc/framework/XMLPScanToken.hpp>
#include <xercesc/sax2/SAX2XMLReader.hpp>
#include <xercesc/sax2/XMLReaderFactory.hpp>
#include <xercesc/util/BinInputStream.hpp>
#include <xercesc/util/PlatformUtils.hpp>
#include <xercesc/util/SecurityManager.hpp>
#include <xercesc/util/XMLUni.hpp>

namespace {

using namespace xercesc;

// The parser's platform, while the program runs.
void StartParser() {
    // Set up by the first call and ended when the program's statics are destroyed, so each later
    // call costs nothing.
    static const struct Platform {
        Platform() { XMLPlatformUtils::Initialize(); }
        ~Platform() { XMLPlatformUtils::Terminate(); }
    } platform;
}

// Tells how much of it the parser has read.
class WatchedFile : public LocalFileInputSource {
public:
    using LocalFileInputSource::LocalFileInputSource;
    BinInputStream* makeStream() const override {
        return stream_ = LocalFileInputSource::makeStream();
    }
    // Takes a void pointer as the handler knows nothing of this class; what is passed must be the
    // WatchedFile itself. The position is 0 until the parser has asked for its stream.
    static XMLFilePos GetPosition(const void* file) {
        const BinInputStream* const stream = static_cast<const WatchedFile*>(file)->stream_;
        return stream ? stream->curPos() : 0;
    }

private:
    mutable BinInputStream* stream_ = nullptr; // the parser's
};

} // namespace

MusicXMLReader::Result MusicXMLReader::Read(ScorePartwiseNode& partwise, bool isChecked) {
    StartParser();
    if (!isChecked) asksOnFaults_ = false;                // the file is taken as it comes
    constexpr XMLSize_t kMostTextOfEntities = 10'000'000; // the longer they are, the fewer
    SecurityManager limits;
    // Length times number stays within the most text: 100 characters allow 100,000 expansions,
    // 10,000 characters only 1,000.
    limits.setEntityExpansionLimit(kMostTextOfEntities / longestEntity_);
    WatchedFile source(file_.GetPathString().Chars());
    MusicXMLHandler handler(partwise, documentTypes_, host_, asksOnFaults_);
    handler.Follow(progress_, &source, WatchedFile::GetPosition);
    handler.LimitEntities(longestEntity_);
    if (!isChecked) handler.AcceptAnyVersion();
    // Counted in kilobytes; the one added keeps the range from being empty for a file of less than
    // 1024 bytes.
    progress_.SetRange(0, static_cast<int>(file_.GetSize() / 1024) + 1);

    // The parser keeps pointers to the handler and the limits and no copies. It is declared after
    // them, and so is destroyed first.
    const std::unique_ptr<SAX2XMLReader> parser(XMLReaderFactory::createXMLReader());
    parser->setContentHandler(&handler);
    parser->setErrorHandler(&handler);
    parser->setEntityResolver(&handler);
    parser->setDeclarationHandler(&handler);
    parser->setFeature(XMLUni::fgXercesDynamic, true); // checks only what names its type
    parser->setFeature(XMLUni::fgSAX2CoreValidation, isChecked);
    parser->setFeature(XMLUni::fgXercesLoadExternalDTD, true); // letters have names there
    // Without this, the parser would open by itself whatever the handler's resolver turns down.
    parser->setFeature(XMLUni::fgXercesDisableDefaultEntityResolution, true);
    parser->setProperty(XMLUni::fgXercesSecurityManager, &limits);

    using Stop = MusicXMLHandler::Stop;
    try {
        XMLPScanToken place;
        bool goesOn = parser->parseFirst(source, place);
        // A stop takes effect between two pieces, so the handler needs no exception to end the
        // parse.
        while (goesOn && handler.GetStop() == Stop::None)
            goesOn = parser->parseNext(place);
        // Still unfinished means the handler stopped it; the reset ends the scan and lets go of
        // the source.
        if (goesOn) parser->parseReset(place);
    } catch (const SAXException& error) {
        return Fail({ResId(Texts::XMLErrorBecause), String(error.getMessage())});
    } catch (const XMLException& error) {
        return Fail({ResId(Texts::XMLErrorBecause), String(error.getMessage())});
    }
    if (handler.GetStop() != Stop::LongEntity) return Judge(handler.GetStop());
    constexpr size_t kFurther = 2; // else a file could have one longer than the other
    // If the longest entity met has 5,000 characters, the next round allows 10,000.
    longestEntity_ = kFurther * handler.GetLongestEntity();
    return Read(partwise, isChecked);
}

MusicXMLReader::Result MusicXMLReader::Fail(const String& message) const {
    host_.ShowMessage(message);
    return Result::Failed;
}

// For another version, yes gives ReadUnchecked and no gives Cancelled; nothing is read again here.
// A fault fails without a message of its own, unlike the other failures.
MusicXMLReader::Result MusicXMLReader::Judge(MusicXMLHandler::Stop stop) const {
    using Stop = MusicXMLHandler::Stop;
    const auto ask = [&](int question) {
        return host_.AskToOpenAnyway(ResId(question)) ? Result::ReadUnchecked : Result::Cancelled;
    };
    switch (stop) {
    case Stop::None:
        return Result::Read;
    case Stop::NotMusicXML:
        return Fail(ResId(Texts::IsNoMusicXML));
    case Stop::Timewise:
        return Fail(ResId(Texts::TimewiseMusicXML));
    case Stop::OlderVersion:
        return ask(Texts::OlderMusicXML);
    case Stop::NewerVersion:
        return ask(Texts::NewerMusicXML);
    case Stop::NestedTooDeeply:
    case Stop::LongEntity:
        return Fail(ResId(Texts::CannotReadXML));
    case Stop::Cancelled:
        return Result::Cancelled;
    case Stop::Fault:
        return Result::Failed;
    }
    return Result::Failed;
}
