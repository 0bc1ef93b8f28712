#pragma once
// Music and sound effects, and the player's two switches. Lives for the whole process; music goes on through
// a logout. Every effect has a voice of its own, so stopping one leaves the others.
#include <string>
#include <vector>

#include "engine/audio.h"
#include "engine/component.h"
#include "engine/names.h"

class SoundController : public Single<SoundController> {
public:
    // Labels of the short interface sounds, set by the scene: "button", "ClassicSpin".
    struct Chunk {
        std::string lable;
        std::string clip;  // packaged path
    };
    std::vector<Chunk> audioholder;

    // Stored as 0 = on, 1 = off, and read from the store each time.
    bool isMusicEnabled() const;
    bool isSoundEnabled() const;
    void setMusicState(bool enabled);
    void setSoundState(bool enabled);

    void playBackgroundMusic(const std::string& filePath);
    void playBackgroundMusicFromFile(const std::string& path);  // from the remote content
    void stopBackgroundMusic();
    void stopInGameBackgroundMusic();
    void playMusicSound(const Sound& clip, bool loop);
    void playInGameMusicFromFile(const std::string& path);

    // None while effects are off; stopping none is fine.
    Voice playSound(const std::string& filePath, bool loop = false);
    Voice playSoundFromFile(const std::string& filePath, bool loop = false);
    Voice playSoundOneShot(const Sound& clip);
    void PlaySoundByLable(const std::string& id);
    void stopSound(Voice voice) { stop(voice); }

    // The content key of a machine's sound file: its text before the first ".".
    static std::string contentKey(const std::string& path);

protected:
    void created() override;
};

// Plays where a controller exists; does nothing in a bare test.
Voice playSoundEffect(const std::string& packagedPath);
