// What scripts know of video poker: its scenes.
#include "app/script/command.h"
#include "app/script/stage_view.h"
#include "videopoker/video_poker_loading_scene.h"
#include "videopoker/video_poker_scene.h"

namespace play {
namespace {

const SceneName kChooser{"chooser", runs<VideoPokerLoadingScene>}, kPoker{"poker", runs<VideoPokerScene>};

}  // namespace
}  // namespace play
