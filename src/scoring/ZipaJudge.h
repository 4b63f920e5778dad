// The judge that the game installs: a phone-recognition network, loaded off the main thread. Without its model file it
// never becomes ready, and takes are scored without it.
#pragma once
#include <memory>
#include <mutex>
#include <string>

#include "engine/base/Files.h"
#include "scoring/ContentJudge.h"
#include "scoring/PhoneModel.h"

namespace tovrik {

class ZipaJudge final : public IContentJudge, public std::enable_shared_from_this<ZipaJudge> {
public:
    static constexpr const char* ModelFile = "Zipa/zipa-small-int8.onnx";  // among the files that ship with the game

    static void Install();  // at launch; does nothing when a judge is there already. Ends with the application.

    bool Ready() const override { return Model() != nullptr; }
    PhoneticReadingRef Read(const AudioSamplesRef& samples) override;

    // A path, or an address where the files lie inside an installed package.
    void BeginLoad(const std::string& path);
    void LoadNow(const std::string& path);  // on this thread
    void Dispose();                         // not ready from here on; readings under way still end well

private:
    std::shared_ptr<const PhoneModel> Model() const;
    void CreateSession(std::span<const std::uint8_t> bytes);

    mutable std::mutex guard;
    std::shared_ptr<const PhoneModel> model;
    bool isDisposed = false;
};

}  // namespace tovrik
