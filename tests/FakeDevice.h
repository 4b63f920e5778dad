// A device whose answers the test sets.
#pragma once
#include "engine/device/Device.h"

namespace tovrik {

class FakeDevice final : public IDevice {
public:
    std::string language = "en", country, id, model, systemName;
    std::optional<std::vector<AudioOutput>> outputs;
    std::function<void()> askedForOutputs;
    bool canOpen = true, canShare = true, canReview = true;
    std::vector<std::string> opened, openedSecretly, shared;
    std::string clipboard;
    int reviews = 0;
    MicrophoneAccess microphone = MicrophoneAccess::Granted;
    std::vector<std::function<void(MicrophoneAccess)>> microphoneQuestions;  // not answered by itself

    std::string Language() override { return language; }
    std::string Country() override { return country; }
    std::string Id() override { return id; }
    std::string Model() override { return model; }
    std::string SystemName() override { return systemName; }
    std::optional<std::vector<AudioOutput>> AudioOutputs() override {
        if (askedForOutputs) askedForOutputs();
        return outputs;
    }
    bool OpenWebAddress(const std::string& url) override { return Open(url, opened); }
    bool OpenSecretAddress(const std::string& url) override { return Open(url, openedSecretly); }
    bool OpenFolder(const Path& folder) override { return Open(folder.string(), opened); }
    std::string Clipboard() override { return clipboard; }
    void SetClipboard(const std::string& text) override { clipboard = text; }
    bool Share(const std::string& text, const std::string&) override {
        if (canShare) shared.push_back(text);
        return canShare;
    }
    bool RequestReview() override {
        reviews += canReview;
        return canReview;
    }
    MicrophoneAccess MicrophoneState() override { return microphone; }
    void AskForMicrophone(std::function<void(MicrophoneAccess)> done) override {
        microphoneQuestions.push_back(std::move(done));
    }

private:
    bool Open(const std::string& what, std::vector<std::string>& list) const {
        if (canOpen) list.push_back(what);
        return canOpen;
    }
};

}  // namespace tovrik
