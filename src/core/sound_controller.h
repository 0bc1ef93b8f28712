#pragma once
// Music and sound effects, and the player's two switches. Lives for the whole process; music goes on through
// a logout. Every effect has a voice of its own, so stopping one leaves the others.
#include <functional>
#include <map>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "engine/audio.h"
#include "engine/component.h"
#include "engine/names.h"
#include "engine/scope.h"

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

    void playBackgroundMusic(const std::string& filePath);      // goes on where it is playing already
    void playBackgroundMusicFromFile(const std::string& path);  // from the remote content
    void stopBackgroundMusic();
    void stopInGameBackgroundMusic();
    void playMusicSound(const Sound& clip, bool loop);

    // The loop of a machine, from entering to leaving, by the name that the machine's row gives it. Its music
    // also brings sounds in its own key: they are played in place of the game's sounds of the same name.
    void enterMachine(const std::string& music);
    // A sound that a host's machine names: played in place of the game's sound `name`, once it has come.
    void useMachineSound(const std::string& name, const std::string& filePath);
    void useMachineMusic(const std::string& filePath);  // the same, in place of the loop
    void turnReels(bool areTurning);                    // more drums, from the next beat on
    void playFreeSpins(bool areRunning);                // the same notes quicker, from the next bar on

    // None while effects are off; stopping none is fine. Of a sound with versions another one than last time,
    // unless the path names one.
    Voice playSound(const std::string& filePath, bool loop = false, float volume = 1);
    void prepareSound(const std::string& filePath);  // then it is heard in the very frame that plays it
    Voice playSoundFromFile(const std::string& filePath, bool loop = false);
    Voice playSoundOneShot(const Sound& clip);
    void PlaySoundByLable(const std::string& id);
    void stopSound(Voice voice) { stop(voice); }

    // The content key of a machine's sound file: its text before the first ".".
    static std::string contentKey(const std::string& path);

protected:
    void created() override;

private:
    void loadMachineSound(const std::string& key, const std::function<void(const Sound&)>& use);
    void startLoop(const Sound& loop);
    void endVisit();  // also of music that is still to come
    Sound machineSound(const std::string& filePath);
    std::string anotherVersion(const std::string& name);

    std::string playing_;                 // packaged background music
    std::map<std::string, Sound> owned_;  // the machine's own, by the name of the game's sound
    std::unique_ptr<Scope> visit_;        // ends with other music
    bool areFreeSpinsRunning_ = false;
    std::map<std::string, int> lastVersion_;
    std::minstd_rand chance_;  // its own: the game's draws what spins bring
};

// Plays where a controller exists; does nothing in a bare test.
Voice playSoundEffect(const std::string& packagedPath, float volume = 1);
