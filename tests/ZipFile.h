// Archives as others may write them: any names, and links if a mode says so.
#pragma once
#include <gtest/gtest.h>
#include <string>
#include <sys/stat.h>
#include <vector>
#include <zip.h>

#include "engine/base/Files.h"

namespace tovrik {

struct ZipItem {
    std::string name, content;
    mode_t mode = S_IFREG | 0644;
};

inline Path WriteZip(const Path& file, const std::vector<ZipItem>& items) {
    std::filesystem::create_directories(file.parent_path());
    zip_t* archive = zip_open(file.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
    for (const ZipItem& item : items) {
        zip_source_t* source = zip_source_buffer(archive, item.content.data(), item.content.size(), 0);
        const auto index = zip_uint64_t(zip_file_add(archive, item.name.c_str(), source, ZIP_FL_ENC_UTF_8));
        zip_file_set_external_attributes(archive, index, 0, ZIP_OPSYS_UNIX, zip_uint32_t(item.mode) << 16);
    }
    EXPECT_EQ(zip_close(archive), 0);
    return file;
}

}  // namespace tovrik
