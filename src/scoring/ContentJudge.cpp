#include "scoring/ContentJudge.h"

#include <mutex>
#include <utility>

namespace tovrik {

namespace {
std::mutex guard;
std::shared_ptr<IContentJudge> current;
}  // namespace

std::shared_ptr<IContentJudge> ContentJudges::Current() {
    std::lock_guard lock(guard);
    return current;
}

void ContentJudges::SetCurrent(std::shared_ptr<IContentJudge> judge) {
    std::lock_guard lock(guard);
    std::swap(current, judge);  // the old one ends outside the lock, with the argument
}

}  // namespace tovrik
