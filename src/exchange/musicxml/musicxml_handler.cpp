/*
 * Builds a tree from the parser's events and passes it on in pieces: a measure as soon as it ends,
 * what remains as the header when the root ends. The open elements form a stack from the root to
 * the parser's place; within an element that is left out only the depth is counted. Faults, limits
 * and the user's wish to cancel are noted as the reason to stop, while events are still taken in
 * order, so whoever drives the parser has to ask for it.
 */
#include "exchange/musicxml/musicxml_handler.h"

#include "core/files/disk_file.h"
#include "core/progress_callback.h"
#include "core/resources/res_id.h"
#include "core/text/string_list.h"
#include "document/import/import_host.h"
#include "exchange/musicxml/nodes/score_partwise_node.h"
#include "exchange/musicxml/nodes/xml_node.h"
#include "texts/musicxml.h"

#include <algorithm>
#include <iterator>
#include <xercesc/framework/LocalFileInputSource.hpp>
#include <xercesc/framework/MemBufInputSource.hpp>
#include <xercesc/sax/SAXParseException.hpp>
#include <xercesc/sax2/Attributes.hpp>
#include <xercesc/util/XMLString.hpp>

namespace {

// Open and ignored elements count together, so nesting within an ignored one is limited as well.
constexpr int kDeepest = 1000;
constexpr int kElementsBetweenLooks = 200;
constexpr float kOldestVersion = 1;
constexpr float kNewestVersion = 1.1F;

constexpr const WChar* kPublicId = u"-//Recordare//DTD MusicXML";
constexpr const WChar* kHeaderElements[] = {
    u"work", u"movement-number", u"movement-title", u"identification", u"part-list",
    u"part", u"defaults"};

String Describe(int text, const xercesc::SAXParseException& fault) {
    StringList details;
    details.Append(String(fault.getMessage()));
    details.Append(String::FromInt(static_cast<int64_t>(fault.getLineNumber())));
    details.Append(String::FromInt(static_cast<int64_t>(fault.getColumnNumber())));
    return {ResId(text), details};
}

} // namespace

MusicXMLHandler::MusicXMLHandler(ScorePartwiseNode& partwise, const DiskFolder& documentTypes,
                                 ImportHost& host, bool& asksOnFaults)
    : partwise_(partwise), documentTypes_(documentTypes), host_(host), asksOnFaults_(asksOnFaults) {
}

MusicXMLHandler::~MusicXMLHandler() = default;

// The source is only pointed to and handed back to the function, so it has to live as long as
// elements are read.
void MusicXMLHandler::Follow(ProgressCallback& progress, const void* source, Position position) {
    progress_ = &progress;
    source_ = source;
    position_ = position;
}

void MusicXMLHandler::TellProgress() {
    // Counts ignored elements, too, so progress goes on through long stretches that are left out.
    if (!progress_ || ++elements_ % kElementsBetweenLooks != 0) return;
    // 3 GB, or 3221225472 bytes, would not fit into an int; as 3145728 units they do.
    constexpr XMLFilePos kUnit = 1024; // positions are integers, files can be large
    if (!progress_->SetPosition(static_cast<int>(position_(source_) / kUnit)))
        stop_ = Stop::Cancelled;
}

// What is wanted depends on the depth: one root, some of its children, only measures directly in a
// part, and everything further down. With another root the whole file is ignored and no header is
// ever set.
bool MusicXMLHandler::IsWanted(const String& name) const {
    if (open_.empty()) return name == u"score-partwise";
    if (open_.size() == 1)
        return std::ranges::any_of(kHeaderElements,
                                   [&](const WChar* each) { return name.Equals(each); });
    return !open_.back()->Is(u"part") || name == u"measure";
}

void MusicXMLHandler::startElement(const XMLCh*, const XMLCh* localName, const XMLCh*,
                                   const xercesc::Attributes& attributes) {
    // The element is still taken or counted, or its end would close another one.
    if (static_cast<int>(open_.size()) + ignored_ >= kDeepest) stop_ = Stop::NestedTooDeeply;
    const String name(localName);
    if (ignored_ > 0 || !IsWanted(name)) {
        // Everything inside an ignored element is counted whatever its name, so the count is back
        // at 0 just when that element ends.
        ++ignored_;
        return;
    }
    auto node = std::make_unique<XMLNode>(name);
    for (XMLSize_t i = 0; i < attributes.getLength(); ++i)
        node->AddAttribute(String(attributes.getQName(i)), String(attributes.getValue(i)));
    open_.push_back(std::move(node));
}

