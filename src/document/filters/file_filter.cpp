/*
 * Puts the request back to the file it came with before each filter, so that nothing a failed
 * filter did to it reaches the next.
 */
#include "document/filters/file_filter.h"

#include "core/logging/errors.h"
#include "document/score.h"

std::unique_ptr<Score> ImportScore(const ImportFilterList& filters, ImportRequest& request) {
    const DiskFile file = request.file;
    for (const auto& filter : filters) {
        request.file = file;
        request.result.reset();
        request.isConverted = false;
        try {
            if (!filter->Import(request)) return nullptr;
        } catch (const std::exception& error) {
            // A filter can throw after it set a result; kept, it would be returned below.
            request.result.reset();
            ReportException(error);
            request.host->ShowMessage(String(error.what(), -1));
        }
        if (request.result) return std::move(request.result);
    }
    request.file = file;
    request.isDeclined = true;
    return nullptr;
}
