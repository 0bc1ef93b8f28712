#include "fx/visual_effect_manager.h"

#include <algorithm>

#include "base/xml.h"
#include "data/game_art.h"
#include "engine/errors.h"
#include "engine/storage.h"
#include "machines/data/machine_data_config.h"

namespace {

// Pictures that spoil the effects of these machines, and machines whose effects reach too far.
constexpr std::pair<int, std::string_view> hiddenPictures[] = {
    {175, "autumn_smbl_p5_glow.png"},        {175, "autumn_smbl_p1_glow.png"},
    {175, "autumn_smbl_bonus_fox_tail.png"}, {186, "band_smbl_walking_wild_glow.png"},
    {186, "band_smbl_sticky_wild_li.png"},   {186, "band_smbl_sticky_wild_sh.png"},
    {219, "antique_smbl_sticky_wild_05.png"}};
constexpr int clippedMachines[] = {197, 211};

void correct(VQ_VisualEffectNodeData& effect, int machine) {
    if (MachineDataConfig::pInstance().GetAnimationCorrectionData(machine, NodeAnimation)) {
        effect.layers.clear();
        effect.parentsFirst.clear();
    }
    effect.isClipped = std::ranges::count(clippedMachines, machine) > 0;
    for (EffectLayer& layer : effect.layers) {
        if (std::ranges::count(hiddenPictures, std::pair(machine, std::string_view(layer.nodeName))) > 0)
            layer.spriteFrameName.clear();
        if (machine == 186 && layer.nodeName == "band_smbl_bonus_pickone.png")
            layer.position.front().value.y -= 20;
    }
}

}  // namespace

VQ_VisualEffectManager& VQ_VisualEffectManager::sharedInstance() {
    static VQ_VisualEffectManager manager;
    return manager;
}

void VQ_VisualEffectManager::prepareVFXManagerForGen2SlotMachine(int slotMachineIndex,
                                                                 const Json& animations) {
    const std::string folder = GameArt::instance().pathForAssetWithName("", slotMachineIndex, false);
    for (const Json& name : asList(animations)) {
        guarded("effect file of a machine", [&] {
            loadXMLEffectFromFile(joinBelow(folder, toText(name, "animList")), slotMachineIndex);
        });
    }
}

void VQ_VisualEffectManager::prepareVFXManagerForAppEntryWithAssetPath(const std::string& assetPath,
                                                                       const std::string& effectName) {
    loadXMLEffectFromFile(assetPath + effectName + ".xml");
}

void VQ_VisualEffectManager::loadXMLEffectFromFile(const std::string& file, int slotMachineIndex) {
    try {
        if (file.find(".xml") == std::string::npos) throw DocumentError("This is not an xml file");
        if (fileExists(file))
            loadXMLEffectFromData(readFile(file), file.substr(0, file.rfind('/') + 1), slotMachineIndex);
    } catch (const std::exception& error) {
        log(LogLevel::error, "effect file \"" + file + "\": " + error.what());
    }
}

void VQ_VisualEffectManager::loadXMLEffectFromData(std::string_view data, const std::string& folder,
                                                   int slotMachineIndex) {
    if (data.empty()) throw DocumentError("XML data not found");
    const Json document = xmlToJson(data);
    const Json* composition = compositionIn(document);
    if (!composition) throw DocumentError("no composition, or several");
    if (doesEffectAlreadyExist(readText(*composition, "name"))) return;
    auto effect = VQ_VisualEffectNodeData::read(
        *composition, folder, [this](const std::string& name) { return getEffectDataNamed(name); });
    correct(effect, slotMachineIndex);
    const std::string name = effect.compositionName;
    loadedEffects_[name] = std::make_shared<const VQ_VisualEffectNodeData>(std::move(effect));
}

VQ_VisualEffect::Data VQ_VisualEffectManager::getEffectDataNamed(const std::string& effectName) {
    auto& effect = loadedEffects_[effectName];
    if (!effect) {
        effect = std::make_shared<const VQ_VisualEffectNodeData>(
            VQ_VisualEffectNodeData{.compositionName = effectName});
    }
    return effect;
}

VQ_VisualEffect& VQ_VisualEffectManager::getEffect(const std::string& effectName, Node* parent,
                                                   EffectPictures pictures) {
    if (!doesEffectAlreadyExist(effectName)) log(LogLevel::error, "File not found " + effectName);
    Node& holder = Node::create("VQ_VisualEffect", parent, fixed({}, {}, {0, 1}));
    return add<VQ_VisualEffect>(holder, getEffectDataNamed(effectName), std::move(pictures));
}

VQ_VisualEffect& VQ_VisualEffectManager::replaceEffect(VQ_VisualEffect& effect, const std::string& effectName,
                                                       EffectPictures pictures) {
    const Place before = effect.holder().place();
    VQ_VisualEffect& next = getEffect(effectName, effect.holder().parent(), std::move(pictures));
    next.holder().setPivot(before.pivot);
    next.holder().setAnchoredPosition(before.anchoredPosition);
    effect.destroyEffect();
    return next;
}

// ---- The game's own

namespace {

void loadPackagedEffect(const std::string& name) {
    auto& effects = VQ_VisualEffectManager::sharedInstance();
    if (!effects.doesEffectAlreadyExist(name))
        effects.prepareVFXManagerForAppEntryWithAssetPath(assetFolder() + "Effects/", name);
}

}  // namespace

VQ_VisualEffect& playEffect(const std::string& name, Node& parent) {
    loadPackagedEffect(name);
    VQ_VisualEffect& effect = VQ_VisualEffectManager::sharedInstance().getEffect(name, &parent);
    effect.holder().setPlace(fixed(effect.visualEffectNodeData->size));
    effect.startAnimating();
    return effect;
}

std::vector<Sprite> prepareEffects(const std::vector<std::string>& names) {
    auto& effects = VQ_VisualEffectManager::sharedInstance();
    std::vector<std::string> pictures;
    for (const std::string& name : names) {
        loadPackagedEffect(name);
        if (!effects.doesEffectAlreadyExist(name)) continue;
        for (const std::string& picture : effects.getEffectDataNamed(name)->pictureNames())
            pictures.push_back("Sprites/" + picture);
    }
    decodePackagedSprites(pictures);
    std::vector<Sprite> sprites;
    for (const std::string& picture : pictures) sprites.push_back(packagedSprite(picture));
    return sprites;
}
