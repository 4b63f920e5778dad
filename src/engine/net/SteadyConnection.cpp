#include "engine/net/SteadyConnection.h"

#include <utility>

namespace tovrik {

SteadyConnection::SteadyConnection(std::unique_ptr<IByteStream> stream, const Rhythm& r)
    : rhythm(r), connection(std::move(stream)) {
    if (connection.Stream().MayChangeThread())
        pings = std::jthread([this](const std::stop_token& stop) { Ping(stop); });
}

void SteadyConnection::Add(Frame frame) {
    const std::lock_guard lock(guard);
    connection.outbox.Add(std::move(frame));
}

void SteadyConnection::AddPiece(const Outbox::Lane& lane, Frame frame, bool isWhole) {
    const std::lock_guard lock(guard);
    connection.outbox.AddPiece(lane, std::move(frame), isWhole);
}

bool SteadyConnection::Receive() {
    const std::lock_guard lock(guard);
    return connection.Receive();
}

void SteadyConnection::Send(int& pieces) {
    const std::lock_guard lock(guard);
    usedAt = Clock::now();
    connection.Send(pieces);
}

void SteadyConnection::Finish() {
    const std::lock_guard lock(guard);
    connection.Finish();
}

bool SteadyConnection::HasEnded() const {
    const std::lock_guard lock(guard);
    return connection.HasEnded();
}

double SteadyConnection::SecondsWithoutSign() const {
    const std::lock_guard lock(guard);
    return connection.Stream().SecondsWithoutSign();
}

std::string SteadyConnection::Problem() const {
    const std::lock_guard lock(guard);
    return connection.Stream().Problem();
}

void SteadyConnection::Ping(const std::stop_token& stop) {
    std::unique_lock lock(guard);
    while (!stop.stop_requested()) {
        stopping.wait_for(lock, stop, rhythm.ping, [] { return false; });
        const Clock::duration idle = Clock::now() - usedAt;
        if (stop.stop_requested() || idle < rhythm.ping || idle > rhythm.patience) continue;
        if (!connection.IsFinishing()) connection.outbox.Add(FrameWriter(FrameKind::Ping).TakeFrame());
        int pieces = 0;  // large messages wait for the main thread, which knows their rate
        connection.Send(pieces);
    }
}

}  // namespace tovrik
