/*
 * Keeps the player's A/B test profile: store location, language, the new, eligible and internal
 * flags, and the test groups. The configuration first fills itself from saved data and the device,
 * then loads, and server values are merged into what is there. The setters mirror each value to
 * telemetry, and the new and eligible flags also to the save data. The ABTest functions share one
 * configuration and give its current state out as JSON.
 */
#include "services/ab_tests/ab_test.h"

#include "core/documents/json_file.h"
#include "core/texts/digest.h"
#include "core/texts/text.h"
#include "platform/hardware_device.h"
#include "platform/store_localization.h"
#include "services/configuration/configuration_source.h"
#include "services/configuration/data_server_cache.h"
#include "services/game_language.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/plumo_telemetry.h"

namespace PlumoStudios::ABTests {

using Configurations::Read;
using Plumo::SaveManager;
using Plumo::StoreLocalization;
using Plumo::Hardware::Device;
using Telemetry::PlumoTelemetry;

REGISTER_TYPE(ABTestSettings)
REGISTER_TYPE(ABTestInitializer)

static constexpr const char* IS_USER_NEW_SAVE_KEY = "ABTestIsUserNew";
static constexpr const char* IS_USER_ELIGIBLE_SAVE_KEY = "ABTestIsUserEligible";
static constexpr const char* NAME_SAVE_KEY = "ABTestUserGroupName";
static constexpr const char* VARIANT_SAVE_KEY = "ABTestUserGroupVariant";
static constexpr const char* CONFIGS_AFFECTED_SAVE_KEY = "ABTestUserGroupConfigs";

// LoadFromJsonFile doesn't let this location replace the one already known.
static constexpr const char* UNKNOWN = "XX";

// --- The group

std::string ABTestUserGroup::JoinedConfigs() const {
    std::string joined;
    for (const std::string& key : ConfigsAffected) Plumo::Join(joined, key);
    return joined;
}

// Missing keys are read as empty text, so a caller has to check IsComplete before using the group.
ABTestUserGroup ABTestUserGroup::Load() {
    SaveManager& saved = SaveManager::Instance();
    ABTestUserGroup group{saved.Load(NAME_SAVE_KEY, ""), saved.Load(VARIANT_SAVE_KEY, ""), {}};
    const std::string keys = saved.Load(CONFIGS_AFFECTED_SAVE_KEY, "");
    // Splits the text that JoinedConfigs made: "shop,ads" gives two keys. A key must not contain a
    // comma itself, or it would come back as two.
    for (const std::string_view key : Plumo::Split(keys, ",")) group.ConfigsAffected.emplace_back(key);
    return group;
}

void ABTestUserGroup::Save() const {
    SaveManager& saved = SaveManager::Instance();
    saved.Save(NAME_SAVE_KEY, Name);
    saved.Save(VARIANT_SAVE_KEY, Variant);
    saved.Save(CONFIGS_AFFECTED_SAVE_KEY, JoinedConfigs());
}

void ABTestUserGroup::ClearSavedData() {
    for (const char* key : {NAME_SAVE_KEY, VARIANT_SAVE_KEY, CONFIGS_AFFECTED_SAVE_KEY})
        SaveManager::Instance().Remove(key);
}

// --- Values from the device

void ABTestConfiguration::SetLocalValues() {
    SaveManager& saved = SaveManager::Instance();
    // The keys are registered as encrypted before the first of them is loaded or saved below.
    for (const char* key : {IS_USER_NEW_SAVE_KEY, IS_USER_ELIGIBLE_SAVE_KEY, NAME_SAVE_KEY, VARIANT_SAVE_KEY,
                            CONFIGS_AFFECTED_SAVE_KEY})
        saved.AddEncryptedKey(key);

    StoreLocalization::LocaleChanged.Replace(this, &ABTestConfiguration::OnStoreLocaleChanged);
    // Uses the locale known now. m_IsStoreLocationSet becomes true only when LocaleChanged
    // arrives.
    SetStoreLocation(StoreLocalization::Locale().CurrencyCode);
    if (!GameLanguage::Language.empty()) SetLanguage(GameLanguage::Language);
    // Without a saved value, a player counts as new unless the game was reinstalled. The setter
    // saves the answer at once, so later starts read it back instead of deciding again.
    SetIsUserNew(saved.Load(IS_USER_NEW_SAVE_KEY, !ABTest::IsReinstall));
    SetIsUserEligible(saved.Load(IS_USER_ELIGIBLE_SAVE_KEY, true));

    const ABTestUserGroup group = ABTestUserGroup::Load();
    // A group restored here also counts as present in LoadFromJsonFile, so getting it again from
    // the server after a restart isn't logged as joining.
    if (group.IsComplete()) {
        m_UserGroups = {group};
        ReportGroup(group);
    }
    SetIsInternal(Device::IsInternal());
    // Attached before UpdateStatus, whose answer could otherwise come before anyone listens.
    Device::FileRequestComplete.Replace(this, &ABTestConfiguration::OnDeviceStatus);
    Device::UpdateStatus(); // may answer at once
}

void ABTestConfiguration::OnDisable() {
    FilterableConfiguration::OnDisable();
    // Both handlers point at this object and must not outlive its use.
    StoreLocalization::LocaleChanged.Remove(this, &ABTestConfiguration::OnStoreLocaleChanged);
    Device::FileRequestComplete.Remove(this, &ABTestConfiguration::OnDeviceStatus);
}

void ABTestConfiguration::OnStoreLocaleChanged(const Plumo::StoreLocale& locale) {
    SetStoreLocation(locale.CurrencyCode);
    m_IsStoreLocationSet = true;
}
void ABTestConfiguration::OnDeviceStatus() {
    // The flag only gathers: once internal, a later status that says otherwise doesn't clear it.
    // m_IsInternalSet records that an answer came, whichever it was.
    SetIsInternal(m_IsInternal || Device::IsInternal());
    m_IsInternalSet = true;
}

void ABTestConfiguration::SetStoreLocation(std::string location) {
    m_StoreLocation = std::move(location);
    PlumoTelemetry::SetUserProperty("ABTEST_STORE_LOCATION", m_StoreLocation);
}
void ABTestConfiguration::SetLanguage(std::string language) {
    m_Language = std::move(language);
    PlumoTelemetry::SetUserProperty("ABTEST_LANGUAGE", m_Language);
}
void ABTestConfiguration::SetIsInternal(bool isInternal) {
    m_IsInternal = isInternal;
    PlumoTelemetry::SetUserProperty("ABTEST_IS_INTERNAL", Plumo::ToText(isInternal));
}
void ABTestConfiguration::SetIsUserNew(bool isNew) {
    m_IsUserNew = isNew;
    // Saved because SetLocalValues reads it at the next start. Location, language and the internal
    // flag are taken from the device again instead and need no saving.
    SaveManager::Instance().Save(IS_USER_NEW_SAVE_KEY, isNew);
    PlumoTelemetry::SetUserProperty("ABTEST_IS_USER_NEW", Plumo::ToText(isNew));
}
void ABTestConfiguration::SetIsUserEligible(bool isEligible) {
    m_IsUserEligible = isEligible;
    SaveManager::Instance().Save(IS_USER_ELIGIBLE_SAVE_KEY, isEligible);
    PlumoTelemetry::SetUserProperty("ABTEST_IS_USER_ELIGIBLE", Plumo::ToText(isEligible));
}

void ABTestConfiguration::ClearSavedData() {
    m_UserGroups.clear();
    ABTestUserGroup::ClearSavedData();
    // Only the saved flags go. Their values in memory stay in use, and calling a setter saves them
    // again.
    SaveManager::Instance().Remove(IS_USER_NEW_SAVE_KEY);
    SaveManager::Instance().Remove(IS_USER_ELIGIBLE_SAVE_KEY);
}

// --- Values from the server

void ABTestConfiguration::LoadFromJsonFile(const JSONFile& file) {
    // Goes to telemetry only; it is no part of the profile and doesn't count as a change below.
    PlumoTelemetry::SetUserProperty(
        "ABTEST_DEVICE_LOCATION",
        DataServerClientModule::DataServerClientLocale::Instance().GetCountryCode());
    bool isChanged = false;
    // Calls the setter only for a value that differs, which avoids needless saves and lets
    // isChanged cover all five values.
    const auto sync = [&](const auto& now, const auto& next, auto set) {
        if (next == now) return;
        (this->*set)(next);
        isChanged = true;
    };
    // The current value is the default, so a member that the file lacks counts as unchanged.
    const std::string location = Read(file, "StoreLocation", m_StoreLocation);
    if (location != UNKNOWN) sync(m_StoreLocation, location, &ABTestConfiguration::SetStoreLocation);
    sync(m_Language, Read(file, "Language", m_Language), &ABTestConfiguration::SetLanguage);
    sync(m_IsUserNew, Read(file, "IsUserNew", m_IsUserNew), &ABTestConfiguration::SetIsUserNew);
    // The server can revoke the player's eligibility but not grant it, and it can't clear the internal flag.
    sync(m_IsUserEligible, m_IsUserEligible && Read(file, "IsUserEligible", true),
         &ABTestConfiguration::SetIsUserEligible);
    // A missing member reads as false here and leaves the flag as it was.
    sync(m_IsInternal, m_IsInternal || Read(file, "IsInternal", false), &ABTestConfiguration::SetIsInternal);

    // Taken before ReadGroups replaces the list, as joining means going from no group to at least
    // one.
    const bool hadGroup = !m_UserGroups.empty();
    const engine::Value* groups = Configurations::MembersOf(file).Find("UserGroups");
    // Without a list the present groups stay, whereas an empty list removes them from memory.
    if (groups && groups->IsList()) ReadGroups(groups->Items());

    const bool hasJoined = !hadGroup && !m_UserGroups.empty();
    if (hasJoined && !m_IsUserEligible) PlumoTelemetry::LogEvent("ABTest_JoinedWhileNotEligible");
    // Changes of a player without a group aren't logged. A player who joins is logged once here,
    // even if other values changed in the same file.
    if (hasJoined || (isChanged && !m_UserGroups.empty())) PlumoTelemetry::LogEvent("ABTest_DetailsUpdated");
    // What follows is for existing players in no group: their telemetry properties are overwritten
    // with N/A, while the members keep their values.
    if (m_IsUserNew || !m_UserGroups.empty()) return;
    for (const char* property :
         {"ABTEST_DEVICE_LOCATION", "ABTEST_IS_INTERNAL", "ABTEST_IS_USER_ELIGIBLE", "ABTEST_IS_USER_NEW",
          "ABTEST_IS_USER_REINSTALL", "ABTEST_LANGUAGE", "ABTEST_NAME", "ABTEST_STORE_LOCATION",
          "ABTEST_VARIANT", "ABTEST_AFFECTED_CONFIGS"})
        PlumoTelemetry::SetUserProperty(property, "N/A");
}

void ABTestConfiguration::ReadGroups(const engine::List& groups) {
    // The server's list replaces the old one as a whole; nothing is merged.
    m_UserGroups.clear();
    for (const engine::Value& item : groups) {
        if (!item.IsTable()) continue;
        const engine::Table& members = item.Members();
        ABTestUserGroup group{Read(members, "Name", ""), Read(members, "Variant", ""),
                              Read(members, "Configs", std::vector<std::string>())};
        // Incomplete groups are dropped before they can overwrite the saved group.
        if (!group.IsComplete()) continue;
        // Every group is saved under the same keys and reported under the same properties, so
        // after groups A and B it is B that remains there.
        group.Save();
        ReportGroup(group);
        // The set holds upper-case keys, and insert tells whether one is new, so each
        // configuration is reported once: "Shop" followed by "SHOP" sets only CONFIG_Shop.
        for (const std::string& key : group.ConfigsAffected)
            if (m_ReportedConfigs.insert(Plumo::ToUpper(key)).second)
                PlumoTelemetry::SetUserProperty("CONFIG_" + key, "abTest");
        // Moved last, because the group is still read above.
        m_UserGroups.push_back(std::move(group));
    }
}

bool ABTestConfiguration::Affects(std::string_view configuration) const {
    // Upper-cased as in ReadGroups, so the case of the name doesn't matter.
    return m_ReportedConfigs.contains(Plumo::ToUpper(configuration));
}

void ABTestConfiguration::ReportGroup(const ABTestUserGroup& group) {
    PlumoTelemetry::SetUserProperty("ABTEST_NAME", group.Name);
    PlumoTelemetry::SetUserProperty("ABTEST_VARIANT", group.Variant);
    PlumoTelemetry::SetUserProperty("ABTEST_AFFECTED_CONFIGS", group.JoinedConfigs());
}

void ABTestConfiguration::OnDataServerResponse(const DataServerRequest& request) {
    // A single answer without error is enough, and it protects the player from the penalty in
    // OnServerResponseError.
    if (!request.DidError()) m_InitialDataServerRequestReceived = true;
    FilterableConfiguration::OnDataServerResponse(request);
}

void ABTestConfiguration::OnServerResponseError(const DataServerRequest& request) {
    FilterableConfiguration::OnServerResponseError(request);
    // A failure before the first good answer makes the player ineligible. The setter saves this,
    // and a later server file can't grant eligibility again, so it lasts beyond this session.
    // Failures after a good answer change nothing here.
    if (!m_InitialDataServerRequestReceived) SetIsUserEligible(false);
}

engine::Table ABTestConfiguration::Details() const {
    engine::List groups;
    // At most one group is given out, and the list stays empty when that group is incomplete. The
    // member names are those that ReadGroups reads.
    if (const ABTestUserGroup group = FirstGroup(); group.IsComplete())
        groups.push_back(engine::Table{
            {"Name", group.Name},
            {"Variant", group.Variant},
            {"Configs", engine::List(group.ConfigsAffected.begin(), group.ConfigsAffected.end())}});
    return {{"StoreLocation", m_StoreLocation},   {"Language", m_Language},     {"IsUserNew", m_IsUserNew},
            {"IsUserEligible", m_IsUserEligible}, {"IsInternal", m_IsInternal}, {"IsUserReinstall", false},
            {"UserGroups", std::move(groups)}};
}

// --- The facade

static engine::RuntimeScoped<std::shared_ptr<ABTestConfiguration>> s_Configuration;

void ABTest::Initialize() {
    // Repeated calls keep the existing configuration and its state.
    if (s_Configuration) return;
    s_Configuration = Configurations::DynamicConfiguration::Create<ABTestConfiguration>();
    // Must come before Load, because the merge treats the local values as the current ones. In the
    // other order, local values would overwrite what the server sent.
    s_Configuration->SetLocalValues();
    s_Configuration->Load();
}

bool ABTest::IsInitialized() { return s_Configuration != nullptr; }
ABTestConfiguration* ABTest::Configuration() { return s_Configuration.get(); }

void ABTest::SetIsUserEligible(bool isEligible) {
    // Before Initialize the call has no effect and isn't remembered.
    if (s_Configuration) s_Configuration->SetIsUserEligible(isEligible);
}

std::string ABTest::ParameterJsonContent() {
    // Gives empty text, not an empty JSON object, before Initialize.
    if (!s_Configuration) return {};
    // Taken once, so that the logged event and the returned JSON show the same values.
    const engine::Table details = s_Configuration->Details();
    const auto text = [&](std::string_view key) { return Plumo::ToText(details[key]); };
    const ABTestUserGroup group = s_Configuration->FirstGroup();
    // Logged on every call, so ask for the content only when it is about to be sent.
    PlumoTelemetry::LogEvent("ABTest_DetailsSent", {{"StoreLocation", text("StoreLocation")},
                                                    {"Language", text("Language")},
                                                    {"IsUserNew", text("IsUserNew")},
                                                    {"IsUserEligible", text("IsUserEligible")},
                                                    {"IsInternal", text("IsInternal")},
                                                    {"IsUserReinstall", text("IsUserReinstall")},
                                                    {"UserGroupName", group.Name},
                                                    {"UserGroupVariant", group.Variant},
                                                    {"ConfigsAffected", group.JoinedConfigs()}});
    return JsonUtilities::toJson(details);
}

// Encoded so that JSON characters can stand in a URI: a quotation mark becomes %22. This logs the
// event too.
std::string ABTest::ParameterURIContent() { return Plumo::PercentEncoded(ParameterJsonContent()); }

void ABTestInitializer::InitializeModule() {
    ABTest::Initialize();
    // Reports success as soon as Initialize returns, without checking whether a server answer has
    // arrived.
    OnSuccess();
}

} // namespace PlumoStudios::ABTests
