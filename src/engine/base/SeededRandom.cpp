#include "engine/base/SeededRandom.h"

#include <limits>
#include <random>

namespace tovrik {

namespace {

constexpr std::int32_t Largest = std::numeric_limits<std::int32_t>::max();
constexpr std::int32_t GoldenSeed = 161'803'398;

// Differences of large seeds leave 32 bits and wrap around; players' draws depend on it.
std::int32_t Wrapped(std::int64_t value) { return static_cast<std::int32_t>(static_cast<std::uint32_t>(value)); }

std::int32_t Difference(std::int64_t a, std::int64_t b) {
    const std::int32_t difference = Wrapped(a - b);
    return difference < 0 ? difference + Largest : difference;
}

std::mt19937_64& Generator() {
    thread_local std::mt19937_64 generator{std::random_device{}()};
    return generator;
}

}  // namespace

SeededRandom::SeededRandom(std::int32_t seed) {
    const std::int32_t size = seed == std::numeric_limits<std::int32_t>::min() ? Largest : seed < 0 ? -seed : seed;
    std::int32_t last = GoldenSeed - size, next = 1;
    table[55] = last;
    for (int i = 1; i < 55; ++i) {
        std::int32_t& place = table[std::size_t(21 * i % 55)];
        place = next;
        next = Difference(last, next);
        last = place;
    }
    for (int round = 0; round < 4; ++round)
        for (std::size_t i = 1; i <= 55; ++i) table[i] = Difference(table[i], table[1 + (i + 30) % 55]);
}

std::int32_t SeededRandom::Next() {
    first = first % 55 + 1;
    second = second % 55 + 1;
    std::int32_t draw = Wrapped(std::int64_t(table[first]) - table[second]);
    if (draw == Largest) --draw;
    if (draw < 0) draw += Largest;
    return table[first] = draw;
}

double SeededRandom::NextDouble() { return Next() * (1.0 / Largest); }

std::int32_t SeededRandom::Next(std::int32_t below) { return static_cast<std::int32_t>(NextDouble() * below); }

std::int32_t SeededRandom::Next(std::int32_t from, std::int32_t below) {
    const std::int64_t range = std::int64_t(below) - from;
    if (range <= Largest) return from + Next(static_cast<std::int32_t>(range));
    // Wider than one draw reaches: a second draw gives the sign.
    std::int32_t wide = Next();
    if (Next() % 2 == 0) wide = -wide;
    const double sample = (wide + (Largest - 1.0)) / (2.0 * Largest - 1.0);
    return static_cast<std::int32_t>(static_cast<std::int64_t>(sample * double(range)) + from);
}

float Chance::Value() { return static_cast<float>(Generator()() >> 40) * 0x1p-24f; }
float Chance::Range(float from, float to) { return from + (to - from) * Value(); }

int Chance::Range(int from, int below) {
    return below <= from ? from : std::uniform_int_distribution(from, below - 1)(Generator());
}

void Chance::Seed(std::uint64_t seed) { Generator().seed(seed); }

}  // namespace tovrik
