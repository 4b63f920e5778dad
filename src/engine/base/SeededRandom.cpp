#include "engine/base/SeededRandom.h"

#include <cstdlib>
#include <random>

namespace tovrik {

namespace {

constexpr std::int64_t Range = 1'000'000'000, Start = 161'803'398;

std::int64_t Difference(std::int64_t a, std::int64_t b) { return a < b ? a - b + Range : a - b; }

std::mt19937_64& Generator() {
    thread_local std::mt19937_64 generator{std::random_device{}()};
    return generator;
}

}  // namespace

SeededRandom::SeededRandom(std::int64_t seed) {
    std::int64_t last = std::abs(Start - std::abs(seed)) % Range, next = 1;
    table[55] = last;
    for (std::size_t i = 1; i < 55; ++i) {
        std::int64_t& place = table[21 * i % 55];
        place = next;
        next = Difference(last, next);
        last = place;
    }
    for (int round = 0; round < 4; ++round)
        for (std::size_t i = 1; i <= 55; ++i) table[i] = Difference(table[i], table[1 + (i + 30) % 55]);
}

std::int32_t SeededRandom::Next(std::int32_t below) {
    first = first % 55 + 1;
    second = second % 55 + 1;
    table[first] = Difference(table[first], table[second]);
    return static_cast<std::int32_t>(static_cast<double>(table[first]) / Range * below);
}

float Chance::Value() { return static_cast<float>(Generator()() >> 40) * 0x1p-24f; }
float Chance::Range(float from, float to) { return from + (to - from) * Value(); }

int Chance::Range(int from, int below) {
    return below <= from ? from : std::uniform_int_distribution(from, below - 1)(Generator());
}

void Chance::Seed(std::uint64_t seed) { Generator().seed(seed); }

}  // namespace tovrik
