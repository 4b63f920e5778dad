#include "services/backend/PackArchive.h"

#include <algorithm>
#include <memory>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <zip.h>

#include "services/backend/Texts.h"

namespace tovrik::standin {

namespace {

// The phones' largest packs have a thousand files, and three thousand values in their manifest. A few kilobytes can
// mean a million of either, which take seconds and much memory.
constexpr std::size_t MostFiles = 5000;
constexpr std::ptrdiff_t MostValues = 50'000;

bool HasTooManyFiles(std::string_view archive) {
    constexpr std::string_view Entry = "PK\1\2";
    std::size_t files = 0;
    for (std::size_t at = archive.find(Entry); at != std::string_view::npos; at = archive.find(Entry, at + 1))
        if (++files > MostFiles) return true;
    return false;
}

bool HasTooManyValues(std::string_view json) {
    return std::ranges::count_if(json, [](char c) { return c == ',' || c == '[' || c == '{'; }) > MostValues;
}

}  // namespace

std::optional<PackManifest> ReadPackArchive(std::string_view archive) {
    constexpr zip_uint64_t MostManifestBytes = 1 << 20;
    if (HasTooManyFiles(archive)) return std::nullopt;
    zip_source_t* source = zip_source_buffer_create(archive.data(), archive.size(), 0, nullptr);
    if (!source) return std::nullopt;
    const std::unique_ptr<zip_t, decltype(&zip_discard)> opened(zip_open_from_source(source, ZIP_RDONLY, nullptr),
                                                                &zip_discard);
    if (!opened) {
        zip_source_free(source);
        return std::nullopt;
    }
    const zip_int64_t index = zip_name_locate(opened.get(), "theme.json", 0);
    if (index < 0) return std::nullopt;
    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(
        zip_fopen_index(opened.get(), static_cast<zip_uint64_t>(index), 0), &zip_fclose);
    if (!file) return std::nullopt;
    std::string text(MostManifestBytes, '\0');
    const zip_int64_t size = zip_fread(file.get(), text.data(), text.size());
    if (size <= 0) return std::nullopt;
    text.resize(static_cast<std::size_t>(size));
    if (HasTooManyValues(text)) return std::nullopt;

    const nlohmann::json manifest = nlohmann::json::parse(text, nullptr, false);
    if (!manifest.is_object()) return std::nullopt;
    const auto sounds = manifest.find("sounds");
    if (sounds == manifest.end() || !sounds->is_array() || sounds->empty()) return std::nullopt;
    const auto textOf = [&](const char* key) {
        const auto found = manifest.find(key);
        return found != manifest.end() && found->is_string() ? CleanText(found->get<std::string>(), 80) : std::string();
    };
    return PackManifest{
        .name = textOf("name"), .author = textOf("author"), .soundCount = static_cast<int>(sounds->size())};
}

std::string WriteArchive(const std::vector<ArchivedFile>& files) {
    const std::unique_ptr<zip_source_t, decltype(&zip_source_free)> written(
        zip_source_buffer_create(nullptr, 0, 0, nullptr), &zip_source_free);
    zip_source_keep(written.get());  // the archive lets go of it when it is closed
    zip_t* archive = zip_open_from_source(written.get(), ZIP_TRUNCATE, nullptr);
    if (!archive) throw std::runtime_error("No archive can be written");
    for (const ArchivedFile& file : files)
        zip_file_add(archive, file.name.c_str(),
                     zip_source_buffer(archive, file.content.data(), file.content.size(), 0), ZIP_FL_ENC_UTF_8);
    if (zip_close(archive) != 0) {
        zip_discard(archive);
        throw std::runtime_error("The archive can't be written");
    }
    zip_stat_t facts;
    zip_source_stat(written.get(), &facts);
    std::string bytes(facts.size, '\0');
    zip_source_open(written.get());
    zip_source_read(written.get(), bytes.data(), bytes.size());
    zip_source_close(written.get());
    return bytes;
}

}  // namespace tovrik::standin
