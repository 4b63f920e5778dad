// A player's connection whose pings go on while the main thread is busy, e.g. with loading: the relay gives up whoever
// is silent.
#pragma once
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

#include "engine/net/Connection.h"

namespace tovrik {

class SteadyConnection {
public:
    using Clock = std::chrono::steady_clock;
    struct Rhythm {
        Clock::duration ping = std::chrono::seconds(2);
        Clock::duration patience = std::chrono::seconds(20);  // with a main thread that may as well hang for good
    };

    explicit SteadyConnection(std::unique_ptr<IByteStream> stream) : SteadyConnection(std::move(stream), Rhythm()) {}
    SteadyConnection(std::unique_ptr<IByteStream> stream, const Rhythm& r);

    // As those of Connection and its outbox; for the main thread.
    void Add(Frame frame);
    void AddPiece(const Outbox::Lane& lane, Frame frame, bool isWhole);
    bool Receive();
    std::optional<FrameReader::Found> Next() { return connection.Next(); }
    void Send(int& pieces);
    void Finish();
    bool HasEnded() const;
    double SecondsWithoutSign() const;
    std::string Problem() const;

private:
    void Ping(const std::stop_token& stop);

    const Rhythm rhythm;
    mutable std::mutex guard;  // of all below; what has been received belongs to the main thread alone
    Connection connection;
    Clock::time_point usedAt = Clock::now();
    std::condition_variable_any stopping;
    std::jthread pings;  // the last member: it ends before the others go
};

}  // namespace tovrik
