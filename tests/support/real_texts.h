/*
 * Installs a text finder for as long as a RealTexts object lives. The destructor sets none rather
 * than the former one, so two objects must not overlap. The path is relative: run from the folder
 * that holds resources.
 */
#pragma once

#include "core/resources/res_id.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <string>

// Lets resource texts be found without the resource library, which takes a platform: from the
// sources of all texts.
class RealTexts {
public:
    RealTexts() { SetResourceTextFinder(Find); }
    ~RealTexts() { SetResourceTextFinder(nullptr); }

private:
    static String Find(const ResId& id) {
        // Read at the first lookup, then kept for the rest of the run, also for later objects.
        static const std::map<int, std::string> texts = Read();
        const auto found = texts.find(id.Number());
        return found == texts.end() ? String() : String(found->second.c_str());
    }
    static std::map<int, std::string> Read() {
        std::map<int, std::string> texts;
        for (const auto& entry : std::filesystem::directory_iterator("resources/texts")) {
            std::ifstream file(entry.path());
            for (std::string line; std::getline(file, line);)
                if (!line.empty() && isdigit(line[0]))
                    texts[std::stoi(line)] = line.substr(line.find(' ') + 1);
        }
        return texts;
    }
};
