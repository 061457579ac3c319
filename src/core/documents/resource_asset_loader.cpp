/*
 * Creates scene objects from template resources that are looked up by key. A Loader takes its list
 * of keys and paths from its own fields or from an XML resource, and OnCreate turns it into the
 * map that the loading methods search, so it has to run before them. Loading then instantiates the
 * template, puts the copy under a parent and applies the placement switches. An AutoLoader drives
 * a Loader it finds, either at its start or through TriggerAutoLoad, and m_IsLoadingInitiated
 * keeps the start from loading again after a trigger.
 */
#include "core/documents/resource_asset_loader.h"

#include "core/documents/xml_text.h"
#include "core/texts/text.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/template.h"

#include <filesystem>
#include <fstream>

namespace ResourceAssetLoader {

using namespace engine;

REGISTER_TYPE(Loader)
REGISTER_TYPE(AutoLoader)

void sAssetKeyValuePair::Describe(Type<sAssetKeyValuePair>& type) {
    type.Field("key", &sAssetKeyValuePair::key);
    type.Field("AssetPath", &sAssetKeyValuePair::AssetPath);
    type.Field("PrefixAssetPath", &sAssetKeyValuePair::PrefixAssetPath);
}

void PathHandler::Describe(Type<PathHandler>& type) { type.Field("UniqueID", &PathHandler::UniqueID); }

void Loader::Describe(Type<Loader>& type) {
    type.Inherits<Component>();
    type.Field("m_AssetPathList", &Loader::m_AssetPathList);
    type.Field("m_SaveToXML", &Loader::m_SaveToXML);
    type.Field("m_PathHandler", &Loader::m_PathHandler);
    // The registered name has a prefix that the member lacks, so the two have to be kept apart
    // when either is renamed.
    type.Field("m_DeactivateGeneratedObjectOnLoad", &Loader::DeactivateGeneratedObjectOnLoad);
}

// --- The list as a document

std::string PathHandler::GeneratePath(const SceneObject& owner) const {
    // The owner's name is part of the path, so renaming the object changes where its list is saved
    // and looked up.
    return Plumo::Format("{0}/{1}_{2}.xml", XML_PATH_BASE, owner.Name(), UniqueID);
}

std::string PathHandler::LoadPaths(const SceneObject& owner) {
    const std::string path = "XML/ResourceAssetLoader/" + owner.Name() + "_" + UniqueID;
    const auto resource = TextResource::LoadResource(path);
    pugi::xml_document document;
    // Returns before the list is cleared, so a missing or malformed document leaves the earlier
    // entries in place.
    if (!resource || !document.load_string(resource->Text.c_str()))
        return "There is no list of assets in \"" + path + "\"";
    AssetPathList.clear();
    // In pugixml a missing node or attribute reads as empty. A document without "Paths" therefore
    // gives an empty list, and the attributes that SavePaths leaves out come back as empty
    // strings.
    for (const pugi::xml_node& entry :
         document.child("PathCollection").child("Paths").children("sAssetKeyValuePair"))
        AssetPathList.push_back({entry.attribute("Key").value(), entry.attribute("AssetPath").value(),
                                 entry.attribute("AssetPrefixPath").value()});
    return {};
}

std::string PathHandler::SavePaths(const SceneObject& owner) {
    pugi::xml_document document;
    // parse_declaration is needed to keep the XML declaration in the document, since parse_default
    // drops it.
    document.load_string(R"(<?xml version="1.0" encoding="utf-8"?>
        <PathCollection xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance"
                        xmlns:xsd="http://www.w3.org/2001/XMLSchema"><Paths/><UniqueID/></PathCollection>)",
                         pugi::parse_default | pugi::parse_declaration);
    pugi::xml_node root = document.child("PathCollection");
    root.child("UniqueID").text() = UniqueID.c_str();
    for (const auto& asset : AssetPathList) {
        pugi::xml_node entry = root.child("Paths").append_child("sAssetKeyValuePair");
        // These attribute names must match the ones LoadPaths reads; "AssetPrefixPath" differs
        // from the field's name, PrefixAssetPath.
        for (const auto& [name, value] : {std::pair{"Key", &asset.key},
                                          {"AssetPath", &asset.AssetPath},
                                          {"AssetPrefixPath", &asset.PrefixAssetPath}})
            if (!value->empty()) entry.append_attribute(name) = value->c_str();
    }

