#include "ui/dialogs/PopupQueue.h"

#include "core/scenes/SceneLoader.h"
#include "core/switches/Maintenance.h"
#include "core/switches/PlayerBan.h"
#include "core/switches/RequiredVersion.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/scene/Scenes.h"
#include "ui/toolkit/OverlayPanel.h"

namespace tovrik {

void PopupQueue::ResetState() {
    waiting.clear();
    isShownOpen = nullptr;
    showing = false;
    breathUntil = 0;
}

void PopupQueue::Enqueue(const std::string& name, std::function<PopupTurn()> tryOpen, std::function<bool()> isOpen) {
    if (!tryOpen || !isOpen) return;
    waiting.push_back({name, std::move(tryOpen), std::move(isOpen), Scenes::Active()});
    Instance();
}

bool PopupQueue::IsHeld() {
    return world->realTime < breathUntil || RequiredVersion::UpdateNeeded() || Maintenance::ActiveHere() ||
           PlayerBan::Blocked() || Overlay::AnyHoldsPopups() ||
           (SceneLoader::Exists() && SceneLoader::Instance()->IsLoading());  // else it would lie over the next scene
}

void PopupQueue::Frame() {
    if (showing) {
        bool isOpen = false;
        try {
            isOpen = isShownOpen();
        } catch (...) { LogException("popup"); }
        if (isOpen) return;
        showing = false;
        breathUntil = world->realTime + BreathSeconds;
    } else if (!waiting.empty() && !IsHeld()) {
        TryHead();
    }
}

void PopupQueue::TryHead() {
    Request& head = waiting.front();
    if (const std::string scene = Scenes::Active(); head.scene != scene) {
        Log::Info("[Popups] '" + head.name + "' a ete demande dans '" + head.scene + "' et on est maintenant dans '" +
                  scene + "' : il ne s'ouvre pas ici.");
        return waiting.pop_front();
    }
    if (head.headSince < 0) head.headSince = world->realTime;
    PopupTurn turn = PopupTurn::Skip;  // one that throws is dropped
    try {
        turn = head.tryOpen();
    } catch (...) { LogException("popup '" + head.name + "'"); }
    if (turn != PopupTurn::Opened && turn != PopupTurn::Skip) {
        if (world->realTime - head.headSince < ReadyGiveUpSeconds) return;
        Log::Info("[Popups] '" + head.name + "' n'etait toujours pas pret apres " +
                  Format("{0:0}s", ReadyGiveUpSeconds) + " : il cede sa place aux suivants.");
    }
    showing = turn == PopupTurn::Opened;
    if (showing) isShownOpen = std::move(head.isOpen);
    waiting.pop_front();
}

}  // namespace tovrik
