// Text and records, each beside the least that any program would have to do. `allocations` counts those of one round.
#include <algorithm>
#include <benchmark/benchmark.h>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "Measure.h"
#include "engine/base/Binary.h"
#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Pixels.h"
#include "engine/base/Settings.h"
#include "engine/base/Workers.h"

namespace tovrik {
namespace {

const std::string Name = "Zoé la magnifique";

void FormatFloor(benchmark::State& state) {
    Measure(state, [] {
        char text[100];
        const int length = std::snprintf(text, sizeof text, "%s joue %.1f s sur %02d", Name.c_str(), 3.25, 7);
        benchmark::DoNotOptimize(std::string(text, std::size_t(length)));
    });
}
BENCHMARK(FormatFloor);

void FormatThreeHoles(benchmark::State& state) {
    Measure(state, [] { benchmark::DoNotOptimize(Format("{0} joue {1:0.0} s sur {2:00}", Name, 3.25f, 7)); });
}
BENCHMARK(FormatThreeHoles);

void FormatShort(benchmark::State& state) {
    Measure(state, [] { benchmark::DoNotOptimize(Format("{0:N0} pts", 12345)); });
}
BENCHMARK(FormatShort);

std::vector<std::uint8_t> Record() {
    BinaryWriter writer;
    for (int i = 0; i < 100; ++i) {
        writer.Int32(i);
        writer.Float(0.5f);
        writer.Text(Name);
    }
    return writer.Take();
}

void BinaryFloor(benchmark::State& state) {  // the texts alone, copied from known places
    const auto bytes = Record();
    Measure(state, [&] {
        for (std::size_t at = 9; at < bytes.size(); at += 9 + Name.size())
            benchmark::DoNotOptimize(std::string(reinterpret_cast<const char*>(&bytes[at]), Name.size()));
    });
}
BENCHMARK(BinaryFloor);

void BinaryReading(benchmark::State& state) {
    const auto bytes = Record();
    Measure(state, [&] {
        BinaryReader reader(bytes);
        while (reader.Left() > 0) {
            benchmark::DoNotOptimize(reader.Int32());
            benchmark::DoNotOptimize(reader.Float());
            benchmark::DoNotOptimize(reader.Text());
        }
    });
}
BENCHMARK(BinaryReading);

std::string Catalogue() {
    Json list = Json::Array();
    for (int i = 0; i < 1'000; ++i) {
        Json item = Json::Object();
        item.Set("id", i);
        item.Set("name", Name);
        item.Set("volume", 0.5f);
        list.items.push_back(std::move(item));
    }
    return list.Write();
}

void JsonFloor(benchmark::State& state) {  // one look at each byte
    const std::string text = Catalogue();
    Measure(state, [&] { benchmark::DoNotOptimize(std::count(text.begin(), text.end(), '"')); });
    state.SetBytesProcessed(std::int64_t(text.size()) * state.iterations());
}
BENCHMARK(JsonFloor);

void JsonParsing(benchmark::State& state) {
    const std::string text = Catalogue();
    Measure(state, [&] { benchmark::DoNotOptimize(Json::Parse(text)); });
    state.SetBytesProcessed(std::int64_t(text.size()) * state.iterations());
}
BENCHMARK(JsonParsing);

class DataFolder {
public:
    DataFolder() : folder(std::filesystem::temp_directory_path() / "tovrik-bench") {
        Files::SetDataFolder(folder);
        Settings::Reload();
        for (int i = 0; i < 200; ++i) Settings::SetText("Key" + std::to_string(i), Name);
    }
    ~DataFolder() {
        Workers::JoinAll();
        Files::DeleteFolder(folder);
        Files::SetDataFolder({});
        Settings::Reload();
    }
    const Path folder;
};

void SettingsFloor(benchmark::State& state) {  // the same bytes flushed to the disk, as a frame would wait for them
    const DataFolder data;
    Settings::Flush();
    const std::string text = *Files::ReadText(data.folder / "settings.json");
    Measure(state, [&] { Files::Replace(data.folder / "flushed", text); });
}
BENCHMARK(SettingsFloor)->UseRealTime();

void SettingsSaving(benchmark::State& state) {
    const DataFolder data;
    int value = 0;
    Measure(state, [&] {
        Settings::SetInt("Changing", ++value);
        Settings::Save();
    });
}
BENCHMARK(SettingsSaving)->UseRealTime();

void PictureShrinking(benchmark::State& state) {
    const Pixels photo(4'000, 3'000);
    Measure(state, [&] { benchmark::DoNotOptimize(PictureCodec::Scaled(photo, 512, 384)); });
}
BENCHMARK(PictureShrinking)->Unit(benchmark::kMillisecond);

void PictureFloor(benchmark::State& state) {  // the photo's bytes read once
    const Pixels photo(4'000, 3'000);
    Measure(state, [&] {
        std::uint64_t sum = 0;
        for (std::uint8_t byte : photo.rgba) sum += byte;
        benchmark::DoNotOptimize(sum);
    });
}
BENCHMARK(PictureFloor)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace tovrik
