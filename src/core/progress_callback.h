#pragma once

#include <vector>

class String;

// Follows long work for whoever waits for it. What answers false wants the work to stop.
class ProgressCallback {
public:
    virtual ~ProgressCallback() = default;

    virtual void SetRange(int low, int high) = 0;
    virtual bool SetPositionAndMessage(int position, const String& message) = 0;
    virtual bool SetPosition(int position) = 0;
    // Work in several steps: where each but the last one ends, in percent of the whole. Every step
    // then starts with a range of its own.
    virtual void SetStages(const std::vector<int>& ends) = 0;
    virtual bool Advance(int delta) = 0;
    virtual void SetMessage(const String& message) = 0;
};
