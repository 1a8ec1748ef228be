#pragma once

#include "core/files/file_name.h"
#include "core/resources/res_id.h"

// A short sound that plays while the program goes on: a wave resource, or a wave file. One that is
// missing stays silent.
class Sound {
public:
    explicit Sound(const ResId& resource) : resource_(resource), isResource_(true) {}
    explicit Sound(const FileName& file) : file_(file), isResource_(false) {}

    void Play() const;

private:
    ResId resource_;
    FileName file_;
    bool isResource_;
};
