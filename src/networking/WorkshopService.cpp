#include "networking/WorkshopService.h"

#include "engine/base/DateTime.h"

namespace tovrik {

IWorkshopService::~IWorkshopService() {
    if (WorkshopServices::platform == this) WorkshopServices::Set(nullptr);
    if (WorkshopServices::current == this) WorkshopServices::current = nullptr;
}

IWorkshopService* WorkshopServices::Wrap(IWorkshopService* service) {
    return service && decorator ? decorator(service) : service;
}

void WorkshopServices::Set(IWorkshopService* service) {
    platform = service;
    current = Wrap(platform);
}

void WorkshopServices::Decorate(Decorator wrap) {
    decorator = std::move(wrap);
    current = Wrap(platform);
}

void WorkshopServices::ResetState() {
    current = nullptr;
    platform = nullptr;
    decorator = nullptr;
}

bool WorkshopFreshness::Within(std::uint32_t stamp, std::int64_t now) {
    constexpr std::int64_t windowSeconds = std::int64_t{WindowDays} * 86'400;
    return stamp != 0 && now - static_cast<std::int64_t>(stamp) <= windowSeconds;
}

WorkshopBadge WorkshopFreshness::For(const WorkshopEntry& entry) {
    const std::int64_t now = Clock::UtcNow().UnixSeconds();
    if (Within(entry.publishedAt, now)) return WorkshopBadge::New;
    if (entry.publishedAt < entry.updatedAt && Within(entry.updatedAt, now)) return WorkshopBadge::Updated;
    return WorkshopBadge::None;
}

}  // namespace tovrik
