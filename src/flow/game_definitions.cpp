#include "flow/game_definitions.h"

#include "core/start/app_initializer.h"
#include "core/start/core_services.h"
#include "engine/objects/random.h"
#include "engine/objects/runtime.h"
#include "flow/flow_manager.h"
#include "localization/legacy_locales.h"
#include "localization/localization_service.h"
#include "localization/localized_text_utility.h"
#include "platform/utils.h"
#include "services/cloud/cloud_saving.h"
#include "services/configuration/active_items.h"
#include "services/configuration/configuration_manager.h"
#include "services/saving/user_preferences.h"

#include <map>
#include <numeric>

namespace Plumo {

using namespace engine;
using PlumoStudios::Configurations::ConfigurationManager;
using PlumoStudios::Settings::Configurations::UserPreferences;

// A configuration may say much, but a fade that lasts for ever is a slip.
template <class T> static T Usable(const GameConstants::Tunable<T>& tunable, T value) {
    return value >= 0 && value <= 100 * tunable.Default ? value : tunable.Default;
}
float GameConstants::Get(const Tunable<float>& tunable) {
    return Usable(tunable, ConfigurationManager::Instance().GetFloatValue(tunable.Key, tunable.Default));
}
int GameConstants::Get(const Tunable<int>& tunable) {
    return Usable(tunable, ConfigurationManager::Instance().GetIntValue(tunable.Key, tunable.Default));
}

const Table& GameConstants::DefaultActivities() {
    struct Row {
        const char *Record, *Name, *Character;
        std::array<const char*, 3> Parameters;
        bool Required;
        const char* Room;
    };
    static constexpr Row ROWS[] = {
        {"DINNER_1", "DINNER", "", {"SALAD", "PIZZA", "WATERMELON"}, false, "KITCHEN"},
        {"DINNER_2", "DINNER", "", {"YELLOW_SOUP", "SUSHI", "VANILLA_MUFFIN"}, false, "KITCHEN"},
        {"DINNER_3", "DINNER", "", {"TOMATOES", "BURGER", "BANANAS"}, false, "KITCHEN"},
        {"DINNER_4", "DINNER", "", {"BABY_CARROTS", "SPAGHETTI", "PINK_PUDDING"}, false, "KITCHEN"},
        {"DINNER_5", "DINNER", "", {"CHEESE_CRACKERS", "CHICKEN", "APPLE"}, false, "KITCHEN"},
        {"BATH_TOBIK", "BATH", "TOBIK", {}, false, "BATHROOM"},
        {"BATH_MIRRA", "BATH", "MIRRA", {}, false, "BATHROOM"},
        {"STORY", "STORY", "", {}, false, "MIRRA_ROOM"},
        {"KISS_RUZI_RERID_TOBIK", "KISS_RUZI_RERID", "TOBIK", {}, true, "TOBIK_ROOM"},
        {"KISS_RUZI_RERID_MIRRA", "KISS_RUZI_RERID", "MIRRA", {}, true, "MIRRA_ROOM"},
        {"PYJAMAS", "PYJAMAS", "", {}, false, "TOBIK_ROOM"},
        {"TEDDY", "TEDDY", "", {}, false, "TOBIK_ROOM"},
        {"SHEEP", "SHEEP", "", {}, true, "TOBIK_ROOM"},
        {"TEETH_BRUSHING", "TEETH_BRUSHING", "", {}, false, "BATHROOM"},
        {"SHOOTING_STARS", "SHOOTING_STARS", "", {}, false, "TOBIK_ROOM"},
        {"CLEAN_UP_YOUR_ROOM", "CLEAN_UP_YOUR_ROOM", "", {}, false, "MIRRA_ROOM"},
        {"TIBBET", "TIBBET", "", {}, false, "TOBIK_ROOM"},
        {"LULLABY", "LULLABY", "", {}, true, "MIRRA_ROOM"},
        {"CONSTELLATIONS", "CONSTELLATIONS", "", {}, false, "MIRRA_ROOM"},
        {"HANDS_WASHING", "HANDS_WASHING", "", {}, false, "BATHROOM"},
    };
    static const Table activities = [] {
        Table table;
        for (const Row& row : ROWS) {
            List parameters;
            for (const char* parameter : row.Parameters)
                if (parameter) parameters.push_back(parameter);
            table.Set(row.Record, Table{{"Name", row.Name},
                                        {"Character", row.Character},
                                        {"Parameters", std::move(parameters)},
                                        {"Required", row.Required},
                                        {"Room", row.Room},
                                        {"MoreApps", "NONE"}});
        }
        return table;
    }();
    return activities;
}

// --- Chance without repeats

namespace {
struct Shuffler {
    std::vector<int> Indices;
    size_t Current = 0;