    const std::string text = Plumo::XmlText(document, "\t ", pugi::format_default),
                      path = GeneratePath(owner);
    std::error_code error;
    std::filesystem::create_directories(XML_PATH_BASE, error);
    // Binary, so that the "\r\n" made below isn't translated once more on platforms that expand
    // line feeds.
    std::ofstream file(path, std::ios::binary);
    // The flush brings out write errors that would otherwise stay in the stream's buffer until
    // after this test.
    if (!(file << Plumo::ReplaceAll(text, "\n", "\r\n")).flush()) return "Could not write \"" + path + "\"";
    // The file under the former name goes only after the new one is written, so a failed write
    // keeps the old list.
    if (!m_CurrentPath.empty() && m_CurrentPath != path) std::filesystem::remove(m_CurrentPath, error);
    m_CurrentPath = path;
    return error ? error.message() : "";
}

std::string Loader::LoadPaths() {
    std::string error = m_PathHandler.LoadPaths(Owner());
    // The Loader and its handler hold separate lists. This one is replaced only on success, and
    // SavePaths copies in the other direction before it writes.
    if (error.empty()) m_AssetPathList = m_PathHandler.AssetPathList;
    return error;
}

std::string Loader::SavePaths() {
    m_PathHandler.AssetPathList = m_AssetPathList;
    return m_PathHandler.SavePaths(Owner());
}

std::string Loader::CleanOldXML() const {
    std::error_code error;
    // Removing a file that doesn't exist is no error for std::filesystem::remove, so the result is
    // empty then too.
    std::filesystem::remove(XMLPath(), error);
    return error ? error.message() : "";
}

// --- Loading

void Loader::OnCreate() {
    // When the document can't be loaded, the error is logged and the entries already in the fields
    // are used.
    const std::string error = m_SaveToXML ? LoadPaths() : "";
    if (!error.empty()) Log::Error(error);
    // Cuts each path at its first dot: "Props/Tree.v2.prefab" becomes "Props/Tree". Of entries
    // with the same key the last one counts.
    for (const auto& asset : m_AssetPathList)
        m_AssetPaths[asset.key] = asset.AssetPath.substr(0, asset.AssetPath.find('.'));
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
    // Gives the copy its template's own name, so copies of one template share that name.
    copy.SetName(original->Original().Name());
    return &copy;
}

void Loader::AssignAssetAsChildren(SceneObject& object, SceneObject* parent, sPlacement placement) {
    // Without a parent the object is destroyed, so the caller must not use it afterwards.
    if (!parent) return Destroy(&object);
    // Read before SetParent, so that IsLocalPosition can apply the same numbers relative to the
    // parent: (1, 2, 3) becomes an offset of (1, 2, 3) from it. ForceToParentPosition comes later
    // and wins when both are set.
    const Vector3 position = object.Position();
    object.SetParent(parent);
    if (placement.SetLayerRecursive) object.SetLayer(parent->Layer(), true);
    if (placement.IsLocalPosition) object.SetLocalPosition(position);
    if (placement.ForceToParentPosition) object.SetLocalPosition(Vector3(0));
    if (placement.ForceToParentRotation) object.SetLocalAngles(Vector3(0));
    if (placement.ForceToParentScale) object.SetLocalScale(Vector3(1));
}

SceneObject* Loader::LoadAndAssignAssetAsChildren(const std::string& key, SceneObject* parent,
                                                  sPlacement placement) const {
    const std::string path = GetAssetPath(key);
    // The parent is tested before loading, as AssignAssetAsChildren would destroy the copy and
    // leave this method with a dangling pointer.
    SceneObject* copy = path.empty() || !parent ? nullptr : LoadAsset(path);
    if (!copy) return nullptr;
    AssignAssetAsChildren(*copy, parent, placement);
    if (DeactivateGeneratedObjectOnLoad) copy->SetActive(false);
    return copy;
}

