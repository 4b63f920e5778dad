#include "engine/scene/Ref.h"

#include <cstdlib>
#include <cxxabi.h>
#include <memory>

#include "engine/base/Log.h"

namespace tovrik {

namespace {
std::vector<std::uint32_t>& freeSlots = *new std::vector<std::uint32_t>;
std::uint64_t lastIdentity = 0;
}  // namespace

Object::Object() : identity(++lastIdentity) {
    if (freeSlots.empty()) {
        slot = static_cast<std::uint32_t>(stamps.size());
        stamps.push_back(1);
    } else {
        slot = freeSlots.back();
        freeSlots.pop_back();
    }
    stamp = stamps[slot];
}

void Object::Expire() {
    if (!IsAlive()) return;
    ++stamps[slot];
    freeSlots.push_back(slot);
}

void LogException(const std::string& where) noexcept {
    try {
        throw;
    } catch (const std::exception& e) { Log::Error(where + ": " + e.what()); } catch (...) {
        Log::Error(where + ": unknown exception");
    }
}

std::string ReadableName(const std::type_info& type) {
    int status = 0;
    std::unique_ptr<char, void (*)(void*)> plain(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status),
                                                 std::free);
    if (!plain) return type.name();
    std::string name = plain.get();
    std::size_t end = name.find('<') == 0 ? name.npos : name.find('<');  // the arguments of a template stay whole
    std::size_t colons = name.rfind("::", end);
    return colons == name.npos ? name : name.substr(colons + 2);
}

}  // namespace tovrik