    void Shuffle() {
        const int last = Indices.back();
        Random::Shuffle(Indices);
        if (Indices.front() == last) std::swap(Indices.front(), Indices.back());
    }
};
PerRun<std::map<std::string, Shuffler>> s_Shufflers;
} // namespace

int GenericFunctions::GetShuffledIndex(const std::string& key, int count) {
    if (count < 1) throw ArgumentOutOfRange("count");
    Shuffler& shuffler = s_Shufflers[key];
    if (shuffler.Indices.empty()) {
        shuffler.Indices.resize(size_t(count));
        std::iota(shuffler.Indices.begin(), shuffler.Indices.end(), 0);
        shuffler.Shuffle();
    }
    const int index = shuffler.Indices[shuffler.Current];
    shuffler.Current = (shuffler.Current + 1) % shuffler.Indices.size();
    if (shuffler.Current == 0) shuffler.Shuffle();
    return index;
}

// --- Something to read

namespace {

std::string TextOf(const std::string& key) { return LocalizedTextUtility::GetLocalizedText(key, ""); }

void ShowBox(const std::string& action, const std::string& text) {
    Table parameters{{"TITLE", ""}, {"YES_BUTTON", "OK"}};
    if (!text.empty()) parameters.Set("MESSAGE", text);
    FlowManager::Instance().TriggerAction(action, parameters);
}

} // namespace

void GenericFunctions::ShowMessageBox(const std::string& text) { ShowBox("GO_TO_MESSAGE_BOX_POPUP", text); }

void GenericFunctions::ShowLocalizedMessageBox(const std::string& key) {
    if (CoreServices::Get<ILocalizationService>()) ShowMessageBox(TextOf(key));
}

void GenericFunctions::ShowNoWifiPopup() { ShowLocalizedMessageBox("NO_INTERNET_POPUP_MSG"); }

void GenericFunctions::ShowMicrophoneRestrictionPopUp(const std::string& key) {
    ShowBox("GO_TO_MICROPHONE_RESTRICTION_POPUP", TextOf(key));
}

void GenericFunctions::ShowNativePopup(const std::string& titleKey, const std::string& messageKey,
                                       const std::string& buttonKey) {
    if (!CoreServices::Get<ILocalizationService>()) return;
    const auto textOrKey = [](const std::string& key) {
        const std::string text = TextOf(key);
        return text.empty() ? key : text;
    };
    Utils::ShowNativePopup(textOrKey(titleKey), textOrKey(messageKey), TextOf(buttonKey), {}, nullptr, true);
}

void GenericFunctions::ShowPhotoRestrictionPopup() { ShowNativePopup("", "PHOTOS_RESTRICTION_TEXT"); }

// --- The game's own step of start-up, after all modules

class RuziReridInitializer final : public GameInitializer {
public:
    static void Describe(Type<RuziReridInitializer>& type) { type.Inherits<ScriptableInitializer>(); }

protected:
    void InitializeGame() override {
        PlumoStudios::Configurations::ActiveItemManager::Instance().Initialize();
        ConfigurationManager::PrewarmInstance();
        LocaleUpdateInitializer::SetLocaleUponVersionUpdate();
        UserPreferences::Load();
        com::plumo::saving::cloud::CloudSaving::ReadComplete.Add(
            engine::Callback<>(static_cast<void (*)()>(&UserPreferences::Load)));
    }
};
REGISTER_TYPE(RuziReridInitializer)

} // namespace Plumo
