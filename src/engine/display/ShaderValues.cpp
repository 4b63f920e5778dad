#include "engine/display/ShaderValues.h"

#include <map>
#include <string>

namespace tovrik {

std::uint32_t ShaderValues::NumberOf(std::string_view name) {
    static std::map<std::string, std::uint32_t, std::less<>> numbers;
    const auto known = numbers.find(name);
    return known != numbers.end() ? known->second : numbers.emplace(name, std::uint32_t(numbers.size())).first->second;
}

void ShaderValues::Set(std::uint32_t number, std::span<const float> numbers) {
    auto value = std::ranges::find(values, number, &Value::number);
    if (value == values.end()) value = values.insert(values.end(), {number, {}});
    std::copy_n(numbers.begin(), std::min(numbers.size(), MostNumbers), value->numbers.begin());
}

const std::array<float, ShaderValues::MostNumbers>* ShaderValues::Find(std::uint32_t number) const {
    const auto value = std::ranges::find(values, number, &Value::number);
    return value == values.end() ? nullptr : &value->numbers;
}

}  // namespace tovrik
