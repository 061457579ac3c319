#pragma once
// The picture above the hub's apps, in the game's language: downloaded with the hub, and again when the language changes.
#include "engine/objects/component.h"
#include "engine/objects/runtime_scoped.h"
#include "localization/localization_service.h"
#include "ui/controls/images.h"

#include <string>

namespace Plumo::PlumoNetwork {

class LocalizedHeaderRequest final : public engine::Object {
public:
    static constexpr const char* HEADER_FILE_NAME = "Localization/MorePlumoBanner/MorePlumoMagic_{0}.png";
    void Init();
    static const std::string& HeaderRemoteURL() { return m_HeaderUrl; }

private:
    void CacheHeader();
    void OnLocaleUpdated(const Localization::Services::LocalePtr&) { CacheHeader(); }
    inline static engine::RuntimeScoped<std::string> m_HeaderUrl; // empty while the network has no address
};

class UIMorePlumoHeader final : public engine::Component {
public:
    static void Describe(engine::Type<UIMorePlumoHeader>& type);
    void ToggleUI(bool isShown);
    void SetLocalizedHeader(); // without a download the template's picture stays

private:
    engine::Ref<PlumoStudios::PlumoUI::PLUIImage> m_HeaderImage;
};

} // namespace Plumo::PlumoNetwork
