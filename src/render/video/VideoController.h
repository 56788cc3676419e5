#pragma once

#include "framework/module/Singleton.h"
#include "render/video/IMediaPlayer.h"

#include <vector>

namespace engine {
class SceneObject;
}

namespace morvane {

// Owns one media player per open video, and destroys each when its video ends.
//
//     IMediaPlayer* player = VideoController::getInstance().PlayVideo("Video/intro.mp4");
class VideoController : public Singleton<VideoController>, public Tracked {
public:
    // Videos can be played only between Init and Destroy.
    void Init();
    void Destroy();

    // Returns the player that already has the video open, or a new one, or null on failure.
    IMediaPlayer* PlayVideo(const std::string& strPath, bool bAutoPlay = true); // Relative to the streaming assets.
    IMediaPlayer* PlayVideo(VideoClip* clip, bool bAutoPlay = true);            // A new player always starts playing.
    void PreLoadVideo(const std::string& strPath) { PlayVideo(strPath, false); }

    void StopVideo(const std::string& strPath);
    void StopVideo(IMediaPlayer* mediaPlayer);
    void ClearVideo();

private:
    template<class Open> IMediaPlayer* PlayVideo(const std::string& strPath, bool bAutoPlay, Open open);
    void OnMediaListener(IMediaPlayer& player, MediaPlayerEvent::EventType type, MediaPlayerEvent::ErrorCode code);

    Ref<SceneObject> m_pVideoRoot;
    std::vector<Ref<IMediaPlayer>> m_vVideos; // In opening order.
};

}
