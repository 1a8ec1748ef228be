/*
 * Builds the list of import filters; whoever changes the order of the push_backs changes which
 * filter is asked first about a file.
 */
#include "exchange/import_filters.h"

#include "document/filters/intermediate_file_importer.h"
#include "document/filters/vellomar_filters.h"
#include "exchange/midi/midi_import_filter.h"
#include "exchange/musicxml/musicxml_import_filter.h"
#include "exchange/scan/opt_import_filter.h"

ImportFilterList MakeImportFilters(MIDIImportOptions& midi, const StringChannels& strings) {
    ImportFilterList filters;
    filters.push_back(std::make_unique<VellomarImportFilter>());
    filters.push_back(std::make_unique<IntermediateFileImporter>());
    // The options come by non-const reference, since they may change later; the strings are only
    // read.
    filters.push_back(std::make_unique<MIDIImportFilter>(midi, strings));
    filters.push_back(std::make_unique<MusicXMLImportFilter>());
    filters.push_back(std::make_unique<OPTImportFilter>());
    return filters;
}
