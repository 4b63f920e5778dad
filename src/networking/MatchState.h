// The replicated position of a networked game: the host writes it, every device reads it. An offline game has none.
#pragma once
#include <cstdint>

#include "engine/scene/Event.h"
#include "gameplay/RoundPhase.h"

namespace tovrik {

class IMatchState {
public:
    virtual ~IMatchState() = default;
    virtual bool HasAuthority() const = 0;
    virtual bool IsReady() const = 0;

    // Writes are ignored without authority.
    virtual int Round() const = 0;
    virtual void SetRound(int round) = 0;
    virtual RoundPhase Phase() const = 0;
    virtual void SetPhase(RoundPhase phase) = 0;
    virtual int CurrentPlayerIndex() const = 0;  // rank of the player on stage; -1: none
    virtual void SetCurrentPlayerIndex(int rank) = 0;
    virtual std::int32_t Seed() const = 0;
    virtual void SetSeed(std::int32_t seed) = 0;
    virtual std::int32_t CurrentSoundHash() const = 0;  // StableHash of the round's sound id
    virtual void SetCurrentSoundHash(std::int32_t hash) = 0;

    // Fixed when the game began.
    virtual bool FullSaturation() const = 0;
    virtual bool FullAutotune() const = 0;
    virtual bool Halloween() const = 0;
    virtual int RoundCount() const = 0;
    virtual bool WheelEnabled() const = 0;
    virtual bool SoundWhileRecording() const = 0;
    virtual bool ShuffleOrder() const = 0;

    Event<> Changed;  // also raised once when the state comes into existence
};

class MatchStateProvider {
public:
    static IMatchState* Current();  // none while there is no state, or it is not ready
    // Of the state that is registered now: answers "the same one as before?", which its address can't.
    static constexpr int NoRegistration = 0;
    static int Registration() { return registered ? registrations : NoRegistration; }
    // The host's word where there is one, else this device's own.
    template <class T> static T ValueOr(T (IMatchState::*word)() const, T own) {
        const IMatchState* state = Current();
        return state ? (state->*word)() : own;
    }
    static bool IsFollower();
    static void Set(IMatchState* state);
    static void Clear(const IMatchState* state);  // another state than the registered one is ignored
    static inline Event<> Registered, Released;
    static void ResetState();

private:
    static inline IMatchState* registered = nullptr;
    static inline int registrations = NoRegistration;  // so far
};

// The round position that a new host takes over when the old one left.
struct MatchResumeHint {
    static inline bool Has = false;
    static inline int Round = 0;
    static inline int Phase = 0;
    static inline int CurrentPlayerIndex = 0;
    static inline std::int32_t SoundHash = 0;

    static void Set(int round, int phase, int currentPlayerIndex, std::int32_t soundHash);
    static void Clear() { Has = false; }
};

}  // namespace tovrik
