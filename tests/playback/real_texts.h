#pragma once

#include "core/res_id.h"

#include <fstream>
#include <map>
#include <string>

// Lets resource texts be found without the resource library, which takes a platform: from the source
// of playback's texts.
class RealTexts {
public:
    RealTexts() { SetResourceTextFinder(Find); }
    ~RealTexts() { SetResourceTextFinder(nullptr); }

private:
    static String Find(const ResId& id) {
        static const std::map<int, std::string> texts = Read();
        const auto found = texts.find(id.Number());
        return found == texts.end() ? String() : String(found->second.c_str());
    }
    static std::map<int, std::string> Read() {
        std::map<int, std::string> texts;
        std::ifstream file("resources/texts/playback.txt");
        for (std::string line; std::getline(file, line);)
            if (!line.empty() && line[0] != '#') texts[std::stoi(line)] = line.substr(line.find(' ') + 1);
        return texts;
    }
};
