#include "engine/net/Connection.h"

#include <array>

namespace tovrik {

namespace {
constexpr std::size_t RecordBytes = 16'384;  // of TLS
constexpr std::size_t KeptBytes = 1024;      // the relay holds thousands of these: idle, they take no more
}  // namespace

bool Connection::Receive() {
    std::array<std::uint8_t, RecordBytes> record;
    const std::size_t count = stream->Read(record);
    if (count > 0) reader.Add(std::span(record).first(count));
    return count > 0;
}

bool Connection::Send(int& pieces) {
    while (!stream->HasEnded()) {
        if (unsent.empty()) outbox.Fill(unsent, RecordBytes, pieces);
        if (unsent.empty()) break;
        const std::size_t taken = stream->Write(unsent);
        if (taken == 0) return stream->HasEnded();
        unsent.erase(unsent.begin(), unsent.begin() + static_cast<std::ptrdiff_t>(taken));
    }
    if (unsent.capacity() > KeptBytes) unsent = ByteList();  // "= {}" would keep it
    if (isFinishing && !isFinished && outbox.Bytes() == 0) {
        isFinished = true;
        stream->FinishWriting();
    }
    return true;
}

}  // namespace tovrik
