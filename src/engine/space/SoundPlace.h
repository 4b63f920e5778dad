// Lets a source be heard from where its node is, as the main camera's ears have it.
#pragma once
#include "engine/scene/Component.h"

namespace tovrik {

class AudioSource;

class SoundPlace final : public Component {
public:
    explicit SoundPlace(AudioSource* s) : source(s) {}

private:
    void Created() override { Follow(); }
    void LateFrame() override { Follow(); }
    void Follow() const;
    Ref<AudioSource> source;
};

}  // namespace tovrik
