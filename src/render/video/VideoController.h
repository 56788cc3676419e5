#pragma once

#include "framework/module/Singleton.h"
#include "render/video/IMediaPlayer.h"

#include <vector>

namespace engine {
class SceneObject;
}

namespace morvane {

// Owns the players of the game's films, one for each that is open, and ends them with their films.
//
//     IMediaPlayer* player = VideoController::getInstance().PlayVideo("Video/intro.mp4");
class VideoController : public Singleton<VideoController>, public Tracked {
public:
    void Init();    // without it there are no players;
    void Destroy(); // after this, neither

    // The player that has it open already, or else a new one. Null if there can't be one.
    IMediaPlayer* PlayVideo(const std::string& strPath, bool bAutoPlay = true); // below the streaming assets
    IMediaPlayer* PlayVideo(VideoClip* clip, bool bAutoPlay = true);            // a new one plays in any case
    void PreLoadVideo(const std::string& strPath) { PlayVideo(strPath, false); }

    void StopVideo(const std::string& strPath);
    void StopVideo(IMediaPlayer* mediaPlayer);
    void ClearVideo();

private:
    template<class Open> IMediaPlayer* PlayVideo(const std::string& strPath, bool bAutoPlay, Open open);
    void OnMediaListener(IMediaPlayer& player, MediaPlayerEvent::EventType type, MediaPlayerEvent::ErrorCode code);

    Ref<SceneObject> m_pVideoRoot;
    std::vector<Ref<IMediaPlayer>> m_vVideos; // in the order they came
};

}