// Takes just the key from the first entry; the path comes from the map, so with a repeated key it
// is that of the last entry.
SceneObject* Loader::LoadAndAssignAssetAsChildren(SceneObject* parent, sPlacement placement) const {
    return m_AssetPathList.empty()
               ? nullptr
               : LoadAndAssignAssetAsChildren(m_AssetPathList.front().key, parent, placement);
}

// The key is taken by value because the routine goes on after the call has returned, when a
// reference to the caller's string might dangle.
Routine Loader::LoadAndAssignAssetAsChildrenAsync(std::string key, Ref<SceneObject> parent,
                                                  OnAssetLoaded onAssetLoaded, sPlacement placement) const {
    if (key.empty() || !onAssetLoaded.IsAlive()) co_return;
    const Ref<const Loader> self(this); // the loader may be destroyed while the routine waits
    co_await NextFrame();
    // The callback also runs when nothing could be loaded, with a null object. It doesn't run when
    // the loader is gone.
    if (self) onAssetLoaded(key, LoadAndAssignAssetAsChildren(key, parent.Get(), placement));
}

// --- AutoLoader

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
    // Set only once a Loader is found, so an attempt without one doesn't stop OnStart from trying
    // again.
    m_IsLoadingInitiated = true;
    // This overwrites the Loader's own setting, which then holds for its other callers as well.
    loader->DeactivateGeneratedObjectOnLoad = m_DeactivateGeneratedObjectOnLoad;
    return loader;
}

sPlacement AutoLoader::ForcedPlacement() const {
    // The values are matched by position, so their order must follow the fields of sPlacement.
    return {ForcePosition, ForceRotation, ForceScale, false, ForceLayerToParentLayer};
}

void AutoLoader::OnStart() {
    const Loader* loader = m_IsLoadingInitiated ? nullptr : Prepare();
    const bool isForced = ForcePrefabToParentScaleAndPosition;
    // The separate switches count only for a forced placement without LoadAsync. Otherwise
    // position, rotation and scale all follow isForced: with LoadAsync set, a false ForceScale
    // doesn't keep the scale from being forced.
    const sPlacement placement =
        isForced && !LoadAsync ? ForcedPlacement()
                               : sPlacement{isForced, isForced, isForced, false, ForceLayerToParentLayer};
    for (int i = 0; loader && i < NbToLoad; ++i) {
        // Without CanAutoLoadAsync the copies are loaded at once, but still with the placement
        // chosen above for LoadAsync.
        if (LoadAsync && CanAutoLoadAsync)
            StartRoutine(loader->LoadAndAssignAssetAsChildrenAsync(
                ResourceToLoad, &Owner(), {this, &AutoLoader::OnAssetLoaded}, placement));
        else
            OnAssetLoaded(ResourceToLoad,
                          loader->LoadAndAssignAssetAsChildren(ResourceToLoad, &Owner(), placement));
    }
}

// Loads at once whatever LoadAsync says, and applies the separate switches even when
// ForcePrefabToParentScaleAndPosition is off. ItemLoaded is called a single time, with the last
// copy, and observers aren't notified from here.
void AutoLoader::TriggerAutoLoad() {
    const Loader* loader = Prepare();
    if (!loader) return;
    for (int i = 0; i < NbToLoad; ++i)
        m_GeneratedGameObject =
            loader->LoadAndAssignAssetAsChildren(ResourceToLoad, &Owner(), ForcedPlacement());
    ItemLoaded(m_GeneratedGameObject.Get());
}

// Runs once for each load, so an NbToLoad of 3 starts Complete three times, while
// m_GeneratedGameObject keeps the latest copy.
void AutoLoader::OnAssetLoaded(const std::string& /*key*/, SceneObject* copy) {
    m_GeneratedGameObject = copy;
    StartRoutine(Complete());
}

Routine AutoLoader::Complete() {
    // Waits for at least one end of frame, and for further ones as long as the application is
    // paused. Observers are thus never called from inside OnStart.
    do co_await EndOfFrame();
    while (m_ApplicationIsPaused);
    const Ref<AutoLoader> self(this); // an observer may destroy it
    NotifyObservers(Value::Record(Plumo::sNotification(AUTO_LOAD_COMPLETE_KEY, {m_GeneratedGameObject})));
    if (self) ItemLoaded(m_GeneratedGameObject.Get());
}

} // namespace ResourceAssetLoader