// Measures become what the score needs of them at once: their elements take many times the room.
void MusicXMLHandler::endElement(const XMLCh*, const XMLCh*, const XMLCh*) {
    TellProgress();
    if (ignored_ > 0) {
        --ignored_;
        return;
    }
    // Taken off the stack first, so that the last open element is now the parent, which decides
    // where the node goes.
    std::unique_ptr<XMLNode> node = std::move(open_.back());
    open_.pop_back();
    if (open_.empty())
        partwise_.SetHeader(std::move(node));
    else if (open_.back()->Is(u"part"))
        partwise_.AddMeasure(open_.back()->GetAttribute(u"id"), *node);
    else
        open_.back()->AddChild(std::move(node));
}

void MusicXMLHandler::characters(const XMLCh* text, XMLSize_t length) {
    // The parser can give one text in several pieces, so each is appended.
    if (ignored_ == 0 && !open_.empty())
        open_.back()->AppendText(TextRef(text, static_cast<int>(length)));
}

// Timewise files are refused before the version is looked at, even where any version is accepted.
// Version 1.1 is still known, 2.0 is newer.
MusicXMLHandler::Stop MusicXMLHandler::CheckType(const String& publicId) const {
    if (!publicId.Contains(kPublicId)) return Stop::NotMusicXML;
    if (publicId.Contains(u"Timewise")) return Stop::Timewise;
    if (isAnyVersionWanted_) return Stop::None;
    const float version = publicId.Mid(static_cast<unsigned>(WStrLength(kPublicId))).ToFloat();
    if (version < kOldestVersion) return Stop::OlderVersion;
    return version > kNewestVersion ? Stop::NewerVersion : Stop::None;
}

// The first one that is asked for is the file's own type. Everything else stays closed.
xercesc::InputSource* MusicXMLHandler::resolveEntity(const XMLCh* publicId, const XMLCh*) {
    if (isTypeKnown_) return nullptr;
    isTypeKnown_ = true;
    // A reason that is there already is kept.
    if (stop_ == Stop::None) stop_ = CheckType(String(publicId));
    const DiskFile type(documentTypes_, u"partwise.dtd");
    if (stop_ == Stop::None && type.Exists())
        return new xercesc::LocalFileInputSource(type.GetPathString().Chars());
    // Stands in for the type when reading is to stop or there is no such file. The source does not
    // copy the bytes, so they have to be static.
    static constexpr XMLByte kNothing[] = {' '};
    return new xercesc::MemBufInputSource(kNothing, sizeof kNothing, "nothing");
}

void MusicXMLHandler::internalEntityDecl(const XMLCh* name, const XMLCh* value) {
    const size_t length = xercesc::XMLString::stringLen(value);
    // The parser puts a percent sign before the names of parameter entities, which only serve
    // within the type.
    const bool isForText = name[0] != u'%';
    if (!isForText || length <= longestEntity_) return;
    // The limit becomes the length found: after 1500 over a limit of 1000, one of 1200 changes
    // nothing, and GetLongestEntity answers 1500.
    longestEntity_ = length;
    stop_ = Stop::LongEntity;
}

// Warnings come here as well. The flag belongs to the caller, and once it is false faults are
// passed over without a question.
void MusicXMLHandler::error(const xercesc::SAXParseException& fault) {
    if (stop_ != Stop::None || !asksOnFaults_) return;
    if (!host_.AskGoOn(Describe(Texts::MusicXMLRuleBrokenAt, fault), asksOnFaults_))
        stop_ = Stop::Cancelled;
}

void MusicXMLHandler::fatalError(const xercesc::SAXParseException& fault) {
    // Someone who has cancelled, or whose file is refused anyway, gets no message on top.
    if (stop_ == Stop::None) host_.ShowMessage(Describe(Texts::XMLErrorAt, fault));
    stop_ = Stop::Fault;
}
