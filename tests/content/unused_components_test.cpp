// Finds unused component types: each must be in a scene or a template of the pack, or be added by the game's code. A new one
// needs a place in the game or in a developer gallery.
#include "engine/objects/component.h"
#include "engine/objects/content.h"
#include "engine/objects/resources.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <regex>
#include <set>

using namespace engine;
namespace fs = std::filesystem;

// Names are those of content files: the full dotted one where two types share the short one.
struct Exception {
    // Only Type is checked. Reason is for the reader of the list.
    const char *Type, *Reason;
};
// The list must be exact in both directions: an unused component that is absent fails the test,
// and so does an entry whose component is used after all.
static constexpr Exception EXCEPTIONS[] = {
    {"MoreAppsButtonEffect", "only logs a warning; a maker's own button may use it"},
    {"AppleTVHighlightedColor", "has no behaviour; an older scene may use it"},
    {"AppleTVScrollBar", "a scroll bar by another name; an older scene may use it"},
    {"AutoSelectCloseButton", "has no behaviour; an older scene may use it"},
    {"AutoSelectScrollBar", "has no behaviour; an older scene may use it"},
    {"ScrollInputModifier", "has no behaviour; an older scene may use it"},
    {"iPhoneX", "has no behaviour; an older scene may use it"},
    {"CloudStorageDebugButtons", "does nothing; an older scene may use it"},
    {"FPSDisplay", "does nothing; an older scene may use it"},
    {"GUITelemetryTest", "does nothing; an older scene may use it"},
    {"TelemetryConsole", "does nothing; an older scene may use it"},
    {"ToggleAdvertisementConsoleButton", "does nothing; an older scene may use it"},
    {"ToggleTelemetryConsoleButton", "does nothing; an older scene may use it"},
    {"ShootingStarMicrophone", "only slides off the screen; an older scene may use it"},
    {"TeddySFXConstants", "only names sounds; an older scene may use it"},
    {"PlumoGamesImage", "does nothing in this edition; an older scene may use it"},
    {"SettingsNotchDodger", "removes itself; an older scene may use it"},
    {"SwrveSandboxText", "hides its text; an older scene may use it"},
    {"RateThisAppPromptStars", "the stores ask by themselves; a maker's own dialog may use it"},
    {"RateThisAppView", "the stores ask by themselves; a maker's own flow may use it"},
    {"PlumoNetworkHubAdHandler", "its wrapper's template adds it"},
    {"PlumoNetworkHubButtonManager", "the template of its start adds it"},
    {"PlumoSpriteAtlasBuilder", "what an atlas was made from; the build works without one"},
};

static std::string ReadAll(const fs::path& file) { return Resources::ReadFile(file.string()).value_or(""); }

// Marks a type as used, together with its base classes and the companions that are added beside it.
static void MarkUsed(const TypeInfo* type, std::set<const TypeInfo*>& used) {
    // A failed insert means that the type was marked before, with its bases and companions, so the
    // climb can stop. This also ends the recursion when two types require each other. Null, from a
    // name that is no type, ends the loop at once.
    for (; type && used.insert(type).second; type = type->Base)
        for (const auto& required : type->RequiredTypes) MarkUsed(&required(), used);
}

// Walks lists and tables to any depth, since components may be nested anywhere in a scene or
// template.
static void MarkAllUsed(const Value& description, std::set<const TypeInfo*>& used) {
    if (description.IsList())
        for (const Value& item : description.Items()) MarkAllUsed(item, used);
    if (!description.IsTable()) return;
    // A type can be named in two ways: as the text of a "type" member, or as the key of a member,
    // which the loop below tries. Most other keys find nothing, which MarkUsed accepts.
    if (description["type"].IsText()) MarkUsed(TypeInfo::Find(description["type"].Text()), used);
    for (const auto& [key, value] : description.Members()) {
        MarkUsed(TypeInfo::FindByKey(key), used);
        MarkAllUsed(value, used);
    }
}

// Gathers the used types from the content first, then from the source code, and finally compares
// them with the exceptions. MarkUsed fills one shared set throughout, so a type that several
// places use is followed only once.
TEST(ContentComponents, AreAllUsed) {
    std::set<const TypeInfo*> used;
    for (const char* folder : {"content/scenes", "content/resources/Prefabs"})
        for (const auto& entry : fs::recursive_directory_iterator(folder))
            if (entry.path().extension() == ".json")
                MarkAllUsed(ParseContent(ReadAll(entry.path()), entry.path()), used);
    // With nothing marked, the test would blame the components one by one instead of the wrong
    // folder.
    ASSERT_FALSE(used.empty()) << "run from the project's root";

    // Captures the last name between the angle brackets and drops the namespaces:
    // AddComponent<Plumo::Foo> gives "Foo".
    static const std::regex ADDED(
        R"re((?:AddComponent|SingletonComponent|SceneSingleton)<(?:\w+::)*(\w+)>)re");
    // Only names at first, because the text does not tell which namespace a short name belongs to.
    std::set<std::string> added;
    for (const auto& entry : fs::recursive_directory_iterator("src")) {
        if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
        const std::string text = ReadAll(entry.path());
        for (std::sregex_iterator match(text.begin(), text.end(), ADDED), end; match != end; ++match)
            added.insert((*match)[1]);
    }
    const std::vector<const TypeInfo*> types = TypeInfo::All();
    // Compares short names, so when two types share one, a single mention in the code marks both.
    for (const TypeInfo* type : types)
        if (added.contains(std::string(type->Name))) MarkUsed(type, used);

    std::set<const TypeInfo*> listed;
    for (const auto& [name, reason] : EXCEPTIONS) {
        const TypeInfo* type = TypeInfo::Find(name);
        // The insert fails for a second entry of the same type, even if one entry uses the short
        // name and the other the full one.
        EXPECT_TRUE(type && listed.insert(type).second) << name << " is no type, or listed twice";
    }
    for (const TypeInfo* type : types) {
        // Only components that can be created are held to the rule. Types without Create could not
        // be placed in a scene as they are.
        if (!type->IsComponent || !type->Create) continue;
        // Bases of used components are in the set too, so a class that serves only as a base needs
        // no exception.
        if (used.contains(type))
            EXPECT_FALSE(listed.contains(type)) << type->FullName << " is used now: remove it from the list";
        else
            EXPECT_TRUE(listed.contains(type)) << type->FullName << " is in no scene, and no code adds it";
    }
}
