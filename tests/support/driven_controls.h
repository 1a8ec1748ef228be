#pragma once

#include "support/driven_program.h"

#include <sstream>

// Finds controls of a driven program by their number or their label, in the topmost window that
// shows one.
class DrivenControls {
public:
    explicit DrivenControls(DrivenProgram& program) : program_(program) {}

    void Click(const std::string& name, int dx = 10, int dy = 8) {
        program_.Send("click " + PlaceOf(name, dx, dy) + " left\nidle\n");
    }
    void TypeInto(const std::string& name, const std::string& text) {
        Click(name);
        program_.Send("key ctrl+a\ntext " + text + "\n");
    }
    // On the screen, so far from the control's upper left corner.
    std::string PlaceOf(const std::string& name, int dx, int dy) {
        std::istringstream windows(program_.Send("idle\nwindows\n"));
        for (std::string line; std::getline(windows, line);) { // from the topmost window down
            std::istringstream words(line);
            std::string handle, parent, kind, control, width, height;
            int x = 0, y = 0;
            words >> handle >> parent >> kind >> control >> x >> y >> width >> height;
            const bool isShown = line.find("\tshown\t") != std::string::npos;
            if (isShown && (control == name || line.ends_with('\t' + name)))
                return std::to_string(x + dx) + " " + std::to_string(y + dy);
        }
        return "0 0";
    }

private:
    DrivenProgram& program_;
};
