// The browser of published sound packs, above the lobby: what is popular, new, picked for the day, of a category, of
// one maker or of the outside sound service. Its cards fetch packs by PackDownloads.
//     WorkshopBrowserPanel::Show();
#pragma once
#include "ui/themes/WorkshopBrowserLayout.h"
#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

class WorkshopBrowserPanel final : public OverlayPanel<WorkshopBrowserPanel> {
public:
    static constexpr int SortingOrder = 1100;

    WorkshopBrowserPanel()
        : OverlayPanel({.order = SortingOrder, .window = {1690, 980}, .fadeIn = 0.16, .closesOnSceneChange = true}) {}
    using OverlayPanel::Show;

private:
    void Build() override {
        AddBackdrop(true);
        browser = AddWorkshopBrowser(canvas);
        browser.close->SetClick([this] { Close(); });
    }
    WorkshopBrowser browser{};
};

}  // namespace tovrik
