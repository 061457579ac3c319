#include "core/documents/resource_asset_loader.h"

#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/template.h"

#include <pugixml.hpp>

namespace ResourceAssetLoader {

using namespace engine;

REGISTER_TYPE(Loader)
REGISTER_TYPE(AutoLoader)

void sAssetKeyValuePair::Describe(Type<sAssetKeyValuePair>& type) {
    type.Field("key", &sAssetKeyValuePair::key);
    type.Field("AssetPath", &sAssetKeyValuePair::AssetPath);
}

void Loader::Describe(Type<Loader>& type) {
    type.Inherits<Component>();
    type.Field("m_AssetPathList", &Loader::m_AssetPathList);
    type.Field("m_SaveToXML", &Loader::m_SaveToXML);
    type.Field("m_UniqueID", &Loader::m_UniqueID);
    type.Field("m_DeactivateGeneratedObjectOnLoad", &Loader::DeactivateGeneratedObjectOnLoad);
}

void Loader::OnCreate() {
    if (m_SaveToXML) LoadPaths();
    for (const auto& [key, path] : m_AssetPathList) m_AssetPaths[key] = path.substr(0, path.find('.'));
}

void Loader::LoadPaths() {
    const std::string path = "XML/ResourceAssetLoader/" + Name() + "_" + m_UniqueID;
    const auto resource = TextResource::LoadResource(path);
    pugi::xml_document document;
    if (!resource || !document.load_string(resource->Text.c_str()))
        return Log::Error("There is no list of assets in \"" + path + "\"");
    m_AssetPathList.clear();
    for (const pugi::xml_node& entry :
         document.child("PathCollection").child("Paths").children("sAssetKeyValuePair"))
        m_AssetPathList.push_back({entry.attribute("Key").value(), entry.attribute("AssetPath").value()});
}

std::string Loader::GetAssetPath(const std::string& key) const {
    const auto found = m_AssetPaths.find(key);
    return found == m_AssetPaths.end() ? std::string() : found->second;
}

SceneObject* Loader::LoadAsset(const std::string& assetPath) {
    const auto original = Template::LoadResource(assetPath);
    if (!original) {
        Log::Error("Resource doesn't exist in this path " + assetPath);
        return nullptr;
    }
    SceneObject& copy = Instantiate(*original);
    copy.SetName(original->Original().Name());
    return &copy;
}

SceneObject* Loader::LoadAndAssignAssetAsChildren(const std::string& key, SceneObject* parent,
                                                  sPlacement placement) const {
    const std::string path = GetAssetPath(key);
    SceneObject* copy = path.empty() || !parent ? nullptr : LoadAsset(path);
    if (!copy) return nullptr;
    const Vector3 position = copy->Position();
    copy->SetParent(parent);
    if (placement.SetLayerRecursive) copy->SetLayer(parent->Layer(), true);
    if (placement.IsLocalPosition) copy->SetLocalPosition(position);
    if (placement.ForceToParentPosition) copy->SetLocalPosition(Vector3(0));
    if (placement.ForceToParentRotation) copy->SetLocalAngles(Vector3(0));
    if (placement.ForceToParentScale) copy->SetLocalScale(Vector3(1));
    if (DeactivateGeneratedObjectOnLoad) copy->SetActive(false);
    return copy;
}

SceneObject* Loader::LoadAndAssignAssetAsChildren(SceneObject* parent, sPlacement placement) const {
    return m_AssetPathList.empty()
               ? nullptr
               : LoadAndAssignAssetAsChildren(m_AssetPathList.front().key, parent, placement);
}

Routine Loader::LoadAndAssignAssetAsChildrenAsync(std::string key, Ref<SceneObject> parent,
                                                  OnAssetLoaded onAssetLoaded, sPlacement placement) const {
    if (key.empty() || !onAssetLoaded.IsAlive()) co_return;
    const Ref<const Loader> self(this); // the loader may be destroyed while the routine waits
    co_await NextFrame();
    if (self) onAssetLoaded(key, LoadAndAssignAssetAsChildren(key, parent.Get(), placement));
}

// --- By itself

void AutoLoader::Describe(Type<AutoLoader>& type) {
    type.Inherits<Plumo::Subject>();
    type.Field("ResourceToLoad", &AutoLoader::ResourceToLoad);
    type.Field("NbToLoad", &AutoLoader::NbToLoad);
    type.Field("ForcePrefabToParentScaleAndPosition", &AutoLoader::ForcePrefabToParentScaleAndPosition);
    type.Field("ForcePosition", &AutoLoader::ForcePosition);
    type.Field("ForceRotation", &AutoLoader::ForceRotation);
    type.Field("ForceScale", &AutoLoader::ForceScale);
    type.Field("ForceLayerToParentLayer", &AutoLoader::ForceLayerToParentLayer);
    type.Field("LoadAsync", &AutoLoader::LoadAsync);
    type.Field("m_DeactivateGeneratedObjectOnLoad", &AutoLoader::m_DeactivateGeneratedObjectOnLoad);
}

Loader* AutoLoader::Prepare() {
    Loader* loader = FindComponent<Loader>();
    if (!loader) return nullptr;
    m_IsLoadingInitiated = true;
    loader->DeactivateGeneratedObjectOnLoad = m_DeactivateGeneratedObjectOnLoad;
    return loader;
}

sPlacement AutoLoader::ForcedPlacement() const {
    return {ForcePosition, ForceRotation, ForceScale, false, ForceLayerToParentLayer};
}

void AutoLoader::OnStart() {
    const Loader* loader = m_IsLoadingInitiated ? nullptr : Prepare();
    const bool isForced = ForcePrefabToParentScaleAndPosition;
    const sPlacement placement =
        isForced && !LoadAsync ? ForcedPlacement()
                               : sPlacement{isForced, isForced, isForced, false, ForceLayerToParentLayer};
    for (int i = 0; loader && i < NbToLoad; ++i) {
        if (LoadAsync && CanAutoLoadAsync)
            StartRoutine(loader->LoadAndAssignAssetAsChildrenAsync(
                ResourceToLoad, &Self(), {this, &AutoLoader::OnAssetLoaded}, placement));
        else
            OnAssetLoaded(ResourceToLoad,
                          loader->LoadAndAssignAssetAsChildren(ResourceToLoad, &Self(), placement));
    }
}

void AutoLoader::TriggerAutoLoad() {
    const Loader* loader = Prepare();
    if (!loader) return;
    for (int i = 0; i < NbToLoad; ++i)
        m_GeneratedGameObject =
            loader->LoadAndAssignAssetAsChildren(ResourceToLoad, &Self(), ForcedPlacement());
    ItemLoaded(m_GeneratedGameObject.Get());
}

void AutoLoader::OnAssetLoaded(const std::string& /*key*/, SceneObject* copy) {
    m_GeneratedGameObject = copy;
    StartRoutine(Complete());
}

Routine AutoLoader::Complete() {
    do co_await EndOfFrame();
    while (m_ApplicationIsPaused);
    const Ref<AutoLoader> self(this); // an observer may destroy it
    NotifyObservers(Value::Record(Plumo::sNotification(AUTO_LOAD_COMPLETE_KEY, {m_GeneratedGameObject})));
    if (self) ItemLoaded(m_GeneratedGameObject.Get());
}

} // namespace ResourceAssetLoader
