#pragma once

#include "core/non_copyable.h"

#include <algorithm>
#include <memory>
#include <vector>

// Those who are told of an event, in the order in which they came. Listeners, and the list with its
// owner, may go while they are being told: nobody who has gone is called. Who comes meanwhile is
// told from the next time on.
template <typename Listener>
class ListenerList : NonCopyable {
public:
    ~ListenerList() { std::fill(listeners_->begin(), listeners_->end(), nullptr); }

    void Add(Listener& listener) { listeners_->push_back(&listener); }
    void Remove(const Listener& listener) {
        std::replace(listeners_->begin(), listeners_->end(), const_cast<Listener*>(&listener),
                     static_cast<Listener*>(nullptr));
        const bool isTelling = listeners_.use_count() > 1;
        if (!isTelling) std::erase(*listeners_, nullptr);
    }

    template <typename Tell>
    void TellAll(Tell tell) const {
        const std::shared_ptr<const std::vector<Listener*>> kept = listeners_;
        for (size_t i = 0, count = kept->size(); i < count; ++i)
            if (Listener* const listener = (*kept)[i]) tell(*listener);
    }

private:
    std::shared_ptr<std::vector<Listener*>> listeners_ = std::make_shared<std::vector<Listener*>>();
};
