// What scripts know of video poker: its scenes.
#include "app/script/command.h"
#include "app/script/stage_view.h"
#include "videopoker/video_poker_lobby_layer.h"
#include "videopoker/video_poker_scene.h"

namespace play {
namespace {

bool chooserShows() {  // it stands in the lobby, in place of the machines
  bool shown = false;
  walkVisible(running<ParentScene>(),
              [&](engine::Node* n) { shown |= dynamic_cast<VideoPokerLobbyLayer*>(n) != nullptr; });
  return shown;
}

const SceneName kChooser{"chooser", chooserShows}, kPoker{"poker", runs<VideoPokerScene>};

}  // namespace
}  // namespace play
