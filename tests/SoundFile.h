// Sound files for tests, in any format that libsndfile writes.
#pragma once
#include <algorithm>
#include <sndfile.h>
#include <stdexcept>
#include <vector>

#include "engine/base/Files.h"

namespace tovrik {

struct SoundFile {
    ByteList bytes;
    sf_count_t at = 0;

    SoundFile(int format, int channels, int rate, const std::vector<float>& samples, bool variesBitrate = false) {
        SF_VIRTUAL_IO access{[](void* user) { return sf_count_t(Of(user).bytes.size()); },
                             [](sf_count_t offset, int whence, void* user) {
                                 SoundFile& file = Of(user);
                                 return file.at = offset + (whence == SEEK_CUR   ? file.at
                                                            : whence == SEEK_END ? sf_count_t(file.bytes.size())
                                                                                 : 0);
                             },
                             [](void*, sf_count_t, void*) { return sf_count_t(0); },
                             [](const void* data, sf_count_t count, void* user) {
                                 SoundFile& file = Of(user);
                                 const auto end = std::size_t(file.at + count);
                                 if (file.bytes.size() < end) file.bytes.resize(end);
                                 std::copy_n(static_cast<const std::uint8_t*>(data), count, &file.bytes[file.at]);
                                 file.at += count;
                                 return count;
                             },
                             [](void* user) { return Of(user).at; }};
        SF_INFO info{.frames = 0, .samplerate = rate, .channels = channels, .format = format};
        SNDFILE* file = sf_open_virtual(&access, SFM_WRITE, &info, this);
        if (!file) throw std::runtime_error(sf_strerror(nullptr));
        int mode = SF_BITRATE_MODE_VARIABLE;
        if (variesBitrate) sf_command(file, SFC_SET_BITRATE_MODE, &mode, sizeof mode);
        sf_write_float(file, samples.data(), sf_count_t(samples.size()));
        sf_close(file);
    }
    static SoundFile& Of(void* user) { return *static_cast<SoundFile*>(user); }
};

}  // namespace tovrik
