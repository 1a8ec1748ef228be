#pragma once

#include "core/files/disk_folder.h"
#include "core/text/text.h"

#include <cstdint>
#include <memory>
#include <vector>
#include <xercesc/sax2/DefaultHandler.hpp>

class ImportHost;
class ProgressCallback;
class ScorePartwiseNode;
class XMLNode;

// Takes what the XML parser finds. Elements that no score needs are left out with all that is in
// them.
class MusicXMLHandler : public xercesc::DefaultHandler {
public:
    // Why there is no use in reading on. Exceptions would leave the parser with what it holds.
    enum class Stop {
        None,
        NotMusicXML,
        Timewise,
        OlderVersion,
        NewerVersion,
        NestedTooDeeply,
        LongEntity,
        Cancelled,
        Fault // that the user was told of
    };
    Stop GetStop() const { return stop_; }

    MusicXMLHandler(ScorePartwiseNode& partwise, const DiskFolder& documentTypes, ImportHost& host,
                    bool& asksOnFaults);
    ~MusicXMLHandler() override;

    // Answers how far the file is read, in bytes.
    using Position = XMLFilePos (*)(const void* source);
    void Follow(ProgressCallback& progress, const void* source, Position position);

    // Else only the known ones.
    void AcceptAnyVersion() { isAnyVersionWanted_ = true; }
    // Stops at a longer one, and tells its length.
    void LimitEntities(size_t length) { longestEntity_ = length; }
    size_t GetLongestEntity() const { return longestEntity_; }

private:
    void startElement(const XMLCh* uri, const XMLCh* name, const XMLCh* qualifiedName,
                      const xercesc::Attributes& attributes) override;
    void endElement(const XMLCh* uri, const XMLCh* name, const XMLCh* qualifiedName) override;
    void characters(const XMLCh* text, XMLSize_t length) override;
    xercesc::InputSource* resolveEntity(const XMLCh* publicId, const XMLCh* systemId) override;
    void internalEntityDecl(const XMLCh* name, const XMLCh* value) override;
    void warning(const xercesc::SAXParseException& fault) override { error(fault); }
    void error(const xercesc::SAXParseException& fault) override;
    void fatalError(const xercesc::SAXParseException& fault) override;
    void resetErrors() override {}

    bool IsWanted(const String& name) const;
    Stop CheckType(const String& publicId) const;
    void TellProgress();

    ScorePartwiseNode& partwise_;
    const DiskFolder documentTypes_;
    ImportHost& host_;
    bool& asksOnFaults_;
    ProgressCallback* progress_ = nullptr;
    const void* source_ = nullptr;
    Position position_ = nullptr;

    std::vector<std::unique_ptr<XMLNode>> open_; // the elements around the parser's place
    int ignored_ = 0;                            // those within one that is left out
    int elements_ = 0;
    size_t longestEntity_ = SIZE_MAX;
    bool isAnyVersionWanted_ = false;
    bool isTypeKnown_ = false;
    Stop stop_ = Stop::None;
};
