/*
 * Names art files, builds their paths and tells which packages are complete. Names and paths are
 * worked out from the current document at each call, while the answers about unpacked files rest
 * on records that have to be there first. Bonus game records come with each document, effects are
 * read by `loadVFXAssetData`, and machine data is asked for with `loadAssetDataForSlotMachine` and
 * arrives through the content system.
 */
#pragma once
// Where the art of machines, bonus games and effects lies, and which of it is unpacked. Part of GameData.
#include <optional>
#include <string>
#include <unordered_map>

#include "data/game_configuration.h"
#include "engine/event.h"

// The base is virtual so that all parts of GameData share one `document_` and one `scope_`; with a
// plain base each part would have its own.
class GameArt : public virtual GameConfiguration {
public:
    // The GameData object itself, seen as this part; the first call creates it and loads the
    // document.
    static GameArt& instance();

    // The events are static and so outlive a reset of GameData: a listener need not subscribe
    // again for the next object.
    static inline engine::Event<int> downloadedIconForSlotMachine;
    static inline engine::Event<int> assetDownloadSucceededForSlotMachine;
    static inline engine::Event<int> assetDownloadFailedForSlotMachine;
    static inline engine::Event<float, int> assetDownloadProgress;             // percent, machine
    static inline engine::Event<std::string, std::string> gotFacebookPicture;  // ident, path

    std::string imageFileNameForResourceWithID(std::string_view resourceID) const;
    std::optional<std::string> assetPrefixForSlotMachine(int index) const;
    std::string musicForSlotMachine(int index) const;  // begins the content keys of its sounds
    int latestAssetVersionForSlotMachine(int index) const;
    // The suffix is "-ipad" and goes before the extension.
    std::string assetWithName(std::string_view name, int index, bool addSuffixIfNeeded) const;
    std::string pathForAssetWithName(std::string_view name, int index, bool addSuffixIfNeeded) const;
    std::string pathForAssetWithFileName(std::string_view fileName) const;
    std::string bonusGameAssetPrefixForSlotMachine(int index) const;
    std::string pathForBonusGameAssetWithFileName(std::string_view fileName, std::string_view prefix) const;
    bool bonusGameAssetsExistForPrefix(const std::string& prefix) const;
    // The machine's own bonus game if it is complete and of the wanted version, else the
    // document's default.
    std::optional<std::string> availableBonusGameAssetPrefixForSlotMachine(int index) const;
    bool assetsExistForSlotMachine(int index) const;
    // Null before the data has arrived. Ask again instead of keeping the pointer, since a new
    // document clears the records.
    const Json* slotMachineAssetDataForIndex(int index) const;
    Json symbolFrameTableForSlotMachine(int index) const;
    void loadAssetDataForSlotMachine(int index);  // from the content system; arrives later
    float downloadProgressForSlotMachine(int index) const;
    // Does nothing, so a caller must not count on a load being stopped.
    void cancelDownloadingAssetsForSlotMachine(int) {}
    int latestVFXAssetVersion() const;
    int currentVFXAssetVersion() const;
    std::string pathForVFXAssetWithFileName(std::string_view name) const;
    bool VFXAssetsExist() const;
    void loadVFXAssetData();
    std::string iconNameForType(const std::string& type) const;
    std::string iconPathForName(std::string_view fileName) const;
    std::string iconPathForSlotMachine(int index) const;
    std::string connectIconPath() const { return iconPathForName(iconNameForType("connect")); }
    std::string comingSoonIconPath() const { return iconPathForName(iconNameForType("comingsoon")); }
    void requestPictureForIdent(const std::string& ident, const std::string& type = "",
                                const std::string& directURL = "");

protected:
    // Static, because it fills a document that is not yet in use. An exception leaves the current
    // one as it was.
    static void loadAllBonusGameAssetData(Document& document);
    void forgetLoadedAssetData();  // it belonged to the former document

private:
    // By machine index, counted from 0, unlike the content keys, which count from 1.
    std::unordered_map<int, Json> slotMachineAssetData_;
    Json VFXAssetData_;
};
